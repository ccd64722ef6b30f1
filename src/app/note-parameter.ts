/** Reads the note that the path of a chart carries. */
import { type JsonRecord, RecordReader } from '../base'
import type { Decoder } from '../ui'
import { read } from '../ui'

export const note: Decoder<JsonRecord> = location => {
  const source: unknown = JSON.parse(read.queryText('note_json')(location))
  return new RecordReader(source, 'note_json') && (source as JsonRecord)
}
