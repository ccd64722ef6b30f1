/** The form in which a character gets its name, picture, role, model and memory. */
import { FileOutline } from 'antd-mobile-icons'
import { useState } from 'react'
import { type Room, splitModel } from '../../local'
import type { Model } from '../../servers'
import {
  AdvancedButton,
  type ChosenAvatar,
  ColumnBlock,
  EnhancedInputSimple,
  EnhancedTextField,
  isOnDevice,
  openListSelectDialog,
  publishAvatar,
  showErrorMessage,
  text,
  useBusy,
} from '../../ui'
import { ModelAggregate, type RoomDraft } from '../engine'
import { findModel, useModels } from '../pages/speakers'
import { openSelectModelDialog } from '../view'
import styles from './characters.module.css'
import { NameCard, SaveButton } from './form-parts'
import { openSystemPromptSelectDialog } from './system-prompts'

/** How many of the last questions a character remembers. */
interface ChatMemory {
  readonly name: string
  readonly description: string
  readonly value: number
}

const MEMORIES: readonly ChatMemory[] = [
  {
    name: 'Ephemeral',
    description: 'Each conversation is independent, often used for one-off Q&A',
    value: 1,
  },
  { name: 'Basic', description: 'Remembers the last 3 conversations', value: 3 },
  { name: 'Medium', description: 'Remembers the last 6 conversations', value: 6 },
  { name: 'Deep', description: 'Remembers the last 10 conversations', value: 10 },
]
const MEDIUM = 6

export function CharacterForm(props: {
  /** The one that is changed; a new character has none. */
  readonly room?: Room
  readonly action: string
  readonly onSave: (draft: RoomDraft) => Promise<void>
}) {
  const { room } = props
  const own = avatarOf(room)
  const [name, setName] = useState(room?.name ?? '')
  const [prompt, setPrompt] = useState(room?.systemPrompt ?? '')
  const [avatar, setAvatar] = useState<ChosenAvatar>(own.chosen)
  const [memory, setMemory] = useState(room?.maxContext ?? MEDIUM)
  const [model, setModel] = useState<Model>()
  const [isAdvanced, setAdvanced] = useState(false)
  const busy = useBusy()

  const save = () => {
    if (name === '') return showErrorMessage(text('name-required-message'))
    if (prompt === '') return showErrorMessage(text('charactor-prompt-required-message'))
    const draft = { name, systemPrompt: prompt, maxContext: memory }
    void busy.run(
      async () => {
        const avatarUrl = await publishAvatar(avatar.url)
        // Until another model is picked, the character keeps its own, also when that has left the list.
        await props.onSave({ ...draft, avatarUrl, avatarId: avatar.id, model: model?.text ?? room?.model })
      },
      { cover: text(isOnDevice(avatar.url) ? 'image-uploading' : 'processing-wait') },
    )
  }
  return (
    <>
      {room?.category !== 'system' && (
        <NameCard name={name} onName={setName} avatar={avatar} own={own.offered} onAvatar={setAvatar} />
      )}
      <ColumnBlock>
        {[
          <EnhancedTextField
            key="prompt"
            labelText={text('prompt')}
            labelPosition="top"
            hintText={text('prompt-hint')}
            value={prompt}
            onChanged={setPrompt}
            minLines={4}
            maxLines={20}
            fontSize={12}
            bottomButton={
              <>
                <FileOutline /> {text('examples')}
              </>
            }
            onBottomButtonPressed={() => void openSystemPromptSelectDialog(setPrompt)}
          />,
        ]}
      </ColumnBlock>
      {isAdvanced && (
        <ColumnBlock>
          {[
            <ModelRow key="model" room={room} model={model} onSelected={setModel} />,
            <EnhancedInputSimple
              key="memory"
              title={text('memory-depth')}
              value={MEMORIES.find(({ value }) => value === memory)?.name ?? ''}
              onTap={() => void chooseMemory(memory, setMemory)}
            />,
          ]}
        </ColumnBlock>
      )}
      <AdvancedButton expanded={isAdvanced} onToggle={setAdvanced} />
      <SaveButton title={props.action} disabled={busy.state} onPressed={save} />
    </>
  )
}

function ModelRow(props: {
  readonly room: Room | undefined
  readonly model: Model | undefined
  readonly onSelected: (model: Model) => void
}) {
  const { room, model } = props
  const ownId = room && splitModel(room.model).name
  const own = findModel(useModels(), room?.model)
  const choose = () =>
    openSelectModelDialog(props.onSelected, {
      loadModels: ModelAggregate.models,
      currentModelId: model?.id ?? ownId,
      reservedModels: ownId ? [ownId] : [],
    })
  return (
    <EnhancedInputSimple
      title={text('model')}
      value={model?.name ?? own?.name ?? (ownId || text('select'))}
      onTap={() => void choose()}
    />
  )
}

function chooseMemory(present: number, onSelected: (value: number) => void): Promise<void> {
  const items = MEMORIES.map(({ name, description, value }) => ({
    title: (
      <span className={styles.choice}>
        {name}
        <small>{description}</small>
      </span>
    ),
    value,
  }))
  return openListSelectDialog(
    items,
    ({ value }) => {
      onSelected(value)
      return true
    },
    { value: present, heightFactor: 0.5 },
  )
}

/** A character without a picture is offered the one that is drawn from its number. */
function avatarOf(room: Room | undefined): { readonly chosen: ChosenAvatar; readonly offered: ChosenAvatar } {
  if (!room) return { chosen: {}, offered: {} }
  if (room.avatarUrl) return { chosen: { url: room.avatarUrl }, offered: { url: room.avatarUrl } }
  if (room.avatarId) return { chosen: { id: room.avatarId }, offered: { id: room.avatarId } }
  return { chosen: {}, offered: { id: room.id ?? undefined } }
}
