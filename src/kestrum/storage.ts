/** The database file: one JSON object a line, appended to, and replaced as a whole by a compaction. */
import { logger } from '../base'
import type { FileStore } from '../platform'
import { cooperate } from './cooperator'

const LINE_FEED = 10
const CARRIAGE_RETURN = 13
/** Bytes decoded at once: more would leave the processor's cache before they are parsed. */
const READ_SIZE = 1 << 16
/** Characters written at once. */
const WRITE_SIZE = 5_000_000

export class FsDatabaseStorage {
  readonly path: string
  readonly tmpPath: string
  readonly #files: FileStore
  /** A last line without its line feed would run together with the next one. */
  #endsInsideLine = false

  constructor(files: FileStore, path: string) {
    this.#files = files
    this.path = path
    this.tmpPath = path.replace(/[^/]*$/, name => `~${name}`)
  }

  exists(): Promise<boolean> {
    return this.#files.exists(this.path)
  }

  /** Makes sure that there is a file: the one that an interrupted compaction left, else an empty one. */
  async findOrCreate(): Promise<void> {
    if (await this.exists()) return
    if (await this.#files.exists(this.tmpPath)) await this.#files.move(this.tmpPath, this.path)
    else await this.#files.append(this.path, new Uint8Array())
  }

  /** The temporary file goes first: left alone, it would be taken for the database. */
  async delete(): Promise<void> {
    await this.#files.delete(this.tmpPath)
    await this.#files.delete(this.path)
  }

  /** Leaves this line alone in the file. That needs no room, however full the disk is. */
  async overwrite(line: string): Promise<void> {
    await this.#files.delete(this.tmpPath)
    await this.#files.overwrite(this.path, new TextEncoder().encode(`${line}\n`))
    this.#endsInsideLine = false
  }

  /** Every line in file order, many at a time; one that is not valid UTF-8 comes as its bytes. */
  async *readLines(): AsyncGenerator<Iterable<string | Uint8Array>> {
    const bytes = await this.#files.read(this.path)
    this.#endsInsideLine = bytes.length > 0 && bytes.at(-1) !== LINE_FEED
    for (let start = 0; start < bytes.length; ) {
      const lineFeed = bytes.indexOf(LINE_FEED, start + READ_SIZE)
      const end = lineFeed < 0 ? bytes.length : lineFeed + 1
      yield linesOf(bytes.subarray(start, end))
      start = end
    }
  }

  async appendLines(lines: readonly string[]): Promise<void> {
    const text = `${this.#endsInsideLine ? '\n' : ''}${lines.join('\n')}\n`
    await this.#files.append(this.path, new TextEncoder().encode(text))
    this.#endsInsideLine = false
  }

  /** Puts a new file with these lines in the place of the old one, or leaves the old one as it is and fails. */
  async replaceLines(lines: Iterable<string>): Promise<void> {
    try {
      await this.#files.write(this.tmpPath, new Uint8Array())
      const target = new FsDatabaseStorage(this.#files, this.tmpPath)
      let buffer: string[] = []
      let size = 0
      for (const line of lines) {
        const pause = cooperate()
        if (pause) await pause
        buffer.push(line)
        size += line.length
        if (size > WRITE_SIZE) {
          await target.appendLines(buffer)
          buffer = []
          size = 0
        }
      }
      if (size > 0) await target.appendLines(buffer)
      await this.#files.move(this.tmpPath, this.path)
    } catch (error) {
      await this.#files.delete(this.tmpPath).catch(left => logger.warn(`${this.tmpPath} is left over`, left))
      throw error
    }
    this.#endsInsideLine = false
  }
}

function linesOf(bytes: Uint8Array): Iterable<string | Uint8Array> {
  const text = decode(bytes)
  if (text === undefined) return damagedLinesOf(bytes)
  const lines = text.includes('\r') ? text.split(/\r\n?|\n/) : text.split('\n')
  if (lines.at(-1) === '') lines.pop()
  return lines
}

function* damagedLinesOf(bytes: Uint8Array): Generator<string | Uint8Array> {
  let start = 0
  for (let end = 0; end <= bytes.length; end++) {
    if (end < bytes.length && bytes[end] !== LINE_FEED && bytes[end] !== CARRIAGE_RETURN) continue
    const line = bytes.subarray(start, end)
    if (line.length > 0) yield decode(line) ?? line
    start = end + 1
  }
}

/** The text of the bytes, or nothing when they are not valid UTF-8. */
export function decode(bytes: Uint8Array): string | undefined {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return undefined
  }
}
