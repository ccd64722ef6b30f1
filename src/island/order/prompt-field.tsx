/** Where the user describes the picture, with ready tags and an example by chance. */
import { useRef } from 'react'
import { device } from '../../platform'
import { AiApi, type PromptTag } from '../../servers'
import {
  EnhancedTextField,
  LineIcon,
  openModalBottomSheet,
  PromptTagsSelector,
  Tag,
  text,
  useBusy,
} from '../../ui'
import styles from './order.module.css'

/**
 * Lets the user write a prompt, attach ready tags to it or have it filled with a random example.
 * Text and tags belong to the form: the field reports only the part that changed, and the form
 * must merge it into the rest. They stay apart while being edited and are turned into the server's
 * two text fields by promptFields, which trims the prompt and joins the tag values with commas.
 */
const BULB_ICON =
  'M9 18h6M10 21h4M12 3a6 6 0 0 0-3.6 10.8c.7.6 1.1 1.3 1.1 2.2h5c0-.9.4-1.6 1.1-2.2A6 6 0 0 0 12 3z'
const SHUFFLE_ICON = 'M3 7h4l10 10h4M3 17h4l3-3M14 10l3-3h4M18.5 4.5 21 7l-2.5 2.5M18.5 14.5 21 17l-2.5 2.5'

export interface Prompt {
  readonly prompt: string
  readonly tags: readonly PromptTag[]
}

export const NO_PROMPT: Prompt = { prompt: '', tags: [] }

/** As the server takes them. */
export const promptFields = ({ prompt, tags }: Prompt) => ({
  prompt: prompt.trim(),
  prompt_tags: tags.map(({ value }) => value).join(','),
})

/**
 * Tags are told apart by their value: it is the key of each chip, and deleting one removes every
 * tag with that value.
 */
export function PromptField(props: {
  readonly value: Prompt
  readonly onChanged: (change: Partial<Prompt>) => void
  /** The kind of examples that the server is asked for. */
  readonly exampleTag: string
}) {
  const { value, onChanged } = props
  const busy = useBusy()
  // Carries the newest text into drawExample, whose closure would otherwise still see the prompt
  // of the render in which it began.
  const latest = useRef(value.prompt)
  latest.current = value.prompt
  const drawExample = () =>
    busy.run(async () => {
      // Remembered before the request and compared after it. If the text was "cat" at the press
      // and is "cat, snow" when the examples arrive, the example is dropped.
      const { current: before } = latest
      const examples = await AiApi.exampleByTag(props.exampleTag)
      // With an empty list the bound becomes 1 instead of 0, the lookup finds nothing and the
      // prompt stays as it is. An example without content supplies its title instead.
      const example = examples[device().random.below(Math.max(1, examples.length))]
      // What the user has written meanwhile stays.
      if (example && latest.current === before) onChanged({ prompt: example.content ?? example.title })
    })
  // The sheet starts from the present tags and hands back the whole new list on submit; cancelling
  // changes nothing.
  const chooseTags = () =>
    openModalBottomSheet<void>(
      close => (
        <PromptTagsSelector
          selectedTags={value.tags}
          onSubmit={tags => {
            onChanged({ tags })
            close()
          }}
          onCancel={close}
        />
      ),
      { heightFactor: 0.8 },
    )
  return (
    <div className={styles.field}>
      <EnhancedTextField
        labelText={text('your-ideas')}
        labelPosition="top"
        labelHelpWidget={
          <button type="button" className={styles.tagsButton} aria-label="提示词" onClick={chooseTags}>
            <LineIcon path={BULB_ICON} size={20} />
          </button>
        }
        hintText={text('keywords-separated-by-commas')}
        maxLength={460}
        minLines={2}
        maxLines={10}
        value={value.prompt}
        onChanged={prompt => onChanged({ prompt })}
        bottomButton={
          <span className={styles.random}>
            <LineIcon path={SHUFFLE_ICON} size={14} />
            {text('random')}
          </span>
        }
        onBottomButtonPressed={() => void drawExample()}
      />
      {value.tags.length > 0 && (
        <div className={styles.tags}>
          {value.tags.map(tag => (
            <Tag
              key={tag.value}
              text={tag.name}
              onDelete={() => onChanged({ tags: value.tags.filter(other => other.value !== tag.value) })}
            />
          ))}
        </div>
      )}
    </div>
  )
}
