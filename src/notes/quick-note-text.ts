/** The text in the quick-note editor. It stays in the preferences until a note holds it, whatever page the user is on. */
import { preferences } from '../local'

const QUICK_NOTE_TEXT = 'quickNoteText'

export interface QuickNoteText {
  readonly text: string
  /**
   * The creation time of the note in which the text has been sent already, if it has. Notes are told apart by it: sent
   * once more, after a restart too, the text is still in one note.
   */
  readonly createdTime?: string
}

export function readQuickNoteText(): QuickNoteText {
  const [text = '', , createdTime] = preferences().getStringList(QUICK_NOTE_TEXT) ?? []
  return { text, createdTime }
}

export function writeQuickNoteText({ text, createdTime }: QuickNoteText): void {
  // Earlier versions kept its writer in the middle.
  if (text) preferences().set(QUICK_NOTE_TEXT, createdTime ? [text, '', createdTime] : [text])
  else preferences().remove(QUICK_NOTE_TEXT)
}
