/** The server's ready-made roles for characters. */
import { AiApi } from '../../servers'
import { ItemSearchSelector, LoadedView, openModalBottomSheet, useLoaded } from '../../ui'
import styles from './characters.module.css'

export function openSystemPromptSelectDialog(onSelected: (prompt: string) => void): Promise<void> {
  return openModalBottomSheet<void>(
    close => (
      <Prompts
        onSelected={prompt => {
          onSelected(prompt)
          close()
        }}
      />
    ),
    { heightFactor: 0.9 },
  )
}

function Prompts({ onSelected }: { readonly onSelected: (prompt: string) => void }) {
  const { data, failure, reload } = useLoaded(AiApi.prompts)
  return (
    <LoadedView data={data} failure={failure} onRetry={reload}>
      {prompts => (
        <ItemSearchSelector
          enableSearch
          items={prompts.map(({ title, content }) => ({
            title: (
              <span className={styles.template}>
                <b>{title}</b>
                <span>{content}</span>
              </span>
            ),
            value: content,
            search: keyword => title.toLowerCase().includes(keyword.toLowerCase()),
          }))}
          onSelected={({ value }) => {
            onSelected(value)
            return true
          }}
        />
      )}
    </LoadedView>
  )
}
