/** The pages that make a channel and change one. Its key stands in its own field alone. */
import { useState } from 'react'
import { type AdminChannel, type AdminChannelType, AiApi } from '../../servers'
import {
  ColumnBlock,
  EnhancedInputSimple,
  EnhancedTextField,
  FailedView,
  openListSelectDialog,
  showErrorMessage,
  useBusy,
  useLoaded,
} from '../../ui'
import { CreatePage, EditPage, type EntryFormProps, type EntryKind } from '../entry-pages'
import { Form, FormEnd, SwitchRow } from '../form-parts'
import { type ChannelDraft, type ChannelFields, faultOf, requestOf, shown } from './channel-draft'
import { typeName } from './channels-page'

const TEXTS: readonly (readonly [
  field: 'name' | 'server' | 'secret',
  label: string,
  limit: number,
  hint: string,
])[] = [
  ['name', 'Name', 100, 'Enter channel name'],
  ['server', 'Server', 255, 'https://api.example.com/v1'],
  ['secret', 'API Key', 2048, 'Enter API Key'],
]

function ChannelForm(props: EntryFormProps<AdminChannel, ChannelDraft>) {
  const [draft, setDraft] = useState<ChannelDraft>({ stored: props.stored, changes: {} })
  const [isProfessional, setProfessional] = useState(false)
  const types = useLoaded(AiApi.adminChannelTypes)
  const busy = useBusy()
  const fields = shown(draft)
  const change = (changes: Partial<ChannelFields>) =>
    setDraft(present => ({ ...present, changes: { ...present.changes, ...changes } }))

  const save = () =>
    busy.run(async () => {
      const fault = faultOf(draft)
      if (fault) {
        showErrorMessage(fault)
        return
      }
      const stored = await props.onSave(draft)
      if (stored) setDraft({ stored, changes: {} })
    })
  const chooseType = () =>
    openListSelectDialog(
      types.data ? typeItems(types.data) : async () => typeItems(await AiApi.adminChannelTypes()),
      ({ value }) => {
        change({ type: value })
        return true
      },
      { value: fields.type },
    )
  const [name, ...rest] = TEXTS.map(([field, label, maxLength, hint]) => (
    <EnhancedTextField
      key={field}
      labelText={label}
      maxLength={maxLength}
      maxLines={1}
      hintText={hint}
      obscureText={field === 'secret'}
      value={fields[field]}
      onChanged={typed => change({ [field]: typed })}
    />
  ))
  return (
    <Form isBusy={busy.state}>
      {types.failure !== undefined && <FailedView error={types.failure} onRetry={types.reload} />}
      <ColumnBlock>
        {[
          name,
          <EnhancedInputSimple
            key="type"
            title="Type"
            value={fields.type === '' ? 'Select' : typeName(fields.type, types.data)}
            onTap={() => void chooseType()}
          />,
          ...rest,
        ]}
      </ColumnBlock>
      {isProfessional && (
        <ColumnBlock>
          {[
            <SwitchRow
              key="proxy"
              label="Use Proxy"
              checked={fields.usingProxy}
              onChange={usingProxy => change({ usingProxy })}
            />,
            <SwitchRow
              key="azure"
              label="Azure Mode"
              checked={fields.openaiAzure}
              onChange={openaiAzure => change({ openaiAzure })}
            />,
            <EnhancedTextField
              key="version"
              labelText="Version"
              maxLength={30}
              maxLines={1}
              hintText="2023-05-15"
              value={fields.openaiAzureApiVersion}
              onChanged={openaiAzureApiVersion => change({ openaiAzureApiVersion })}
            />,
          ]}
        </ColumnBlock>
      )}
      <FormEnd
        isProfessional={isProfessional}
        onModeChanged={setProfessional}
        hasLock={props.stored !== undefined}
        isBusy={busy.state}
        onSave={() => void save()}
      />
    </Form>
  )
}

/** The others are the server's own. */
const typeItems = (types: readonly AdminChannelType[]) =>
  types.filter(({ dynamic }) => dynamic).map(({ name, display }) => ({ title: display ?? name, value: name }))

const CHANNELS: EntryKind<AdminChannel, ChannelDraft, number> = {
  Form: ChannelForm,
  messages: { created: '创建成功', updated: '更新成功' },
  load: AiApi.adminChannel,
  create: draft => AiApi.adminCreateChannel(requestOf(draft)),
  update: (id, draft) => AiApi.adminUpdateChannel(id, requestOf(draft)),
}

export const ChannelAddPage = () => <CreatePage kind={CHANNELS} />
export const ChannelEditPage = ({ id }: { readonly id: number }) => <EditPage kind={CHANNELS} id={id} />
