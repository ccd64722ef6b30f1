/** A list in groups: each a rounded box of rows with thin lines between them. */
import { Fragment, type ReactNode } from 'react'
import styles from './group-list.module.css'

/** Groups keep the order of their first items, and items their order within a group. */
export function groupItems<T>(items: readonly T[], groupBy: (item: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>()
  for (const item of items) {
    const name = groupBy(item)
    const group = groups.get(name)
    if (group) group.push(item)
    else groups.set(name, [item])
  }
  return groups
}

/** The thin line between two rows of a card. */
export const Divider = () => <hr className={styles.line} />

export function GroupListWidget<T>(props: {
  readonly items: readonly T[]
  readonly groupBy: (item: T) => string
  readonly itemBuilder: (item: T) => ReactNode
  readonly showTitle: boolean
  readonly insets?: string
  readonly outerInsets?: string
}) {
  return (
    <div className={styles.list}>
      {[...groupItems(props.items, props.groupBy)].map(([name, items]) => (
        <section key={name} style={{ margin: props.outerInsets ?? '5px' }}>
          {props.showTitle && <h2 className={styles.name}>{name}</h2>}
          <div className={styles.box} style={{ padding: props.insets ?? '5px 10px' }}>
            {items.map((item, index) => (
              <Fragment key={index}>
                {index > 0 && <Divider />}
                {props.itemBuilder(item)}
              </Fragment>
            ))}
          </div>
        </section>
      ))}
    </div>
  )
}
