/**
 * How a wheel turns: it follows the finger, runs on when flung and always comes to rest on a row. Positions count in
 * rows; 1.5 lies between the second and the third.
 */

interface Glide {
  readonly from: number
  readonly to: number
  readonly start: number
  readonly duration: number
}

/** In rows and milliseconds. */
const FRICTION = 0.00006
const FASTEST = 0.3
const LONGEST_GLIDE = 1400
const SNAP = 180

export class WheelMotion {
  position = 0
  rows = 1
  #glide: Glide | undefined
  #frame = 0
  #isHeld = false
  /** The speed at which a turning wheel was caught; a new fling in its direction adds to it. */
  #caughtSpeed = 0

  #isTurning = false

  constructor(private readonly view: { draw(position: number): void; landed(row: number): void }) {}

  /** Held by a finger or running on: not yet at rest on a row. */
  get isTurning(): boolean {
    return this.#isTurning
  }

  /** The row in the middle. */
  get row(): number {
    return Math.max(0, Math.min(this.rows - 1, Math.round(this.position)))
  }

  /** Shows a row at once. */
  place(row: number): void {
    this.position = row
    this.view.draw(row)
  }

  /** A finger lies on the wheel. */
  hold(): void {
    this.#caughtSpeed = this.#speed()
    this.#stop()
    this.#isHeld = true
    this.#isTurning = true
  }

  /** Beyond its ends the wheel gives way less and less. */
  drag(position: number): void {
    const last = this.rows - 1
    const beyond = position < 0 ? position : position > last ? position - last : 0
    this.position = position - beyond + Math.sign(beyond) * (1 - 1 / (Math.abs(beyond) * 0.4 + 1)) * 2
    this.view.draw(this.position)
  }

  /** The finger has left it, at that speed in rows per millisecond. */
  release(speed: number): void {
    this.#isHeld = false
    const added = speed * this.#caughtSpeed > 0 ? this.#caughtSpeed : 0
    const fling = Math.max(-FASTEST, Math.min(FASTEST, speed + added))
    // A third of its speed over the whole time is the way of a glide that slows down evenly to the end.
    const way =
      Math.sign(fling) * Math.min(fling ** 2 / (2 * FRICTION), (Math.abs(fling) * LONGEST_GLIDE) / 3)
    const goal = this.#bounded(Math.round(this.position + way))
    const duration = fling === 0 ? SNAP : (3 * (goal - this.position)) / fling
    this.#glideTo(goal, Math.max(SNAP, Math.min(LONGEST_GLIDE, duration)))
  }

  /** Turns on by some rows, from where it is going to. */
  step(rows: number): void {
    this.#glideTo(this.#bounded((this.#glide?.to ?? this.row) + rows), SNAP)
  }

  /** Comes to rest at once on the row that it shows. */
  land(): void {
    if (!this.#isTurning) return
    this.#stop()
    this.#isTurning = false
    const { row } = this
    this.place(row)
    this.view.landed(row)
  }

  /** Stops without telling anyone. */
  close(): void {
    this.#stop()
    this.#isTurning = false
  }

  #bounded(row: number): number {
    return Math.max(0, Math.min(this.rows - 1, row))
  }

  #glideTo(to: number, duration: number): void {
    this.#stop()
    this.#isTurning = true
    this.#glide = { from: this.position, to, start: performance.now(), duration }
    this.#frame = requestAnimationFrame(this.#turn)
  }

  readonly #turn = (): void => {
    const { from, to, start, duration } = this.#glide!
    const left = 1 - (performance.now() - start) / duration
    if (left <= 0) {
      this.position = to
      this.land()
      return
    }
    this.position = to - (to - from) * left ** 3
    this.view.draw(this.position)
    this.#frame = requestAnimationFrame(this.#turn)
  }

  #speed(): number {
    if (!this.#glide || this.#isHeld) return 0
    const { from, to, start, duration } = this.#glide
    const left = Math.max(0, 1 - (performance.now() - start) / duration)
    return (3 * (to - from) * left ** 2) / duration
  }

  #stop(): void {
    cancelAnimationFrame(this.#frame)
    this.#glide = undefined
  }
}

/**
 * Brings all wheels of a picker to rest, so that what they show is what is taken. The last comes first: its rows depend
 * on what the wheels before it show.
 */
export function landWheels(wheels: ReadonlySet<WheelMotion>): void {
  for (const wheel of [...wheels].reverse()) wheel.land()
}
