/** Lets a line end where its writer ended it: the verses of a poem, and the lines of a question, would else run together. */
interface TextNode {
  readonly type: string
  readonly value?: string
  children?: TextNode[]
}

export const lineBreaks = () => breakLines

/** The one piece of HTML that is no text: cells of tables have no other way to end a line. */
const HTML_BREAK = /^<br\s*\/?>$/i

function breakLines(node: TextNode): void {
  if (!node.children) return
  for (const child of node.children) breakLines(child)
  node.children = node.children.flatMap(child => {
    if (child.type === 'text') return linesOf(child)
    return child.type === 'html' && HTML_BREAK.test(child.value ?? '') ? { type: 'break' } : child
  })
}

const linesOf = ({ value = '' }: TextNode): TextNode[] =>
  value
    .split('\n')
    .flatMap((line, index) => [...(index > 0 ? [{ type: 'break' }] : []), { type: 'text', value: line }])
