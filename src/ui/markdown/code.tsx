/** Code in texts: a card with its language and a button that copies it; a single line stands in the text. */
import { memo, type ReactNode, useEffect, useMemo, useState } from 'react'
import { logger } from '../../base'
import { copyText } from '../controls/clipboard'
import { COPY_ICON } from '../controls/icons'
import { LineIcon } from '../look/line-icon'
import { WHOLE_IN_PICTURES } from '../look/long-pictures'
import styles from './markdown.module.css'
import { CURSOR } from './pieces'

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
  const isColoured = isComplete && !isPlain && language !== '' && text.length <= LONGEST_COLOURED
  const colour = useColours(isColoured)
  const coloured = useMemo(
    () => (isColoured ? colour?.(text, language) : undefined),
    [isColoured, colour, text, language],
  )
  if (isComplete && !text.trim().includes('\n')) {
    return <code className={styles.inlineCode}>{coloured ?? text}</code>
  }
  // The mark of a growing answer is none of its code.
  const copy = () =>
    copyText(!isComplete && text.endsWith(CURSOR) ? text.slice(0, -1) : text, 'Copied to clipboard')
  return (
    <div className={styles.card}>
      <div className={styles.cardHead}>
        <span>{language}</span>
        <button type="button" onClick={() => void copy()}>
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

type Colour = (text: string, language: string) => ReactNode | undefined
let loaded: Colour | undefined

function useColours(isWanted: boolean): Colour | undefined {
  const [colour, setColour] = useState(() => loaded)
  const isMissing = isWanted && !colour
  useEffect(() => {
    if (!isMissing) return
    import('./colour').then(
      module => {
        loaded = module.colour
        setColour(() => module.colour)
      },
      error => logger.warn('Code stays without colours', error),
    )
  }, [isMissing])
  return colour
}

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
  return (
    <span className={styles.lines} {...WHOLE_IN_PICTURES}>
      {`${text}\n`}
    </span>
  )
})
