/**
 * Cuts Markdown into pieces that are read one by one: a growing answer would else be read from its beginning with every
 * word that arrives, and a long one would hold up the screen.
 */

export interface TextPiece {
  readonly kind: 'text'
  /** The last one of a text that still arrives. */
  readonly isGrowing?: boolean
  /** Markdown that can be read by itself. */
  readonly text: string
  /** Cut from the piece before it: no distance between them, and a table shows its head once. */
  readonly continues: boolean
}

export interface CodePiece {
  readonly kind: 'code'
  readonly text: string
  readonly language: string
  /** False while its last line has not come. */
  readonly isComplete: boolean
}

export type Piece = TextPiece | CodePiece

/** What stands at the end of a text that still grows. */
export const CURSOR = '▌'

/** From this length on, a piece ends where it can: between two entries of a list, rows of a table, lines of a quote. */
const LONG = 1500
/** A paragraph is cut late: emphasis may reach over several lines. */
const LONG_PARAGRAPH = 2500

const TOP_FENCE = /^( {0,3})(`{3,}|~{3,})(.*)$/
/** Within lists and quotes. */
const INNER_FENCE = /^[\s>]*(?:(?:[-*+]|\d{1,9}[.)])\s+)*(`{3,}|~{3,})/
const LIST_ENTRY = /^(?:([-*+])|(\d{1,9})[.)])\s/
/** A heading ends with its line, or with the line drawn under it. */
const HEADING_END = /^ {0,3}(?:#{1,6}(?:\s|$)|=+\s*$)/
const TABLE_RULE = /^\|?\s*:?-+:?\s*(?:\|\s*:?-+:?\s*)*\|?$/
/** A web address that stands elsewhere in the text under a name; notes at the foot begin with "^". */
const MOST_DEFINITIONS = 200
const DEFINITION = /^ {0,3}\[([^\]^][^\]]*)\]:\s*\S/
const FOOTNOTE = /^( {0,3})\[\^/
const MARK = '(\\*{2,3}|~~|`)'
const MARKED = new RegExp(`${MARK}(?=\\S).+?\\1`, 'g')
const OPEN_MARK = new RegExp(`${MARK}(?=[^\\s*~\`])`)

/** Cuts a text, and goes on from there when it is given the same text with more behind it. */
export class MarkdownCutter {
  #cutter = new Cutter()
  /** The lines that are complete. */
  #done = ''

  /** `isGrowing`: the end has not come yet. Pieces that are complete stay the same objects. */
  cut(source: string, isGrowing = false): Piece[] {
    if (!source.startsWith(this.#done)) {
      this.#cutter = new Cutter()
      this.#done = ''
    }
    const end = source.lastIndexOf('\n') + 1
    if (end > this.#done.length) {
      for (const line of source.slice(this.#done.length, end - 1).split('\n')) this.#cutter.add(line)
      this.#done = source.slice(0, end)
    }
    const cutter = this.#cutter.fork()
    cutter.add(source.slice(end))
    return cutter.finish(isGrowing)
  }
}

interface OpenCode {
  readonly fence: string
  readonly indent: number
  readonly language: string
  readonly lines: string[]
}

class Cutter {
  #pieces: Piece[] = []
  #definitions = new Map<string, string>()
  /** The lines of the present piece of text. */
  #lines: string[] = []
  #length = 0
  #continues = false
  #afterBlank = false
  /** The fence that must end before text within a list or a quote is cut. */
  #innerFence: string | undefined
  #code: OpenCode | undefined

  /** Another one that goes on from here by itself. */
  fork(): Cutter {
    const other = new Cutter()
    other.#pieces = [...this.#pieces]
    other.#definitions = new Map(this.#definitions)
    other.#lines = [...this.#lines]
    other.#length = this.#length
    other.#continues = this.#continues
    other.#afterBlank = this.#afterBlank
    other.#innerFence = this.#innerFence
    other.#code = this.#code && { ...this.#code, lines: [...this.#code.lines] }
    return other
  }

  add(line: string): void {
    if (this.#code) this.#addCode(line)
    else if (!this.#openCode(line)) this.#addText(line)
  }

  finish(isGrowing: boolean): Piece[] {
    const { length } = this.#pieces
    const isInnerCode = this.#innerFence !== undefined
    if (this.#code) this.#closeCode(!isGrowing)
    else this.#closeText()
    const pieces = this.#pieces.map(piece => this.#withDefinitions(piece))
    if (!isGrowing) return pieces
    const last = pieces.at(-1)
    // The end of a code block that is complete, or no text at all: the mark needs a piece of its own.
    if (!last || pieces.length === length) {
      return [...pieces, { kind: 'text', text: CURSOR, continues: false, isGrowing: true }]
    }
    const text = last.text.trimEnd()
    const growing: Piece =
      last.kind === 'text'
        ? { ...last, text: isInnerCode ? `${text} ${CURSOR}` : withCursor(text), isGrowing: true }
        : { ...last, text: `${text}${CURSOR}` }
    return [...pieces.slice(0, -1), growing]
  }

  #openCode(line: string): boolean {
    const [, indent = '', fence = '', info = ''] = TOP_FENCE.exec(line) ?? []
    if (!fence || this.#innerFence || (fence[0] === '`' && info.includes('`'))) return false
    if (indent !== '' && this.#isList()) return false
    this.#closeText()
    const language = info.trim().split(/[\s,{]/)[0]!
    this.#code = { fence, indent: indent.length, language, lines: [] }
    return true
  }

  #addCode(line: string): void {
    const { fence, indent, lines } = this.#code!
    if (closes(line, fence) && /^ {0,3}\S/.test(line)) this.#closeCode(true)
    else lines.push(indent > 0 ? line.replace(new RegExp(`^ {1,${indent}}`), '') : line)
  }

  #closeCode(isComplete: boolean): void {
    const { language, lines } = this.#code!
    const text = lines.length > 0 ? `${lines.join('\n')}\n` : ''
    this.#pieces.push({ kind: 'code', text, language, isComplete })
    this.#code = undefined
  }

  #addText(line: string): void {
    const isBlank = line.trim() === ''
    if (!isBlank && /^\S/.test(line)) {
      // Whatever leaves the list or the quote ends the code in it, too.
      if (this.#innerFence && !line.startsWith('>')) this.#innerFence = undefined
      if (!this.#innerFence) this.#cutBefore(line)
    }
    this.#followInnerFence(line)
    const [, name] = DEFINITION.exec(line) ?? []
    if (name !== undefined && !this.#innerFence && this.#definitions.size < MOST_DEFINITIONS)
      this.#definitions.set(name, line)
    // Notes at the foot would vanish from a piece that does not refer to them: they stay what they are, text.
    this.#lines.push(this.#innerFence ? line : line.replace(FOOTNOTE, '$1\\[^'))
    this.#length += line.length + 1
    this.#afterBlank = isBlank
  }

  #cutBefore(line: string): void {
    const [first = '', second = ''] = this.#lines
    const last = this.#lines.at(-1)
    if (last === undefined) return
    if (this.#lines.length > 1 && beginTable(last, line)) {
      // It follows a text or a list without an empty line.
      this.#lines.pop()
      this.#closeText()
      this.#lines = [last]
      this.#length = last.length + 1
    } else if (this.#isList() && LIST_ENTRY.test(line)) {
      if (this.#length > LONG && this.#countsOn(line)) this.#closeText(true)
    } else if (this.#afterBlank || HEADING_END.test(last)) {
      this.#closeText()
    } else if (beginTable(first, second)) {
      if (this.#length < LONG) return
      this.#closeText(true)
      this.#lines = [first, second]
    } else if (
      first.startsWith('>') ? line.startsWith('>') && this.#length > LONG : this.#isLongParagraph()
    ) {
      this.#closeText(true)
    }
  }

  #isList(): boolean {
    return LIST_ENTRY.test(this.#lines[0] ?? '')
  }

  #isLongParagraph(): boolean {
    return this.#length > LONG_PARAGRAPH && !this.#isList()
  }

  /** A list whose entries all say "1." is counted by its reader, who must see it whole. */
  #countsOn(line: string): boolean {
    const number = LIST_ENTRY.exec(line)?.[2]
    const first = LIST_ENTRY.exec(this.#lines[0]!)?.[2]
    return number === undefined || (first !== undefined && Number(number) > Number(first))
  }

  #followInnerFence(line: string): void {
    if (this.#innerFence) {
      if (closes(line.replace(/^[\s>]+/, ''), this.#innerFence)) this.#innerFence = undefined
    } else if (!TOP_FENCE.test(line) || this.#isList()) {
      this.#innerFence = INNER_FENCE.exec(line)?.[1]
    }
  }

  #closeText(goesOn = false): void {
    const text = this.#lines.join('\n')
    if (text.trim() !== '') this.#pieces.push({ kind: 'text', text, continues: this.#continues })
    this.#lines = []
    this.#length = 0
    this.#continues = goesOn
    this.#afterBlank = false
    this.#innerFence = undefined
  }

  /** Gives a piece the addresses that it names and another one holds. */
  #withDefinitions(piece: Piece): Piece {
    if (piece.kind === 'code' || this.#definitions.size === 0) return piece
    const missing = [...this.#definitions]
      .filter(([name, line]) => piece.text.includes(`[${name}]`) && !piece.text.includes(line))
      .map(([, line]) => line)
    return missing.length === 0
      ? piece
      : { ...piece, text: `${piece.text.trimEnd()}\n\n${missing.join('\n')}` }
  }
}

/**
 * Words whose mark has opened look from the first one on as they will when it has closed. Signs at the very end, and the
 * address of a link or a picture, are kept back: what comes next tells what they mean.
 */
function withCursor(text: string): string {
  const line = text.slice(text.lastIndexOf('\n') + 1).replace(MARKED, '')
  const [signs] = /(?:\]\([^()\s]*|[*~`]*)$/.exec(line)!
  const [open = ''] = OPEN_MARK.exec(line) ?? []
  return `${text.slice(0, text.length - signs.length)} ${CURSOR}${open}`
}

const beginTable = (head: string, rule: string) => head.includes('|') && TABLE_RULE.test(rule.trim())

function closes(line: string, fence: string): boolean {
  const mark = line.trim()
  return mark.length >= fence.length && mark === fence[0]!.repeat(mark.length)
}
