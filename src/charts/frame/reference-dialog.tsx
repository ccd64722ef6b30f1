/** Explains one part of a board from several sides: a dialog with tabs over texts that are loaded when it opens. */
import { CloseOutline } from 'antd-mobile-icons'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { LoadedView, Pager, showCentre, useLoaded } from '../../ui'
import styles from './reference-dialog.module.css'
import { type Line, Runs } from './runs'

export interface ReferenceTab<Texts> {
  readonly label: Line
  /** A function where the page needs the texts: it is called without them, too, for what is known until they come. */
  readonly page: ReactNode | ((texts: Texts | undefined) => ReactNode)
}

export interface References<Texts> {
  /** Names the part of the board; it takes the head's whole width, up to the button that closes the dialog. */
  readonly title: ReactNode
  readonly tabs: readonly ReferenceTab<Texts>[]
  readonly firstTab?: number
  readonly load: () => Promise<Texts>
}

export function showReferences<Texts>(references: References<Texts>): Promise<unknown> {
  return showCentre(close => <ReferenceDialog {...references} close={() => close()} />, true, '94vw')
}

function ReferenceDialog<Texts>(props: References<Texts> & { readonly close: () => void }) {
  const { tabs } = props
  const [shown, show] = useState(props.firstTab ?? 0)
  const { data, failure, reload } = useLoaded(props.load)
  const bar = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const tab = bar.current!.children[shown] as HTMLElement
    bar.current!.scrollLeft = tab.offsetLeft - (bar.current!.clientWidth - tab.offsetWidth) / 2
  }, [shown])
  return (
    <div className={styles.dialog}>
      <header className={styles.head}>
        <div className={styles.title}>{props.title}</div>
        <button type="button" className={styles.close} aria-label="关闭" onClick={props.close}>
          <CloseOutline />
        </button>
      </header>
      <div ref={bar} className={styles.tabs} role="tablist">
        {tabs.map(({ label }, index) => (
          <button
            key={index}
            type="button"
            role="tab"
            aria-selected={index === shown}
            onClick={() => show(index)}
          >
            <Runs line={label} />
          </button>
        ))}
      </div>
      <Pager count={tabs.length} page={shown} onPageChanged={show}>
        {index => {
          const { page } = tabs[index]!
          return (
            <div className={styles.page} role="tabpanel">
              {typeof page === 'function' ? page(data) : page}
              {typeof page === 'function' && (
                <LoadedView data={data} failure={failure} onRetry={reload}>
                  {() => null}
                </LoadedView>
              )}
            </div>
          )
        }}
      </Pager>
    </div>
  )
}
