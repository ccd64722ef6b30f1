/**
 * Lets "**" work beside Chinese punctuation. Markdown tells an opening mark from a closing one by the blanks around it,
 * which Chinese does not write: "**缘起：**先弄清" and "从**“甲子”**时起" would show their asterisks.
 */

/** A character for private use: neither a blank nor punctuation. It stands in the text only while it is read. */
const LETTER = '\uE000'

const CHINESE_MARK = '[\\u3001-\\u303F\\uFF01-\\uFF65“”‘’—…·]'
const MARK = '[\\p{P}\\p{S}]'
const WORD = '[^\\s\\p{P}\\p{S}]'
const HAN = '\\p{Script=Han}'
const PAIR = '(?<!\\*)\\*\\*(?!\\*)'
const between = (before: string, after: string) => `(?<=${before})${PAIR}(?=${after})`

const AFTER_MARK = new RegExp(`${between(CHINESE_MARK, WORD)}|${between(MARK, HAN)}`, 'gu')
const BEFORE_MARK = new RegExp(`${between(WORD, CHINESE_MARK)}|${between(HAN, MARK)}`, 'gu')

/** Puts a letter between the punctuation and the asterisks. */
export const easeEmphasis = (source: string): string =>
  source.includes('**')
    ? source.replace(AFTER_MARK, `${LETTER}**`).replace(BEFORE_MARK, `**${LETTER}`)
    : source

interface MarkdownNode {
  value?: string
  url?: string
  alt?: string | null
  readonly children?: readonly MarkdownNode[]
}

/** Takes the letters out of what has been read. */
export const emphasisEased = () => takeOut

function takeOut(node: MarkdownNode): void {
  for (const key of ['value', 'url', 'alt'] as const) {
    const text = node[key]
    if (text?.includes(LETTER)) node[key] = text.replaceAll(LETTER, '')
  }
  for (const child of node.children ?? []) takeOut(child)
}
