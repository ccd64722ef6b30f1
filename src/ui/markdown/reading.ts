/** What Markdown is read with. */
import type { Options } from 'react-markdown'
import remarkGemoji from 'remark-gemoji'
import remarkGfm from 'remark-gfm'
import { chineseEased } from './chinese'
import { lineBreaks } from './line-breaks'

export const remarkPlugins: Options['remarkPlugins'] = [
  remarkGemoji,
  // "3~5天，6~8天" strikes nothing out.
  [remarkGfm, { singleTilde: false }],
  chineseEased,
  lineBreaks,
]
