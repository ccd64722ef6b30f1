/** Code in texts: a card with its language and a button that copies it; a single line stands in the text. */
import { createElement, memo, type ReactNode, useMemo } from 'react'
import rehypeHighlight from 'rehype-highlight'
import { copyText } from '../controls/clipboard'
import { COPY_ICON } from '../controls/icons'
import { LineIcon } from '../look/line-icon'
import styles from './markdown.module.css'

export interface CodeProps {
  readonly text: string
  readonly language: string
  /** False while its last line has not come: colours wait for it. */
  readonly isComplete: boolean
  /** Colours wait for their turn, too. */
  readonly isPlain?: boolean
}

/** Longer code stays in one colour: to colour it would hold up the screen. */
const LONGEST_COLOURED = 12_000

export const Code = memo(function Code({ text, language, isComplete, isPlain = false }: CodeProps) {
  const coloured = useMemo(
    () => (isComplete && !isPlain && text.length <= LONGEST_COLOURED ? colour(text, language) : undefined),
    [text, language, isComplete, isPlain],
  )
  if (isComplete && !text.trim().includes('\n')) {
    return <code className={styles.inlineCode}>{coloured ?? text}</code>
  }
  return (
    <div className={styles.card}>
      <div className={styles.cardHead}>
        <span>{language}</span>
        <button type="button" onClick={() => void copyText(text, 'Copied to clipboard')}>
          <LineIcon path={COPY_ICON} size={14} />
          Copy
        </button>
      </div>
      <pre className={styles.cardBody}>
        <code>{coloured ?? <PlainLines text={text} />}</code>
      </pre>
    </div>
  )
})

const LINES_TOGETHER = 40

/** In parts of some lines each: with every line that arrives, only the last part is laid out anew. */
function PlainLines({ text }: { readonly text: string }) {
  const lines = text.replace(/\n$/, '').split('\n')
  const parts: string[] = []
  for (let start = 0; start < lines.length; start += LINES_TOGETHER) {
    parts.push(lines.slice(start, start + LINES_TOGETHER).join('\n'))
  }
  return parts.map((part, index) => <LinesTogether key={index} text={part} />)
}

const LinesTogether = memo(function LinesTogether({ text }: { readonly text: string }) {
  return <span className={styles.lines}>{`${text}\n`}</span>
})

interface CodeNode {
  readonly type: string
  readonly value?: string
  readonly properties?: { readonly className?: readonly string[] }
  readonly children?: readonly CodeNode[]
}

type Highlighter = (tree: unknown, file: unknown) => void
let highlighter: Highlighter | undefined

/** Nothing for a language that is not known. */
function colour(text: string, language: string): ReactNode | undefined {
  if (language === '') return undefined
  // It learns all its languages when it is made: one serves for all code.
  highlighter ??= rehypeHighlight() as unknown as Highlighter
  const code = {
    type: 'element',
    tagName: 'code',
    properties: { className: [`language-${language}`] },
    children: [{ type: 'text', value: text }] as readonly CodeNode[],
  }
  const pre = { type: 'element', tagName: 'pre', properties: {}, children: [code] }
  let isKnown = true
  highlighter({ type: 'root', children: [pre] }, { message: () => (isKnown = false) })
  return isKnown ? code.children.map(draw) : undefined
}

function draw(node: CodeNode, key: number): ReactNode {
  if (node.value !== undefined) return node.value
  return createElement(
    'span',
    { key, className: node.properties?.className?.join(' ') },
    node.children?.map(draw),
  )
}
