/** A page of texts with a column of topics at its side. */
import type { ReactNode } from 'react'
import styles from './help.module.css'

export function ChoiceColumn(props: {
  readonly label: string
  readonly choices: readonly string[]
  readonly chosen: string
  readonly onChosen: (choice: string) => void
  readonly children: ReactNode
}) {
  return (
    <div className={styles.chosen}>
      <div className={styles.choices} role="radiogroup" aria-label={props.label}>
        {props.choices.map(choice => (
          <button
            key={choice}
            type="button"
            role="radio"
            aria-checked={choice === props.chosen}
            onClick={() => props.onChosen(choice)}
          >
            {choice}
          </button>
        ))}
      </div>
      <div className={styles.texts}>{props.children}</div>
    </div>
  )
}
