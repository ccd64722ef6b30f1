/**
 * One note as this device keeps it: what its user sees, and what is known of the server's side. Texts are merged one by
 * one over the state that device and server last had in common; where both wrote the same text, the later send wins.
 * All of this is plain values: `note-records.ts` reads and writes them.
 */
import type { KestrumMap } from '../kestrum'
import {
  addedTextsOf,
  areSameTexts,
  differences,
  isSameText,
  type TextName,
  type Texts,
  textsOf,
  withTexts,
} from './note-texts'

/** The server's record of a note, as it was last seen. */
export interface ServerCopy {
  readonly NoteId: string
  readonly Usn: number
  readonly texts: Texts
}

/** What the server answers to an accepted note. */
export interface ServerIds {
  readonly NoteId: string
  readonly NotebookId: string
  readonly Usn: number | null
}

export interface KeptNote {
  /** As the user sees it. Without a `NoteId` it is a draft, else id and number are those of the first copy. */
  readonly value: KestrumMap
  /**
   * The texts that device and server last had alike, when the device has others by now. Beside a draft: what the server
   * has if the draft is there, although no acceptance came.
   */
  readonly common?: Texts
  /** Texts that were sent without an answer: the server may have them, or may have had them. */
  readonly sent?: Texts
  /** The server has just refused them: nobody has written over them there. */
  readonly wasRefused?: boolean
  /** What the server got when this device added the note, until all doubles that this made have been seen. */
  readonly added?: Texts
  /** The note was on the server before, where another device deleted it. That is kept as long as it matters. */
  readonly wasDeleted?: boolean
  /**
   * The server's records, by their ids: a browser that repeats a request makes two of one note. The first one stays, the
   * others go as soon as it has all their texts. Left out while there is one, with the texts that are common.
   */
  readonly copies?: readonly ServerCopy[]
}

export const isDraft = ({ value }: KeptNote): boolean => !value.NoteId

export function copiesOf(note: KeptNote): readonly ServerCopy[] {
  if (note.copies) return note.copies
  if (isDraft(note)) return []
  const { NoteId, Usn } = note.value
  return [{ NoteId: String(NoteId), Usn: numberOf(Usn), texts: note.common ?? textsOf(note.value) }]
}

/** Whether the first copy lacks texts that this device has. */
export const needsSending = (note: KeptNote): boolean =>
  isDraft(note) || !areSameTexts(textsOf(note.value), copiesOf(note)[0].texts)

/** Whether only a fetch can tell what the server has of it. */
export const mayHaveArrived = (note: KeptNote): boolean =>
  note.sent !== undefined || (isDraft(note) && note.common !== undefined)

/** What was written here since device and server last had the same. */
export function unsentTexts(note: KeptNote): Texts {
  const own = textsOf(note.value)
  return only(own, differences(own, commonOf(note)))
}

/** The user has written these texts. */
export function edit(note: KeptNote, changes: Texts): KeptNote {
  const own = textsOf(note.value)
  const value = withTexts(note.value, { ...own, ...changes })
  return isDraft(note) ? { ...note, value } : onServer({ ...note, value, common: note.common ?? own })
}

/** The note is on its way to the server as it stands. Whatever happens then, the server may have it. */
export function startSending(note: KeptNote): KeptNote {
  const sent = isDraft(note) ? addedTextsOf(note.value) : textsOf(note.value)
  // Of what another device deleted, the old state is still the common one.
  if (isDraft(note) && !note.wasDeleted) return { ...note, common: sent }
  return { ...note, common: note.common ?? sent, sent, wasRefused: undefined }
}

/** What was sent in the state `before` has surely not arrived. */
export function withdraw(note: KeptNote, before: KeptNote): KeptNote {
  // Meanwhile a fetch has told more.
  if (isDraft(note) !== isDraft(before)) return note
  if (isDraft(note)) return { ...note, common: before.common, sent: undefined }
  return onServer({ ...note, common: commonOf(note), sent: undefined })
}

/**
 * The server has plainly refused what was sent. A draft is then not there. A changed note may be, because a request that
 * arrives twice is refused the second time; but mostly others have changed it before, and the text is still to be sent.
 */
