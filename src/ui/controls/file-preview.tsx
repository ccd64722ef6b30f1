/** The label of a file that is attached to a message. */
import styles from './file-preview.module.css'

/** What the small sheet of paper says, and its colour. */
const KINDS: Readonly<Record<string, readonly [word: string, color: string]>> = {
  pdf: ['PDF', '#D9463B'],
  docx: ['W', '#2F6FDE'],
  txt: ['TXT', '#6B7A8C'],
}
const OTHER = ['', '#9AA5B1'] as const

export function FilePreview(props: {
  readonly name?: string
  /** Picks the icon, compared as it is written. */
  readonly extension: string
  readonly maxWidth?: number
  readonly alignment?: 'start' | 'end'
}) {
  const { name, extension, maxWidth = 300, alignment = 'end' } = props
  const [word, color] = Object.hasOwn(KINDS, extension) ? KINDS[extension]! : OTHER
  return (
    <span className={styles.file} style={{ maxWidth, justifyContent: alignment }}>
      <svg viewBox="0 0 20 20" width="20" height="20" aria-hidden>
        <path d="M4 1h8l5 5v12a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V2a1 1 0 0 1 1-1z" fill={color} />
        <path d="M12 1v5h5z" fill="#ffffff" opacity="0.5" />
        <text x="10" y="15" fill="#ffffff" fontSize="6" fontWeight="700" textAnchor="middle">
          {word}
        </text>
      </svg>
      {name && <span className={styles.name}>{name}</span>}
    </span>
  )
}
