/** Pages side by side, to be turned with a swipe. Only what is in sight exists: what a page must not lose, it keeps elsewhere. */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import styles from './pager.module.css'

interface PagerProps {
  readonly count: number
  /** The page to show. Another one is shown at once, without turning the pages between. */
  readonly page: number
  /** Called when another page has come into the middle. */
  readonly onPageChanged: (page: number) => void
  readonly children: (page: number) => ReactNode
}

export function Pager(props: PagerProps) {
  const { page, onPageChanged } = props
  const [strip, setStrip] = useState({ page, jumps: 0 })
  // A strip that still glides after a swipe would go on to its own page: a new one stands at once where it should.
  if (strip.page !== page) setStrip({ page, jumps: strip.jumps + 1 })
  const follow = (turnedTo: number) => {
    setStrip({ ...strip, page: turnedTo })
    onPageChanged(turnedTo)
  }
  return <Strip key={strip.jumps} {...props} onPageChanged={follow} />
}

function Strip({ count, page, onPageChanged, children }: PagerProps) {
  const strip = useRef<HTMLDivElement>(null)
  /** The first and the last page in sight: two while a page is being turned. */
  const [inSight, setInSight] = useState<readonly [number, number]>([page, page])

  // biome-ignore lint/correctness/useExhaustiveDependencies: from there on the user turns the pages
  useLayoutEffect(() => {
    strip.current!.scrollLeft = page * strip.current!.clientWidth
  }, [])

  const onScroll = () => {
    const now = position(strip.current!)
    // Screens round positions to their pixels.
    const first = Math.floor(now + 0.01)
    const last = Math.ceil(now - 0.01)
    setInSight(before => (before[0] === first && before[1] === last ? before : [first, last]))
    const middle = Math.round(now)
    if (middle !== page) onPageChanged(middle)
  }

  return (
    <div ref={strip} className={styles.pager} onScroll={onScroll}>
      {Array.from({ length: count }, (_, place) => (
        <div key={place} className={styles.page}>
          {place >= inSight[0] && place <= inSight[1] && children(place)}
        </div>
      ))}
    </div>
  )
}

/** In pages; 1.5 lies between the second and the third. */
function position({ scrollLeft, clientWidth }: HTMLElement): number {
  return clientWidth === 0 ? 0 : scrollLeft / clientWidth
}
