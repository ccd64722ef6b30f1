/** Fills a conversation that has no message yet: with questions that a tap sends. */
import { RightOutline } from 'antd-mobile-icons'
import { useRef, useState } from 'react'
import { device } from '../../platform'
import type { ChatExample } from '../../servers'
import { LineIcon, text } from '../../ui'
import styles from './empty-preview.module.css'
import { REFRESH_ICON } from './icons'

export interface EmptyPreviewProps {
  readonly examples: readonly ChatExample[]
  readonly onSubmit: (question: string) => void
  /** The examples in one row under the drawing. */
  readonly compact?: boolean
}

const MOST = 6

export function EmptyPreview({ examples, onSubmit, compact = false }: EmptyPreviewProps) {
  const [order, setOrder] = useState<{
    readonly of: readonly ChatExample[]
    readonly is: readonly ChatExample[]
  }>()
  const row = useRef<HTMLDivElement>(null)
  const shown = (order?.of === examples ? order.is : examples).slice(0, MOST)
  const refresh = () => {
    setOrder({ of: examples, is: shuffled(examples) })
    row.current?.scrollTo({ left: 0, behavior: 'smooth' })
  }
  const send = ({ title, content }: ChatExample) => onSubmit(content ?? title)
  if (examples.length === 0) return <Drawing />
  if (compact) {
    return (
      <div className={styles.compact}>
        <Drawing />
        <div ref={row} className={styles.chips}>
          {shown.map((example, index) => (
            <button key={index} type="button" className={styles.chip} onClick={() => send(example)}>
              {example.title}
            </button>
          ))}
          <button type="button" className={styles.again} aria-label={text('refresh')} onClick={refresh}>
            <LineIcon path={REFRESH_ICON} size={18} />
          </button>
        </div>
      </div>
    )
  }
  return (
    <div className={styles.board}>
      <div className={styles.box}>
        <div className={styles.heading}>
          <img src="icon.svg" width={20} height={20} alt="" />
          {text('ask-me-like-this')}
        </div>
        <div className={styles.examples}>
          {shown.map((example, index) => (
            <ListTextItem key={index} title={example.title} onTap={() => send(example)} />
          ))}
        </div>
        <button type="button" className={styles.refresh} onClick={refresh}>
          <LineIcon path={REFRESH_ICON} size={16} />
          {text('refresh')}
        </button>
      </div>
    </div>
  )
}

export function ListTextItem({ title, onTap }: { readonly title: string; readonly onTap: () => void }) {
  return (
    <button type="button" className={styles.example} onClick={onTap}>
      <RightOutline />
      <span>{title}</span>
    </button>
  )
}

function shuffled<T>(items: readonly T[]): T[] {
  const rest = [...items]
  return items.map(() => rest.splice(device().random.below(rest.length), 1)[0]!)
}

/** Two speech bubbles, one of which holds the lines of a hexagram. */
function Drawing() {
  return (
    <div className={styles.drawing}>
      <svg
        viewBox="0 0 200 200"
        fill="none"
        stroke="currentColor"
        strokeWidth="5"
        strokeLinejoin="round"
        aria-hidden
      >
        <path d="M36 40h92a14 14 0 0 1 14 14v62a14 14 0 0 1-14 14H74l-26 22v-22H36a14 14 0 0 1-14-14V54a14 14 0 0 1 14-14z" />
        <path strokeLinecap="round" d="M54 66h56M54 85h22M88 85h22M54 104h56" />
        <path strokeLinecap="round" d="M158 84h8a14 14 0 0 1 14 14v44a14 14 0 0 1-14 14h-4v18l-22-18h-28" />
      </svg>
    </div>
  )
}