export function refuse(note: KeptNote, before: KeptNote): KeptNote {
  if (isDraft(before)) return withdraw(note, before)
  return note.sent ? { ...note, wasRefused: true } : note
}

/** The server has accepted what was sent in the state `before`. Nothing is left of a note that was deleted since. */
export function accept(
  note: KeptNote,
  before: KeptNote,
  { NoteId, NotebookId, Usn }: ServerIds,
): KeptNote | undefined {
  const isAdded = isDraft(before)
  const copies = copiesOf(note)
  const known = copies.find(copy => copy.NoteId === NoteId)
  // A fetch has been quicker: it brought what was sent, or what others have written over it.
  if (known && Usn !== null && known.Usn >= Usn) return note
  const sent = isAdded ? addedTextsOf(before.value) : textsOf(before.value)
  if (!known && !isAdded) return isDraft(note) ? outlive(note, sent) : note
  const texts = { ...sent, NotebookId }
  const copy = { NoteId, Usn: Usn ?? known?.Usn ?? 0, texts }
  const all = [...copies.filter(other => other.NoteId !== NoteId), copy]
  // The fetch brought the other one of a double.
  if (!known && !isDraft(note)) return onServer({ ...note, common: commonOf(note), copies: all })
  const isFiledSince = !isSameText(note.value.NotebookId, before.value.NotebookId)
  return onServer({
    value: isFiledSince ? note.value : { ...note.value, NotebookId },
    common: texts,
    added: isAdded ? texts : note.added,
    wasDeleted: note.wasDeleted,
    copies: all,
  })
}

/** The server has filed its record elsewhere; no text was sent. */
export function refile(note: KeptNote, { NoteId, NotebookId, Usn }: ServerIds): KeptNote {
  const copies = copiesOf(note)
  const filed = copies.find(copy => copy.NoteId === NoteId)
  if (!filed || filed.Usn >= (Usn ?? 0)) return note
  const copy = { NoteId, Usn: Usn ?? 0, texts: { ...filed.texts, NotebookId } }
  return onServer({
    ...note,
    value: { ...note.value, NotebookId },
    common: { ...commonOf(note), NotebookId },
    copies: copies.map(other => (other.NoteId === NoteId ? copy : other)),
  })
}

/**
 * The server's record of the note has been fetched. What it had before tells which of its texts are new: these are taken
 * over, except where the user has written since.
 */
export function receive(note: KeptNote, received: KestrumMap, before?: Texts): KeptNote {
  const copies = copiesOf(note)
  const copy = { NoteId: String(received.NoteId), Usn: numberOf(received.Usn), texts: textsOf(received) }
  const known = copies.find(({ NoteId }) => NoteId === copy.NoteId)
  if (known && known.Usn > copy.Usn) return note
  const own = textsOf(note.value)
  const common = commonOf(note)
  const last = note.sent ?? common
  const news = differences(copy.texts, known?.texts ?? before ?? common)
  const isWritten = (name: TextName) =>
    !isSameText(own[name], last[name]) || (note.wasRefused && !isSameText(own[name], common[name]))
  const taken = news.filter(name => !isWritten(name) && !isSameText(copy.texts[name], common[name]))
  // A new number settles what was sent with the old one: it has arrived by now, or never will.
  const isSettled = isDraft(note) || (known && known.Usn < copy.Usn && copy.NoteId === copies[0].NoteId)
  return onServer({
    value: withTexts(received, { ...own, ...only(copy.texts, taken) }),
    common: { ...common, ...only(copy.texts, news) },
    sent: isSettled ? undefined : note.sent,
    wasRefused: note.wasRefused,
    added: isDraft(note) ? (note.wasDeleted ? note.sent : note.common) : note.added,
    wasDeleted: note.wasDeleted,
    copies: [...copies.filter(({ NoteId }) => NoteId !== copy.NoteId), copy],
  })
}

