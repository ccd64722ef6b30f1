/** Reads the note that the path of a chart carries. */
import { Note } from '../notes'
import { type Decoder, read } from '../ui'

export const note: Decoder<Note> = location =>
  Note.fromJson(JSON.parse(read.queryText('note_json')(location)))
