/** Lets what lies below the calendar slide along when the calendar changes its height, without a layout at each frame. */
import { useLayoutEffect, useRef, useState } from 'react'
import { motionTime } from '../../ui'

export const slideMotion = () => ({ duration: motionTime(240), easing: 'cubic-bezier(0.22, 0.68, 0.36, 1)' })

/**
 * While it slides, the calendar is drawn with the greater of both heights and cut off where the rest begins. Gives the
 * height to draw, and where to put the two elements.
 */
export function useSlide(height: number) {
  const [drawn, setDrawn] = useState(height)
  if (height > drawn) setDrawn(height)
  const above = useRef<HTMLDivElement>(null)
  const below = useRef<HTMLDivElement>(null)
  const motions = useRef<readonly Animation[]>([])
  /** Where the rest begins for the eye. */
  const edge = useRef(height)
  const room = useRef(drawn)
  room.current = drawn

  // biome-ignore lint/correctness/useExhaustiveDependencies: once drawn with its new height, nothing is cut or moved
  useLayoutEffect(() => stop(motions.current), [drawn])

  useLayoutEffect(() => {
    const [from, full] = [edge.current, room.current]
    edge.current = height
    if (from === height) return
    const slide = below.current!.animate(
      [from, height].map(end => ({ transform: `translateY(${end - full}px)` })),
      { ...slideMotion(), fill: 'forwards' },
    )
    const cut = above.current!.animate(
      [from, height].map(end => ({ clipPath: `inset(0 0 ${full - end}px)` })),
      { ...slideMotion(), fill: 'forwards' },
    )
    motions.current = [slide, cut]
    slide.onfinish = () => (full === height ? stop([slide, cut]) : setDrawn(height))
    return () => {
      if (slide.playState === 'running') {
        edge.current = full + new DOMMatrixReadOnly(getComputedStyle(below.current!).transform).m42
      }
      stop([slide, cut])
    }
  }, [height])

  return { drawn, above, below }
}

function stop(motions: readonly Animation[]): void {
  for (const motion of motions) motion.cancel()
}