/** The server no longer has this copy. Nothing is left of the note unless another copy or an unsent text remains. */
export function lose(note: KeptNote, noteId: string): KeptNote | undefined {
  const copies = copiesOf(note).filter(({ NoteId }) => NoteId !== noteId)
  const common = commonOf(note)
  if (copies.length > 0) return onServer({ ...note, common, copies })
  return outlive(note, common, note.sent)
}

/**
 * The user has deleted the note as it was `before`, with the copies that the server had of it. What has come since,
 * another copy or a text written here, outlives that.
 */
export function remove(note: KeptNote, before: KeptNote): KeptNote | undefined {
  const isGone = ({ NoteId }: ServerCopy) => copiesOf(before).some(copy => copy.NoteId === NoteId)
  const copies = copiesOf(note).filter(copy => !isGone(copy))
  if (copies.length > 0) return onServer({ ...note, common: commonOf(note), copies })
  const left = outlive(note, textsOf(before.value))
  return left && isDraft(note) ? note : left
}

/** What has never been on the server outlives the note's deletion there, as a new draft. */
function outlive(note: KeptNote, common: Texts, sent?: Texts): KeptNote | undefined {
  if (areSameTexts(textsOf(note.value), common)) return undefined
  return { value: { ...note.value, NoteId: '', Usn: -1 }, common, sent, wasDeleted: true }
}

/** Everything on the server has been fetched since the last sending: what has not been seen did not arrive. */
export function lookedUp(note: KeptNote): KeptNote {
  if (!note.sent && !note.added && !isDraft(note)) return note
  if (!isDraft(note)) return onServer({ ...note, common: commonOf(note), sent: undefined, added: undefined })
  if (!note.common || (note.wasDeleted && !note.sent)) return note
  return { ...note, common: note.wasDeleted ? note.common : undefined, sent: undefined }
}

/**
 * The texts over which a double of the note can be merged into it: those with which this device added both, or those in
 * which both are alike. Without them the two stay apart, because two notes are better than a lost text.
 */
function commonWith(note: KeptNote, double: Texts): Texts | undefined {
  const { added, wasDeleted } = note
  // Of a deleted note, other devices may have added what they had written, too.
  if (added && (!wasDeleted || areSameTexts(added, double))) return added
  return copiesOf(note).find(({ texts }) => areSameTexts(texts, double))?.texts
}

/** One note of two that are doubles; nothing when they have to stay apart, for now at least. */
export function unite(a: KeptNote, b: KeptNote): KeptNote | undefined {
  for (const [note, double] of [
    [a, b],
    [b, a],
  ]) {
    const copies = copiesOf(double)
    const before = double.common ? undefined : commonWith(note, copies[0].texts)
    if (!before) continue
    return copies.reduce(
      (united, { texts, ...ids }) => receive(united, withTexts({ ...double.value, ...ids }, texts), before),
      note,
    )
  }
  return undefined
}

const commonOf = (note: KeptNote): Texts => note.common ?? (isDraft(note) ? {} : textsOf(note.value))

/** Puts the copies in order and leaves out what tells nothing. */
function onServer(note: KeptNote & { readonly common: Texts }): KeptNote {
  const copies = [...copiesOf(note)].sort((a, b) => (a.NoteId < b.NoteId ? -1 : 1))
  const [{ NoteId, Usn, texts }] = copies
  const { common, added } = note
  const sent = note.sent && !areSameTexts(note.sent, common) ? note.sent : undefined
  const isPlain = copies.length === 1 && areSameTexts(texts, common)
  return {
    value: { ...note.value, NoteId, Usn },
    ...(sent || !areSameTexts(textsOf(note.value), common) ? { common } : {}),
    ...(sent ? { sent, wasRefused: note.wasRefused } : {}),
    ...(added ? { added, wasDeleted: note.wasDeleted } : {}),
    ...(isPlain ? {} : { copies }),
  }
}

const only = (texts: Texts, names: readonly TextName[]): Texts =>
  Object.fromEntries(names.map(name => [name, texts[name]]))

/** A number below 0 would make a draft of it. */
const numberOf = (Usn: unknown): number => Math.max(0, Number(Usn ?? 0))
