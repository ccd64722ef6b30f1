/** Texts with Markdown: answers, announcements, articles. */
import { memo, useEffect, useMemo, useRef, useState } from 'react'
import { WHOLE_IN_PICTURES } from '../look/long-pictures'
import { useTheme } from '../look/theme'
import { Code } from './code'
import styles from './markdown.module.css'
import { LinkTap, MarkdownText, PlainText } from './markdown-text'
import { MarkdownCutter, type Piece } from './pieces'

export interface MarkdownProps {
  readonly data: string
  /** Opens the target of a tapped link; most callers give `openLink`. */
  readonly onUrlTap?: (target: string) => void
  /** The text still arrives: a mark stands at its end. */
  readonly isGrowing?: boolean
  /** For a picture that is taken of the text: it is read in one go, and nothing of it has to be scrolled to. */
  readonly atOnce?: boolean
}

export function Markdown({ data, onUrlTap, isGrowing = false, atOnce = false }: MarkdownProps) {
  const [cutter] = useState(() => new MarkdownCutter())
  const pieces = useMemo(() => cutter.cut(data, isGrowing), [cutter, data, isGrowing])
  const { from, to } = useReading(pieces, atOnce)
  const { isDark } = useTheme()
  return (
    <LinkTap value={onUrlTap}>
      <div className={styles.markdown} data-dark={isDark || undefined} data-whole={atOnce || undefined}>
        {Array.from({ length: Math.ceil(pieces.length / TOGETHER) }, (_, index) => {
          const start = index * TOGETHER
          return (
            <Pieces
              key={start}
              pieces={pieces.slice(start, start + TOGETHER)}
              from={Math.max(0, from - start)}
              to={Math.min(TOGETHER, to - start)}
            />
          )
        })}
      </div>
    </LinkTap>
  )
}

/** So many are looked at together: those of a long text that are complete cost nothing while it grows. */
const TOGETHER = 32

interface PiecesProps extends Read {
  readonly pieces: readonly Piece[]
}

const Pieces = memo(
  function Pieces({ pieces, from, to }: PiecesProps) {
    return (
      <div>
        {pieces.map((piece, index) => (
          <PieceView key={index} piece={piece} isRead={index >= from && index < to} />
        ))}
      </div>
    )
  },
  (before, now) =>
    before.from === now.from &&
    before.to === now.to &&
    before.pieces.length === now.pieces.length &&
    before.pieces.every((piece, index) => piece === now.pieces[index]),
)

function PieceView({ piece, isRead }: { readonly piece: Piece; readonly isRead: boolean }) {
  if (piece.kind === 'code') {
    const { text, language, isComplete } = piece
    return (
      <div className={styles.piece} {...WHOLE_IN_PICTURES}>
        <Code text={text} language={language} isComplete={isComplete} isPlain={!isRead} />
      </div>
    )
  }
  return (
    <div className={styles.piece} {...WHOLE_IN_PICTURES} data-continues={piece.continues || undefined}>
      {isRead ? (
        <MarkdownText text={piece.text} isGrowing={piece.isGrowing} />
      ) : (
        <PlainText text={piece.text} />
      )}
    </div>
  )
}

/** How many characters are read in one frame. */
const FRAME = 3000

interface Read {
  readonly from: number
  readonly to: number
}

/**
 * Which pieces are read by now: the others show their text as it is for some frames. A long text is read from its end,
 * for there a conversation opens.
 */
function useReading(pieces: readonly Piece[], atOnce: boolean): Read {
  const done = useRef<Read>(undefined)
  const [, redraw] = useState(0)
  const read = atOnce ? { from: 0, to: pieces.length } : readOn(pieces, done.current)
  const isComplete = read.from === 0 && read.to === pieces.length
  useEffect(() => {
    done.current = read
    if (isComplete) return
    const frame = requestAnimationFrame(() => redraw(count => count + 1))
    return () => cancelAnimationFrame(frame)
  })
  return read
}

function readOn(pieces: readonly Piece[], done: Read = { from: pieces.length, to: pieces.length }): Read {
  let { from, to } = done.to > pieces.length ? { from: pieces.length, to: pieces.length } : done
  let left = FRAME
  while (to < pieces.length && left > 0) left -= pieces[to++]!.text.length
  while (from > 0 && left > 0) left -= pieces[--from]!.text.length
  return { from, to }
}
