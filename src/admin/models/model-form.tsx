/** The pages that make a model and change one: the same form, with other labels and another end. */
import { PictureOutline } from 'antd-mobile-icons'
import { useState } from 'react'
import { resolveImageProvider } from '../../base'
import { device } from '../../platform'
import { type AdminModel, APIServer, ImageUploader } from '../../servers'
import {
  AvatarSelector,
  CachedNetworkImageEnhanced,
  ColumnBlock,
  digitsOnly,
  EnhancedInput,
  EnhancedTextField,
  FailedView,
  openModalBottomSheet,
  showErrorMessage,
  showLoading,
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
  const channels = useLoaded(APIServer.adminChannelsAgg)
  const busy = useBusy()
  const change = (changes: Partial<ModelDraft>) => setDraft(present => ({ ...present, ...changes }))

  const save = () =>
    busy.run(async () => {
      const fault = faultOf(draft)
      if (fault) {
        showErrorMessage(fault)
        return
      }
      const avatar = await uploadedAvatar(draft.avatar)
      if (avatar === FAILED) return
      change({ avatar })
      const stored = await props.onSave({ ...draft, avatar })
      if (stored) setDraft(draftOf(stored))
    })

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
          <EnhancedInput
            key="avatar"
            title={isNew ? 'Avatar' : '头像'}
            value={<AvatarPreview reference={draft.avatar} />}
            onTap={() => void chooseAvatar(draft.avatar, avatar => change({ avatar }))}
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
        onSave={() => void save()}
      />
    </Form>
  )
}

function AvatarPreview({ reference }: { readonly reference: string | null }) {
  const { data } = useLoaded(
    async () => (reference ? resolveImageProvider(reference) : undefined),
    [reference],
  )
  return (
    <span className={styles.preview}>
      {data ? (
        <CachedNetworkImageEnhanced url={data} fit="fill" width={45} height={45} />
      ) : (
        <PictureOutline />
      )}
    </span>
  )
}

async function chooseAvatar(present: string | null, onChosen: (reference: string) => void): Promise<void> {
  await openModalBottomSheet<void>(
    close => (
      <PresetAvatars
        present={present}
        onChosen={reference => {
          onChosen(reference)
          close()
        }}
      />
    ),
    { heightFactor: 0.8 },
  )
}

function PresetAvatars(props: {
  readonly present: string | null
  readonly onChosen: (reference: string) => void
}) {
  // Without the offered pictures one can still be picked from the device.
  const { data } = useLoaded(APIServer.avatars)
  return (
    <AvatarSelector
      usage="user"
      selectedUrl={props.present ?? undefined}
      presetUrls={data}
      onSelected={({ url }) => url && props.onChosen(url)}
    />
  )
}

const FAILED = Symbol('failed')

/** A picture of the device goes to the server first, once. */
async function uploadedAvatar(reference: string | null): Promise<string | null | typeof FAILED> {
  if (!reference || /^https?:\/\//.test(reference)) return reference
  const uncover = showLoading('Uploading avatar, please wait...', 120_000)
  try {
    const bytes = await device().files.read(reference)
    const { url } = await ImageUploader.upload({ name: reference, type: '', bytes }, 'avatar')
    uncover()
    return url
  } catch {
    uncover()
    showErrorMessage('Failed to upload avatar')
    return FAILED
  }
}

const MODELS: EntryKind<AdminModel, ModelDraft, string> = {
  Form: ModelForm,
  titles: { create: 'New Model', edit: 'Edit Model' },
  messages: { created: 'Creation successful', updated: 'Update successful' },
  load: APIServer.adminModel,
  create: draft => APIServer.adminCreateModel(requestOf(draft)),
  update: (id, draft) => APIServer.adminUpdateModel(id, requestOf(draft)),
}

export const AdminModelCreatePage = () => <CreatePage kind={MODELS} />
export const AdminModelEditPage = ({ id }: { readonly id: string }) => <EditPage kind={MODELS} id={id} />
