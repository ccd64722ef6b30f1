/**
 * Lets Markdown read Chinese, which writes no blanks. By blanks it tells an opening mark from a closing one, and where
 * an address ends: "**缘起：**先弄清" and "从**“甲子”**时起" would show their asterisks, and "见https://a.example。另有"
 * would be one address. Both get what they need while the text is read.
 */

/** A character for private use: neither a blank nor punctuation. */
const LETTER = '\uE000'
/** A blank that has no width. */
const BLANK = '\uFEFF'
const PUT_IN = new RegExp(`[${LETTER}${BLANK}]`, 'g')

const HAN = '\\p{Script=Han}'
const CHINESE_MARK = '[\\u3001-\\u303F\\uFF01-\\uFF65“”‘’—…·]'

/** Marks of emphasis, and between which signs and words they are meant as such. */
const EMPHASIS = [
  {
    mark: '(?:(?<!\\*)\\*{2,3}(?!\\*)|(?<!~)~~(?!~))',
    beside: [
      { sign: CHINESE_MARK, word: '[^\\s\\p{P}\\p{S}]' },
      { sign: '[\\p{P}\\p{S}]', word: HAN },
    ],
  },
  {
    // A single one also multiplies: "(年数+月数)*日数", "3*（4+5）*6".
    mark: '(?<!\\*)\\*(?!\\*)',
    beside: [
      { sign: CHINESE_MARK, word: '\\p{L}' },
      { sign: '["\'.,:;!?]', word: HAN },
    ],
  },
]

const anyOf = (between: (sign: string, mark: string, word: string) => string) =>
  new RegExp(
    EMPHASIS.flatMap(({ mark, beside }) => beside.map(({ sign, word }) => between(sign, mark, word))).join(
      '|',
    ),
    'gu',
  )
const AFTER_SIGN = anyOf((sign, mark, word) => `(?<=${sign})${mark}(?=${word})`)
const BEFORE_SIGN = anyOf((sign, mark, word) => `(?<=${word})${mark}(?=${sign})`)

/** Marks behind an address are no part of it; with a letter before them, they can open and close. */
const ADDRESS = new RegExp(`(?:https?://|www\\.)(?:(?!${HAN}|${CHINESE_MARK})[^\\s<>])+(?<![*~])`, 'giu')

export const easeChinese = (source: string): string =>
  source
    .replace(ADDRESS, `$&${BLANK}${LETTER}`)
    .replace(AFTER_SIGN, `${LETTER}$&`)
    .replace(BEFORE_SIGN, `$&${LETTER}`)

interface MarkdownNode {
  value?: string
  url?: string
  alt?: string | null
  readonly children?: readonly MarkdownNode[]
}

/** Takes out of what has been read whatever was put in. */
export const chineseEased = () => takeOut

function takeOut(node: MarkdownNode): void {
  for (const key of ['value', 'url', 'alt'] as const) {
    const text = node[key]
    if (text) node[key] = text.replace(PUT_IN, '')
  }
  for (const child of node.children ?? []) takeOut(child)
}
