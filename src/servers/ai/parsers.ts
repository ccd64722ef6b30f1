/** The shapes in which the AI server answers. */
import { RecordReader, type RecordType } from '../../base'
import type { Parse } from '../server-client'

/** For requests whose answer says nothing. */
export function nothing(): void {
  return
}

/** A record in a member of the answer. */
export function recordIn<T>(key: string, type: RecordType<T>): Parse<T> {
  return data => new RecordReader(data, 'Answer').record(key, type.fromJson)
}

/** A list in a member of the answer; when it may be missing, what it is then. */
export function listIn<T>(key: string, type: RecordType<T>, ...whenMissing: [T[]?]): Parse<T[]> {
  return data => {
    const reader = new RecordReader(data, 'Answer')
    if (whenMissing[0] && !reader.has(key)) return whenMissing[0]
    return reader.list(key, type.fromJson)
  }
}

/** A text in a member of the answer. */
export function textIn(key: string): Parse<string> {
  return data => new RecordReader(data, 'Answer').text(key)
}

/** For an answer that is itself a list. */
export function listOf<T>(type: RecordType<T>): Parse<T[]> {
  return data => listIn('data', type)({ data })
}

/** A whole number in a member of the answer. */
export function integerIn(key: string): Parse<number> {
  return data => new RecordReader(data, 'Answer').integer(key)
}
