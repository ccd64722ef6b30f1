/**
 * The form of a model: the entry as the server has it, and over it only what the administrator has changed. What was
 * not touched goes back as it came.
 */
import {
  type AdminModel,
  type AdminModelAddReq,
  AdminModelMeta,
  type AdminModelProvider,
} from '../../servers'

export type TextField = 'modelId' | 'name' | 'shortName' | 'description' | 'category' | 'tag' | 'prompt'
export type NumberField = 'inputPrice' | 'outputPrice' | 'perReqPrice' | 'maxContext'
export type SwitchField =
  'vision' | 'isNew' | 'isRecommend' | 'restricted' | 'reasoning' | 'search' | 'enabled'

export interface ProviderRow {
  /** Stays with the row while it is shown, wherever it is dragged. */
  readonly key: number
  readonly provider: AdminModelProvider
}

export interface ModelDraft {
  readonly stored: AdminModel | undefined
  readonly texts: Readonly<Partial<Record<TextField, string>>>
  readonly numbers: Readonly<Partial<Record<NumberField, string>>>
  readonly switches: Readonly<Partial<Record<SwitchField, boolean>>>
  /** A web address, or the path of a picture on the device. */
  readonly avatar: string | null
  readonly rows: readonly ProviderRow[]
}

const UNSET: AdminModelProvider = { id: null, name: null, modelRewrite: null }

let nextKey = 1
export const newRow = (provider = UNSET): ProviderRow => ({ key: nextKey++, provider })

export const draftOf = (stored?: AdminModel): ModelDraft => ({
  stored,
  texts: {},
  numbers: {},
  switches: {},
  avatar: stored?.avatarUrl ?? null,
  rows: stored ? stored.providers.map(newRow) : [newRow()],
})

const IN_META: ReadonlySet<TextField> = new Set(['category', 'tag', 'prompt'])
const FIRST_CONTEXT = '7500'

function storedText({ stored }: ModelDraft, field: TextField): string | null | undefined {
  const entry = IN_META.has(field) ? stored?.meta : stored
  return (entry as Partial<Record<TextField, string | null>> | null | undefined)?.[field]
}

export const textOf = (draft: ModelDraft, field: TextField): string =>
  draft.texts[field] ?? storedText(draft, field) ?? ''

export function numberOf({ numbers, stored }: ModelDraft, field: NumberField): string {
  const number = stored?.meta?.[field]
  return (
    numbers[field] ??
    (number === null || number === undefined
      ? field === 'maxContext'
        ? FIRST_CONTEXT
        : '0'
      : String(number))
  )
}

export function isOn({ switches, stored }: ModelDraft, field: SwitchField): boolean {
  if (field === 'enabled') return switches.enabled ?? (stored ? stored.status === 1 : true)
  return switches[field] ?? stored?.meta?.[field] ?? false
}

export const isSet = ({ id, name }: AdminModelProvider): boolean => id !== null || name !== null

/** What keeps the form from being sent, if anything. */
export function faultOf(draft: ModelDraft): string | undefined {
  if (textOf(draft, 'name') === '') return 'Please enter a model name'
  if (textOf(draft, 'modelId') === '') return 'Please enter a model ID'
  if (!draft.rows.some(row => isSet(row.provider))) return 'At least one channel is required'
  const large = Object.values(draft.numbers).find(digits => Number(digits) > LARGEST)
  return large && `The number ${large} is too large`
}

/** Of the server's integers. */
const LARGEST = 2 ** 31 - 1

export function requestOf(draft: ModelDraft): AdminModelAddReq {
  const sent = (field: TextField) => {
    const text = draft.texts[field] ?? storedText(draft, field)
    return text === undefined ? '' : text
  }
  const number = (field: NumberField) => Number(numberOf(draft, field) || 0)
  const meta = draft.stored?.meta ?? AdminModelMeta.fromJson({})
  return {
    modelId: textOf(draft, 'modelId'),
    name: textOf(draft, 'name'),
    shortName: sent('shortName'),
    description: sent('description'),
    avatarUrl: draft.avatar,
    status: isOn(draft, 'enabled')
      ? 1
      : draft.switches.enabled === undefined
        ? (draft.stored?.status ?? 2)
        : 2,
    meta: {
      ...meta,
      vision: isOn(draft, 'vision'),
      restricted: isOn(draft, 'restricted'),
      maxContext: numberOf(draft, 'maxContext') === '' ? null : number('maxContext'),
      inputPrice: number('inputPrice'),
      outputPrice: number('outputPrice'),
      perReqPrice: number('perReqPrice'),
      prompt: sent('prompt'),
      tag: sent('tag'),
      isNew: isOn(draft, 'isNew'),
      isRecommend: isOn(draft, 'isRecommend'),
      category: sent('category'),
      search: isOn(draft, 'search'),
      reasoning: isOn(draft, 'reasoning'),
    },
    providers: draft.rows.map(row => row.provider).filter(isSet),
  }
}
