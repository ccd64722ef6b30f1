/** The texts of a note: each member that users and the server change after its making, told apart one by one. */
import type { KestrumMap } from '../kestrum'
import { QUICK_NOTE } from './paipan-type'

/** What stands where nothing is written. The people of a note count as one text. */
const EMPTY = {
  NotebookId: '',
  Title: '',
  PaipanAnswer: '',
  PaipanFeedback: '',
  AIJiepanId: 0,
  PaipanCustomers: null,
}

export type TextName = keyof typeof EMPTY
/** Some texts of a note, or all of them. A missing one is empty. */
export type Texts = Readonly<Partial<Record<TextName, unknown>>>

export const TEXT_NAMES = Object.keys(EMPTY) as readonly TextName[]
/** A quick note is about nobody, and the server takes no people for it. */
const QUICK_NOTE_TEXTS = TEXT_NAMES.filter(name => name !== 'PaipanCustomers')
/** All that a quick note is added with; its other texts follow as an update. */
const ADDED_QUICK_NOTE_TEXTS: readonly TextName[] = ['NotebookId', 'Title']

export function textsOf(note: KestrumMap): Texts {
  return pick(note, note.PaipanType === QUICK_NOTE ? QUICK_NOTE_TEXTS : TEXT_NAMES)
}

/** What the server has of a note that has just been added. */
export function addedTextsOf(note: KestrumMap): Texts {
  return pick(note, note.PaipanType === QUICK_NOTE ? ADDED_QUICK_NOTE_TEXTS : TEXT_NAMES)
}

/** A stored note with other texts; those that are not given become empty. */
export function withTexts(note: KestrumMap, texts: Texts): KestrumMap {
  return { ...note, ...Object.fromEntries(TEXT_NAMES.map(name => [name, texts[name] || EMPTY[name]])) }
}

export function isSameText(a: unknown, b: unknown): boolean {
  return a === b || JSON.stringify(a || '') === JSON.stringify(b || '')
}

/** The names of the texts in which two states of a note differ. */
export function differences(a: Texts, b: Texts): TextName[] {
  return TEXT_NAMES.filter(name => !isSameText(a[name], b[name]))
}

export const areSameTexts = (a: Texts, b: Texts): boolean => differences(a, b).length === 0

/** Empty texts take no room in the file. */
function pick(note: KestrumMap, names: readonly TextName[]): Texts {
  return Object.fromEntries(names.filter(name => note[name]).map(name => [name, note[name]]))
}
