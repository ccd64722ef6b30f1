/** The text in the quick-note editor. It stays in the preferences until a note holds it, whatever page the user is on. */
import { device } from '../platform'
import { notesServer } from '../servers'

const QUICK_NOTE_TEXT = 'quickNoteText'

export interface QuickNoteText {
  readonly text: string
  /**
   * The creation time of the note in which the text has been sent already, if it has. Notes are told apart by it: sent
   * once more, after a restart too, the text is still in one note.
   */
  readonly createdTime?: string
}

type Writer = 'user' | 'nobody'

export function readQuickNoteText(): QuickNoteText {
  const [text = '', , createdTime] = readStored()
  return { text, createdTime }
}

export function writeQuickNoteText({ text, createdTime }: QuickNoteText): void {
  const writer: Writer = notesServer.apiToken ? 'user' : 'nobody'
  const stored = createdTime ? [text, writer, createdTime] : [text, writer]
  if (text) device().preferences.set(QUICK_NOTE_TEXT, stored)
  else device().preferences.remove(QUICK_NOTE_TEXT)
}

/** Forgets what a user wrote. Text that was written before signing in belongs to the one who then signs in. */
export function forgetQuickNoteText(): void {
  const [, writer] = readStored()
  if (writer === ('user' satisfies Writer)) device().preferences.remove(QUICK_NOTE_TEXT)
}

const readStored = (): readonly string[] => device().preferences.getStringList(QUICK_NOTE_TEXT) ?? []
