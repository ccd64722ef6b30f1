/** How Chinese answers are read, which end their lines and set their marks in other ways than Markdown expects. */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import ReactMarkdown from 'react-markdown'
import { expect, test } from 'vitest'
import { easeChinese } from './chinese'
import { MarkdownWords } from './markdown-text'
import { remarkPlugins } from './reading'

const read = (source: string) =>
  renderToStaticMarkup(ReactMarkdown({ children: easeChinese(source), remarkPlugins })).replaceAll('\n', '')

const link = (address: string) => `<a href="${encodeURI(address)}">${address}</a>`

test.each([
  ['verses', '床前明月光，\n疑是**地上**霜。', '<p>床前明月光，<br/>疑是<strong>地上</strong>霜。</p>'],
  ['a line that ends with two blanks', '一  \n二', '<p>一<br/>二</p>'],
  ['a break in HTML', '一<br>二<b>', '<p>一<br/>二&lt;b&gt;</p>'],
  ['an entry of a list', '- 一\n  二\n- 三', '<ul><li>一<br/>二</li><li>三</li></ul>'],
  ['paragraphs', '一\n\n二', '<p>一</p><p>二</p>'],
  [
    'emphasis that ends with punctuation',
    '**甲：**一和**乙：**AI',
    '<p><strong>甲：</strong>一和<strong>乙：</strong>AI</p>',
  ],
  ['emphasis in quotes', '从**“甲子”**时起', '<p>从<strong>“甲子”</strong>时起</p>'],
  [
    'emphasis within punctuation',
    '（**甲**）、***乙***。',
    '<p>（<strong>甲</strong>）、<em><strong>乙</strong></em>。</p>',
  ],
  [
    'every mark beside Chinese punctuation',
    '*（斜）*字，~~（删）~~字，用*“甲”*时，***乙：***丙，~~一~~。',
    '<p><em>（斜）</em>字，<del>（删）</del>字，用<em>“甲”</em>时，<em><strong>乙：</strong></em>丙，<del>一</del>。</p>',
  ],
  ['a product of sums', '(年+月)*日+(时+分)*刻', '<p>(年+月)*日+(时+分)*刻</p>'],
  ['a product in Chinese marks', '3*（4+5）*6', '<p>3*（4+5）*6</p>'],
  ['ranges of numbers', '3~5天，6~8天', '<p>3~5天，6~8天</p>'],
  [
    'addresses in a sentence',
    '详见https://a.example/12。更多在（**https://b.example/?q=1**），或https://c.example/é 与 https://d.example/3.',
    `<p>详见${link('https://a.example/12')}。更多在（<strong>${link('https://b.example/?q=1')}</strong>），或${link('https://c.example/é')} 与 ${link('https://d.example/3')}.</p>`,
  ],
  [
    'an address in Chinese that is marked as one',
    '[词条](https://a.example/甲子) <https://a.example/甲子> `https://a.example/甲子`',
    '<p><a href="https://a.example/%E7%94%B2%E5%AD%90">词条</a> <a href="https://a.example/%E7%94%B2%E5%AD%90">https://a.example/甲子</a> <code>https://a.example/甲子</code></p>',
  ],
  [
    'emphasis right behind an address',
    '[书](https://a.example)**甲：**乙',
    '<p><a href="https://a.example">书</a><strong>甲：</strong>乙</p>',
  ],
  ['powers and code', 'x**(y) + z**(w) `甲**(乙)`', '<p>x**(y) + z**(w) <code>甲**(乙)</code></p>'],
])('%s', (_, source, html) => expect(read(source)).toBe(html))

/** The address is what stands between the bars. */
test.each([
  '见|https://zh.a.example/wiki/紫微斗数|，再看',
  '（|https://a.example/wiki/大六壬_(占卜)|）',
  '(|https://a.example/wiki/大六壬|)更多',
  '|https://a.example/wiki/奇门遁甲#起源|。',
  '|https://a.example/wiki/约翰·冯·诺伊曼|',
  '|https://a.example/item/第3章|、',
  '|https://a.example/search?q=六壬&page=2|看看',
  '|https://a.example/wiki/%E7%94%B2%E5%AD%90|看看',
  '见|https://a.example/a/b|看看',
  '见|https://a.example/12|(第二节)',
  '见|https://a.example|看看',
  '登录|https://a.example/|查询',
  '- **|https://a.example/wiki/甲子|**是一',
  '| 表 |\n|-|\n| |https://a.example/wiki/甲子| |',
])('an address in Chinese: %s', marked => {
  const [, address = ''] = /\|(https.*?)\|/.exec(marked) ?? []
  const text = marked.replace(`|${address}|`, address)
  const links = [...read(text).matchAll(/<a href="([^"]*)">/g)]
  expect(links.map(([, link]) => link.replaceAll('&amp;', '&'))).toEqual([encodeURI(decodeURI(address))])
})

test('a line that reminds of an answer has its words, and none of its marks', () => {
  const answer =
    '## 课体\n\n先定**月将**与*占时*，见[说明](https://a.example)。\n\n| 干 | 支 |\n|-|-|\n| 甲 | 子 |\n\n![image](https://a.example/1.png)\n\n> - 吉 <b>'
  const line = renderToStaticMarkup(createElement(MarkdownWords, { text: answer }))
  expect(line.replace(/\s+/g, ' ')).toBe('课体 先定月将与占时，见说明。 干 支 甲 子 [图片] 吉 &lt;b&gt; ')
})
