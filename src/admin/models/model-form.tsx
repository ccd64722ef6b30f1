/** The pages that make a model and change one: the same form, with other labels and another end. */
import { useState } from 'react'
import { type AdminModel, AiApi } from '../../servers'
import {
  AvatarRow,
  ColumnBlock,
  digitsOnly,
  EnhancedTextField,
  errorText,
  FailedView,
  isOnDevice,
  publishAvatar,
  showErrorMessage,
  useBusy,
  useLoaded,
} from '../../ui'
import { CreatePage, EditPage, type EntryFormProps, type EntryKind } from '../entry-pages'
import styles from '../form.module.css'
import { Form, FormEnd, SwitchRow } from '../form-parts'
import {
  draftOf,
  faultOf,
  isOn,
  type ModelDraft,
  type NumberField,
  numberOf,
  requestOf,
  type SwitchField,
  type TextField,
  textOf,
} from './model-draft'
import { ProviderRows } from './provider-rows'

const SWITCHES: readonly (readonly [field: SwitchField, label: string, help?: string])[] = [
  ['vision', 'Vision', 'Whether the current model supports visual capabilities.'],
  [
    'isNew',
    'New',
    'Whether to display a "New" icon next to the model to inform users that this is a new model.',
  ],
  [
    'isRecommend',
    'Recommended',
    'Whether to display a "Recommended" icon next to the model to inform users that this is a recommended model.',
  ],
  [
    'restricted',
    'Restricted',
    'Restricted models refer to models that cannot be used in Chinese Mainland due to policy factors.',
  ],
  ['reasoning', 'Reasoning', 'Whether to enable reasoning for the current model.'],
  ['search', 'Search', 'Whether to enable search for the current model.'],
  ['enabled', 'Enabled'],
]

const NUMBERS: readonly (readonly [field: NumberField, label: string, unit: string, hint: string])[] = [
  ['inputPrice', 'Input Price', 'Credits/1K Token', 'Optional'],
  ['outputPrice', 'Output Price', 'Credits/1K Token', 'Optional'],
  ['perReqPrice', 'Request Price', 'Credits/Request', 'Optional'],
  ['maxContext', 'Context Len', 'Token', 'Subtract the expected output length from the maximum context.'],
]

function ModelForm(props: EntryFormProps<AdminModel, ModelDraft>) {
  const isNew = props.stored === undefined
  const [draft, setDraft] = useState(() => draftOf(props.stored))
  const [isProfessional, setProfessional] = useState(false)
  const channels = useLoaded(AiApi.adminChannelsAgg)
  const busy = useBusy()
  const change = (changes: Partial<ModelDraft>) => setDraft(present => ({ ...present, ...changes }))

  const save = () => {
    const fault = faultOf(draft)
    if (fault) return showErrorMessage(fault)
    void busy.run(
      async () => {
        const avatar = await publishAvatar(draft.avatar).catch(error => {
          throw new Error(`Failed to upload avatar: ${errorText(error)}`, { cause: error })
        })
        // A second save after a refused one does not upload it again.
        change({ avatar })
        const stored = await props.onSave({ ...draft, avatar })
        if (stored) setDraft(draftOf(stored))
      },
      { cover: isOnDevice(draft.avatar) ? 'Uploading avatar, please wait...' : undefined },
    )
  }

  const field = (name: TextField, label: string, hint: string, maxLength = 100, maxLines = 1) => (
    <EnhancedTextField
      key={name}
      labelText={label}
      labelWidth={100}
      hintText={hint}
      maxLength={maxLength}
      maxLines={maxLines}
      readOnly={name === 'modelId' && !isNew}
      value={textOf(draft, name)}
      onChanged={typed => setDraft(present => ({ ...present, texts: { ...present.texts, [name]: typed } }))}
    />
  )
  const vendor = field('category', isNew ? 'Vendor' : '厂商', 'Enter a vendor name (Optional)')
  const abbreviation = field('shortName', isNew ? 'Abbr.' : '简称', 'Enter model shorthand')
  return (
    <Form isBusy={busy.state}>
      <ColumnBlock>
        {[
          field('modelId', 'ID', 'Enter a unique ID'),
          isNew ? vendor : abbreviation,
          field('name', isNew ? 'Name' : '名称', 'Enter a model name'),
          <AvatarRow
            key="avatar"
            title={isNew ? 'Avatar' : '头像'}
            usage="user"
            avatar={{ url: draft.avatar || undefined }}
            onChange={({ url = null }) => change({ avatar: url })}
          />,
          field('description', isNew ? 'Description' : '描述', 'Optional', 255, 3),
        ]}
      </ColumnBlock>
      <ColumnBlock>
        {NUMBERS.map(([name, label, unit, hint]) => (
          <EnhancedTextField
            key={name}
            labelText={label}
            labelWidth={125}
            hintText={hint}
            inputMode="numeric"
            inputFormatter={digitsOnly}
            textAlign="end"
            value={numberOf(draft, name)}
            onChanged={digits =>
              setDraft(present => ({ ...present, numbers: { ...present.numbers, [name]: digits } }))
            }
            suffixIcon={<span className={styles.unit}>{unit}</span>}
          />
        ))}
      </ColumnBlock>
      {channels.failure !== undefined && <FailedView error={channels.failure} onRetry={channels.reload} />}
      <ProviderRows
        rows={draft.rows}
        channels={channels.data}
        onChanged={next => setDraft(present => ({ ...present, rows: next(present.rows) }))}
      />
      {isProfessional && (
        <ColumnBlock>
          {[
            isNew ? abbreviation : vendor,
            field('tag', isNew ? 'Tag' : '标签', 'Enter tags'),
            ...SWITCHES.map(([name, label, help]) => (
              <SwitchRow
                key={name}
                label={label}
                help={help}
                checked={isOn(draft, name)}
                onChange={on =>
                  setDraft(present => ({ ...present, switches: { ...present.switches, [name]: on } }))
                }
              />
            )),
            <EnhancedTextField
              key="prompt"
              labelText="System prompt"
              labelPosition="top"
              hintText="Global system prompt"
              maxLength={2000}
              maxLines={3}
              showCounter
              value={textOf(draft, 'prompt')}
              onChanged={prompt => setDraft(present => ({ ...present, texts: { ...present.texts, prompt } }))}
            />,
          ]}
        </ColumnBlock>
      )}
      <FormEnd
        isProfessional={isProfessional}
        onModeChanged={setProfessional}
        hasLock={!isNew}
        isBusy={busy.state}
        onSave={save}
      />
    </Form>
  )
}

const MODELS: EntryKind<AdminModel, ModelDraft, string> = {
  Form: ModelForm,
  messages: { created: 'Creation successful', updated: 'Update successful' },
  load: AiApi.adminModel,
  create: draft => AiApi.adminCreateModel(requestOf(draft)),
  update: (id, draft) => AiApi.adminUpdateModel(id, requestOf(draft)),
}

export const AdminModelCreatePage = () => <CreatePage kind={MODELS} />
export const AdminModelEditPage = ({ id }: { readonly id: string }) => <EditPage kind={MODELS} id={id} />
