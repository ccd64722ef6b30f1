/** The picker of drawing prompt tags, which the AI server sorts into categories. */
import { useState } from 'react'
import { AiApi, type PromptTag } from '../../servers'
import { LoadedView, useLoaded } from '../pages/loaded'
import { EnhancedButton, WeakTextButton } from './buttons'
import styles from './prompt-tags-selector.module.css'
import { Tag } from './selectors'

export function PromptTagsSelector(props: {
  readonly selectedTags: readonly PromptTag[]
  /** Takes the chosen tags and closes the sheet. */
  readonly onSubmit: (tags: readonly PromptTag[]) => void
  readonly onCancel: () => void
}) {
  // By value, in the order of choosing.
  const [chosen, setChosen] = useState(() => new Map(props.selectedTags.map(tag => [tag.value, tag])))
  const [tab, setTab] = useState(0)
  const { data, failure, reload } = useLoaded(() => AiApi.drawPromptTags())

  const toggle = (tag: PromptTag) => {
    const next = new Map(chosen)
    if (!next.delete(tag.value)) next.set(tag.value, tag)
    setChosen(next)
  }
  return (
    <div className={styles.selector}>
      <div className={styles.pages}>
        <LoadedView data={data} failure={failure} onRetry={reload}>
          {categories => (
            <>
              <div className={styles.tabs} role="tablist">
                {categories.map((category, index) => (
                  <button
                    key={index}
                    type="button"
                    role="tab"
                    aria-selected={index === tab}
                    className={styles.tab}
                    onClick={() => setTab(index)}
                  >
                    {category.name}
                  </button>
                ))}
              </div>
              <div className={styles.page}>
                {categories[tab]?.children.map((child, index) => (
                  <section key={index}>
                    <h3 className={styles.heading}># {child.name}</h3>
                    <div className={styles.tags}>
                      {child.tags.map(tag => (
                        <Tag
                          key={tag.value}
                          text={tag.name}
                          backgroundColor={chosen.has(tag.value) ? 'var(--accent)' : 'var(--page-background)'}
                          textColor={chosen.has(tag.value) ? 'var(--on-accent)' : 'var(--text-secondary)'}
                          onTap={() => toggle(tag)}
                        />
                      ))}
                    </div>
                  </section>
                ))}
              </div>
            </>
          )}
        </LoadedView>
      </div>
      <div className={styles.actions}>
        <WeakTextButton title="取消" onPressed={props.onCancel} />
        <EnhancedButton title="确定" onPressed={() => props.onSubmit([...chosen.values()])} />
      </div>
    </div>
  )
}
