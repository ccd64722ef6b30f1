/** One line of a hexagram: whole or broken, with a mark when it is an old one that will change. */
import styles from './liuyao.module.css'
import type { LineName } from './yao-lines'

const PLACES = ['初爻', '二爻', '三爻', '四爻', '五爻', '上爻'] as const

/** Keeps its place when the line has no name yet. */
export function YaoBar({ line, name }: { readonly line: number; readonly name: LineName | undefined }) {
  const isWhole = name === '少阳' || name === '老阳'
  return (
    <span className={styles.line} role="img" aria-label={`${PLACES[line]} ${name ?? '未摇'}`}>
      {name && (
        <svg viewBox="0 0 100 14" fill="currentColor">
          {isWhole ? <path d="M20 2h60v10H20z" /> : <path d="M20 2h24v10H20zM56 2h24v10H56z" />}
          {name === '老阳' && <circle className={styles.mark} cx="92" cy="7" r="4.5" />}
          {name === '老阴' && <path className={styles.mark} d="M88 3l8 8M96 3l-8 8" />}
        </svg>
      )}
    </span>
  )
}
