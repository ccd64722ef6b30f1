/** Forgets a user's notes, when they sign out or delete their account. */
import { provided } from '../base'
import { HttpClient } from '../servers'
import { DbNoteProvider } from './db-note-provider'
import { ForgetNotesEvent, NoteBloc } from './note-bloc'
import { ClearNotebookCacheEvent, NotebookBloc } from './notebook-bloc'
import { forgetQuickNoteText } from './quick-note-text'

/**
 * Ends the running sync and deletes notes, drafts, the quick note being written, notebooks, tags, remembered choices
 * and cached answers. The sign-in settings are cleared before, so that nothing is fetched again for that user.
 */
export async function forgetNotes(): Promise<void> {
  HttpClient.cleanCache()
  forgetQuickNoteText()
  try {
    await DbNoteProvider.instance.clearAllNotes()
  } finally {
    await provided(NotebookBloc).add(new ClearNotebookCacheEvent())
    await provided(NoteBloc).add(new ForgetNotesEvent())
  }
}
