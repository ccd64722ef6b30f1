/** The pages that make an entry of the console and change one, around the same form. */
import type { ComponentType } from 'react'
import { LoadedView, showSuccessMessage, useClose, useLoaded } from '../ui'
import { ConsolePage } from './console-page'

export interface EntryFormProps<T, Draft> {
  /** Nothing for a new entry. */
  readonly stored?: T
  /** Gives the entry as the server has it now, where the form stays open. */
  readonly onSave: (draft: Draft) => Promise<T | undefined>
}

/** A kind of entries, such as the models: its form, its texts and its requests. */
export interface EntryKind<T, Draft, Id> {
  readonly Form: ComponentType<EntryFormProps<T, Draft>>
  readonly messages: { readonly created: string; readonly updated: string }
  readonly load: (id: Id) => Promise<T>
  readonly create: (draft: Draft) => Promise<unknown>
  readonly update: (id: Id, draft: Draft) => Promise<unknown>
}

export function CreatePage<T, Draft, Id>({ kind }: { readonly kind: EntryKind<T, Draft, Id> }) {
  const close = useClose()
  const save = async (draft: Draft) => {
    await kind.create(draft)
    showSuccessMessage(kind.messages.created)
    close()
    return undefined
  }
  return (
    <ConsolePage>
      <kind.Form onSave={save} />
    </ConsolePage>
  )
}

export function EditPage<T, Draft, Id>(props: { readonly kind: EntryKind<T, Draft, Id>; readonly id: Id }) {
  const { kind, id } = props
  const entry = useLoaded(() => kind.load(id), [id])
  const save = async (draft: Draft) => {
    await kind.update(id, draft)
    showSuccessMessage(kind.messages.updated)
    return kind.load(id)
  }
  return (
    <ConsolePage>
      <LoadedView {...entry} onRetry={entry.reload}>
        {stored => <kind.Form stored={stored} onSave={save} />}
      </LoadedView>
    </ConsolePage>
  )
}
