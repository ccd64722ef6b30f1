/** Edits the prompt of a character on a page of its own, which is closed with the text. */
import { useState } from 'react'
import { AiApi, type Prompt } from '../../servers'
import {
  ColumnBlock,
  EnhancedButton,
  EnhancedTextField,
  ItemSearchSelector,
  LoadedView,
  openModalBottomSheet,
  Page,
  type PathParameters,
  text,
  useClose,
  useLoaded,
} from '../../ui'
import styles from './lab.module.css'

export function PromptScreen(props: PathParameters<'/prompt-editor'>) {
  const [prompt, setPrompt] = useState(props.prompt)
  const close = useClose()
  const chooseTemplate = () =>
    openModalBottomSheet<void>(
      close => (
        <Templates
          onSelected={({ content }) => {
            setPrompt(content)
            close()
          }}
        />
      ),
      { heightFactor: 0.8 },
    )
  return (
    <Page withCross>
      <div className={styles.editor}>
        <ColumnBlock>
          {[
            <EnhancedTextField
              key="prompt"
              labelText={text('prompt')}
              labelPosition="top"
              labelHelpWidget={<InputSelector label={text('examples')} onTap={() => void chooseTemplate()} />}
              hintText={text('prompt-hint')}
              maxLength={500}
              showCounter
              minLines={2}
              maxLines={6}
              value={prompt}
              onChanged={setPrompt}
            />,
          ]}
        </ColumnBlock>
        <div className={styles.confirm}>
          <EnhancedButton title={text('ok')} onPressed={() => close(prompt)} />
        </div>
      </div>
    </Page>
  )
}

function InputSelector({ label, onTap }: { readonly label: string; readonly onTap: () => void }) {
  return (
    <button type="button" className={styles.selector} onClick={onTap}>
      {label}
    </button>
  )
}

function Templates({ onSelected }: { readonly onSelected: (prompt: Prompt) => void }) {
  const { data, failure, reload } = useLoaded(AiApi.prompts)
  return (
    <LoadedView data={data} failure={failure} onRetry={reload} empty="暂无数据">
      {prompts => (
        <ItemSearchSelector
          enableSearch
          items={prompts.map(prompt => ({
            title: <span className={styles.template}>{prompt.title}</span>,
            value: prompt,
            search: keyword => prompt.title.toLowerCase().includes(keyword.toLowerCase()),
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
