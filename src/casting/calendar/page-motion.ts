/**
 * How pages that lie side by side are turned: the strip that holds them follows the finger and then glides to the next
 * page, or back. Only its transform changes, and the glide runs beside the application's own work. Positions count in
 * pages; 1.5 lies between the second and the third.
 */
import { motionTime } from '../../ui'

/** A finger that leaves faster than this, in pixels per millisecond, turns the page. */
const FLING = 0.25
/** The speed of a fling is that of the last milliseconds. */
const SPEED_SPAN = 80
const LONGEST = 300
const SHORTEST = 170
const EASING = 'cubic-bezier(0.22, 0.68, 0.36, 1)'

interface Point {
  readonly time: number
  readonly x: number
}

export class PageMotion {
  /** The page that is shown, or that the strip glides to. */
  page: number
  first = Number.NEGATIVE_INFINITY
  last = Number.POSITIVE_INFINITY
  strip: HTMLElement | null = null
  readonly #origin: number
  /** Measured when a finger takes the strip: to ask while it moves would cost a layout each time. */
  #width = 1
  #glide: Animation | undefined
  #drag: { readonly from: number; readonly startX: number; trace: Point[] } | undefined

  constructor(
    page: number,
    private readonly landed: () => void,
  ) {
    this.page = page
    this.#origin = page
  }

  /** Where a page lies on the strip. */
  offset(page: number): string {
    return `${(page - this.#origin) * 100}%`
  }

  /** Shows a page at once. */
  place(page: number): void {
    this.#glide?.cancel()
    this.#glide = undefined
    this.#drag = undefined
    this.page = page
    this.#draw(page)
  }

  /** A finger that has come down somewhat before takes the strip, which may be gliding. */
  hold(x: number, time: number, down: Point): void {
    this.#width = this.strip!.clientWidth || 1
    const from = this.#position()
    this.#glide?.cancel()
    this.#glide = undefined
    this.#drag = { from, startX: x, trace: [down, { time, x }] }
    this.#draw(from)
  }

  drag(x: number, time: number): void {
    const drag = this.#drag
    if (!drag) return
    drag.trace.push({ time, x })
    forget(drag.trace, time)
    this.#draw(this.#dragged(x))
  }

  /** The finger has left. Gives the page that the strip glides to. */
  release(x: number, time: number, isCancelled: boolean): number {
    const drag = this.#drag
    if (!drag) return this.page
    const position = this.#dragged(x)
    this.#drag = undefined
    forget(drag.trace, time)
    const [start] = drag.trace as [Point]
    const speed = time > start.time ? (start.x - x) / (time - start.time) : 0
    const way = drag.startX - x
    // A slow finger has to draw the page half across; where it caught the strip doesn't count.
    const isEnough = Math.abs(speed) > FLING ? speed * way >= 0 : Math.abs(way) > this.#width / 2
    const turn = isEnough && !isCancelled ? Math.sign(way || speed) : 0
    this.page = Math.max(this.first, Math.min(this.last, this.page + turn))
    const left = Math.abs(this.page - position) * this.#width
    // The easing starts about three times as fast as it goes on the whole.
    const duration = Math.abs(speed) > FLING ? (3 * left) / Math.abs(speed) : LONGEST
    this.#glideFrom(position, Math.max(SHORTEST, Math.min(LONGEST, duration)))
    return this.page
  }

  close(): void {
    this.#glide?.cancel()
  }

  /** One page to each side, and hardly anything beyond the ends. */
  #dragged(x: number): number {
    const { from, startX } = this.#drag!
    const position = from + (startX - x) / this.#width
    const bounded = Math.max(this.first, Math.min(this.last, position))
    const drawn = bounded + (position - bounded) * 0.25
    return Math.max(this.page - 1, Math.min(this.page + 1, drawn))
  }

  #glideFrom(position: number, duration: number): void {
    this.#draw(this.page)
    const glide = this.strip!.animate(
      [{ transform: this.#transform(position) }, { transform: this.#transform(this.page) }],
      { duration: motionTime(duration), easing: EASING },
    )
    this.#glide = glide
    glide.onfinish = () => {
      this.#glide = undefined
      this.landed()
    }
  }

  #position(): number {
    if (!this.#glide) return this.page
    const { m41 } = new DOMMatrixReadOnly(getComputedStyle(this.strip!).transform)
    return this.#origin - m41 / this.#width
  }

  #draw(position: number): void {
    if (this.strip) this.strip.style.transform = this.#transform(position)
  }

  #transform(position: number): string {
    return `translate3d(${(this.#origin - position) * 100}%, 0, 0)`
  }
}

/** Keeps what tells the speed: a busy phone may report a quick finger only once or twice, and late. */
function forget(trace: Point[], time: number): void {
  while (trace.length > 1 && time - trace[1]!.time >= SPEED_SPAN) trace.shift()
}
