/** The 72 pentads of the year, opened at the solar term that the note names. */
import { useLayoutEffect, useRef } from 'react'
import { loadPentads, type Table, TERM_KEYS } from '../../calendar'
import type { Note } from '../../notes'
import { LoadedView, useLoaded } from '../../ui'
import { TitledPage } from './titled-page'
import styles from './wuhou-page.module.css'

/** From 冬至 to 大雪. */
const TERMS = /* @__PURE__ */ TERM_KEYS.slice(1, 25)
const THIRDS = ['初候', '二候', '三候'] as const
/** Above each card. */
const GAP = 10

export function WuhouPage({ note }: { readonly note: Note }) {
  const pentads = useLoaded(loadPentads)
  return (
    <TitledPage note={note}>
      <LoadedView {...pentads} onRetry={pentads.reload}>
        {texts => <TermList texts={texts} chosen={note.Content} />}
      </LoadedView>
    </TitledPage>
  )
}

function TermList({ texts, chosen }: { readonly texts: Table; readonly chosen: string | null }) {
  const chosenCard = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const card = chosenCard.current
    if (card) card.parentElement!.scrollTop = card.offsetTop - GAP
  }, [])
  return TERMS.map(term => (
    <section key={term} ref={term === chosen ? chosenCard : undefined} className={styles.card}>
      <h2 className={styles.term} data-chosen={term === chosen || undefined}>
        {term}
      </h2>
      {THIRDS.map(third => (
        <p key={third} className={styles.pentad}>
          <span className={styles.third}>{third}</span>
          {texts[term + third]}
        </p>
      ))}
    </section>
  ))
}
