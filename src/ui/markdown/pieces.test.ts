import { expect, test } from 'vitest'
import { MarkdownCutter, type Piece } from './pieces'

const cutMarkdown = (source: string, isGrowing = false) => new MarkdownCutter().cut(source, isGrowing)

const shown = (pieces: readonly Piece[]) =>
  pieces.map(piece =>
    piece.kind === 'code'
      ? `${piece.language}|${piece.text}|${piece.isComplete ? 'complete' : 'open'}`
      : `${piece.continues ? '+' : ''}${piece.text.trim()}`,
  )

test.each([
  ['paragraphs', '一\n\n二\n三', ['一', '二\n三']],
  [
    'code between texts',
    '看：\n```ts\nlet a\n\nlet b\n```\n完',
    ['看：', 'ts|let a\n\nlet b\n|complete', '完'],
  ],
  ['code whose end never came', '```py\na = 1', ['py|a = 1\n|complete']],
  ['a longer fence around a shorter one', '````md\n```\nx\n```\n````', ['md|```\nx\n```\n|complete']],
  [
    'code in an entry of a list',
    '1. 一\n\n   ```sh\n   a\n\n   b\n   ```\n2. 二',
    ['1. 一\n\n   ```sh\n   a\n\n   b\n   ```\n2. 二'],
  ],
  ['a list with empty lines, then a text', '- 一\n\n- 二\n\n完', ['- 一\n\n- 二', '完']],
  ['a table right behind a list', '1. 四柱：\n| 年 |\n|-|\n2. 乙', ['1. 四柱：', '| 年 |\n|-|\n2. 乙']],
  ['code that an unclosed list entry left open', '- ```\n  a\n\n完\n\n又', ['- ```\n  a', '完', '又']],
  [
    'an address that stands at the foot',
    '见 [书][1]\n\n[1]: https://a.example',
    ['见 [书][1]\n\n[1]: https://a.example', '[1]: https://a.example'],
  ],
  ['notes at the foot stay text', '甲[^1]\n\n[^1]: 注', ['甲[^1]', '\\[^1]: 注']],
])('%s', (_, source, pieces) => {
  expect(shown(cutMarkdown(source))).toEqual(pieces)
})

test.each([
  ['a text', '天行健', ['天行健 ▌']],
  ['code', '```\na\n', ['|a▌|open']],
  ['a text after code', '```\na\n```\n', ['|a\n|complete', '▌']],
  ['nothing yet', '', ['▌']],
  ['a mark that is open', '**甲**与**乙：*', ['**甲**与**乙： ▌**']],
  ['a link without its whole address', '见**[书](https://a.ex', ['见**[书 ▌**']],
  ['a mark without words', '甲**', ['甲 ▌']],
  ['code in a list', '- ```\n  a**b', ['- ```\n  a**b ▌']],
])('the mark of a growing answer stands behind %s', (_, source, pieces) => {
  expect(shown(cutMarkdown(source, true))).toEqual(pieces)
})

/** A piece that has been cut off never changes again: this is what makes a growing answer cheap. */
test('long lists, tables, quotes and paragraphs are cut, and nothing of them is lost', () => {
  const row = '| 甲 | 乙 |'
  const blocks = {
    list: Array.from({ length: 400 }, (_, index) => `${index + 1}. 第 ${index + 1} 条`),
    table: ['| 干 | 支 |', '| - | - |', ...Array<string>(400).fill(row)],
    quote: Array<string>(400).fill('> 用九，见群龙无首，吉。'),
    paragraph: Array<string>(800).fill('潜龙勿用，阳在下也。'),
  }
  for (const lines of Object.values(blocks)) {
    const source = lines.join('\n')
    const pieces = cutMarkdown(source) as Extract<Piece, { kind: 'text' }>[]
    expect(pieces.length).toBeGreaterThan(1)
    expect(pieces.every(({ text }) => text.length < 5000)).toBe(true)
    const head = lines === blocks.table ? 2 : 0
    const joined = pieces.flatMap(({ text, continues }) => text.split('\n').slice(continues ? head : 0))
    expect(joined).toEqual(lines)
    const complete = pieces.slice(0, -1)
    expect(cutMarkdown(`${source}\n更多`).slice(0, complete.length)).toEqual(complete)
  }
})

test('a text that grows word by word is cut as if it had come at once', () => {
  const source =
    '# 一\n\n1. 甲\n   ```sh\n   a\n\n   ```\n2. 乙\n\n```ts\nlet a\n\n```\n| 干 | 支 |\n|-|-|\n| 甲 | 子 |\n\n见[书][1]\n\n[1]: https://a.example\n'
  const cutter = new MarkdownCutter()
  let first: Piece | undefined
  for (let end = 1; end <= source.length; end++) {
    const pieces = cutter.cut(source.slice(0, end), true)
    expect(pieces).toEqual(cutMarkdown(source.slice(0, end), true))
    if (end > 10) first ??= pieces[0]
  }
  expect(cutter.cut(source)[0]).toBe(first)
  expect(shown(cutter.cut('别的'))).toEqual(['别的'])
})

test('a list whose entries are all numbered 1 stays whole, so that it counts on', () => {
  expect(cutMarkdown(Array<string>(400).fill('1. 条').join('\n'))).toHaveLength(1)
})
