/** A drag from the left edge moves the page with the finger and closes it, once for each drag. */
import { motionTime } from '../look/motion'
import type { Navigator } from './navigator'

const EDGE = 24
/** A drag decides after this many pixels whether it is a swipe or the scrolling of a list. */
const DECISION = 8
const CLOSING_SHARE = 0.35
/** Pixels per millisecond. */
const CLOSING_SPEED = 0.5

interface Drag {
  readonly finger: number
  readonly x: number
  readonly y: number
  readonly time: number
  swiping: boolean
}

const touchOf = (touches: TouchList, { finger }: Drag): Touch | undefined =>
  [...touches].find(touch => touch.identifier === finger)

export function connectSwipeBack(page: HTMLElement, navigator: Navigator): () => void {
  let drag: Drag | undefined

  function below(): HTMLElement | null {
    return page.previousElementSibling as HTMLElement | null
  }

  function onStart(event: TouchEvent): void {
    // Another finger changes nothing: the page goes on with the first.
    if (drag?.swiping) return
    const touch = event.touches[0]!
    const usable = event.touches.length === 1 && touch.clientX <= EDGE && navigator.canPop
    drag = usable
      ? {
          finger: touch.identifier,
          x: touch.clientX,
          y: touch.clientY,
          time: event.timeStamp,
          swiping: false,
        }
      : undefined
  }

  function onMove(event: TouchEvent): void {
    const touch = drag && touchOf(event.touches, drag)
    if (!drag || !touch) return
    const moved = touch.clientX - drag.x
    if (!drag.swiping) {
      const aside = Math.abs(touch.clientY - drag.y)
      if (Math.max(moved, aside) < DECISION) return
      // A sheet lies on the page, or the drag goes up or down: not a swipe.
      if (aside > moved || navigator.top.overlays.some(overlay => overlay.visible)) {
        drag = undefined
        return
      }
      drag.swiping = true
      below()?.setAttribute('data-peeking', '')
    }
    event.preventDefault()
    page.style.transform = `translateX(${Math.max(0, moved)}px)`
  }

  function onEnd(event: TouchEvent): void {
    const ended = drag
    const touch = ended && touchOf(event.changedTouches, ended)
    if (!touch) return
    drag = undefined
    if (!ended.swiping) return
    const moved = touch.clientX - ended.x
    const speed = moved / Math.max(1, event.timeStamp - ended.time)
    const closing =
      event.type === 'touchend' && (moved > page.clientWidth * CLOSING_SHARE || speed > CLOSING_SPEED)
    void finish(closing)
  }

  async function finish(closing: boolean): Promise<void> {
    const under = below()
    if (closing) await navigator.back()
    // Still there: it was let go too early, or the page holds back.
    if (page.isConnected && !page.inert) {
      const from = page.style.transform
      page.style.transform = ''
      page.animate([{ transform: from }, { transform: 'none' }], {
        duration: motionTime(160),
        easing: 'ease-out',
      })
    }
    setTimeout(() => under?.removeAttribute('data-peeking'), 200)
  }

  page.addEventListener('touchstart', onStart, { passive: true })
  page.addEventListener('touchmove', onMove, { passive: false })
  page.addEventListener('touchend', onEnd)
  page.addEventListener('touchcancel', onEnd)
  return () => {
    page.removeEventListener('touchstart', onStart)
    page.removeEventListener('touchmove', onMove)
    page.removeEventListener('touchend', onEnd)
    page.removeEventListener('touchcancel', onEnd)
  }
}
