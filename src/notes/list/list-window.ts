/**
 * Which rows of a long list are drawn: those on the screen and some around it. Rows differ in height; one that has not
 * been drawn yet counts as high as the others were on average.
 */

/** Rows this many pixels above and below the screen are drawn, too, so that a quick finger finds them there. */
const AHEAD = 500
/** How far a row is looked for after the list has changed. */
const REACH = 1000

interface Anchor {
  readonly key: unknown
  readonly index: number
  /** How many pixels of the row are above the upper edge. */
  readonly hidden: number
}

export class ListWindow<T> {
  /** The rows to draw: from `first` to before `end`. */
  first = 0
  end = 0
  items: readonly T[] = []
  readonly #keyOf: (item: T) => unknown
  #top = 0
  #height: number
  #estimate: number
  #heights = new Float64Array(0)
  #measured: { sum: number; count: number } = { sum: 0, count: 0 }
  /** Where each row begins; up to date as far as `#sound`. */
  #offsets = new Float64Array(1)
  #sound = 0
  #anchor: Anchor | undefined
  #hasMoved = false

  constructor(keyOf: (item: T) => unknown, rowHeight: number, height: number) {
    this.#keyOf = keyOf
    this.#estimate = rowHeight
    this.#height = height
  }

  /** Takes a changed list. The row at the upper edge stays there; at the very top new rows come into sight. */
  setItems(items: readonly T[]): void {
    if (this.#measured.count > 0) this.#estimate = this.#measured.sum / this.#measured.count
    this.items = items
    this.#heights = new Float64Array(items.length).fill(this.#estimate)
    this.#offsets = new Float64Array(items.length + 1)
    this.#sound = 0
    this.#measured = { sum: 0, count: 0 }
    const anchor = this.#top > 0 ? this.#anchor : undefined
    const index = anchor && this.#find(anchor)
    if (anchor && index !== undefined) {
      this.#anchor = { ...anchor, index }
      this.#top = this.offsetOf(index) + anchor.hidden
      this.#hasMoved = true
    }
    // A list that has become shorter scrolls back to its end.
    this.#top = Math.max(0, Math.min(this.#top, this.height - this.#height))
    this.#choose()
  }

  /** The row that has to be brought back to the upper edge after the list has changed. */
  takeMoved(): Anchor | undefined {
    const moved = this.#hasMoved ? this.#anchor : undefined
    this.#hasMoved = false
    return moved
  }

  /** The list has been scrolled, or its frame has another height. Tells whether more rows are to be drawn. */
  show(top: number, height: number): boolean {
    this.#top = top
    this.#height = height
    const index = this.#indexAt(top)
    const item = this.items[index]
    this.#anchor = item && { key: this.#keyOf(item), index, hidden: top - this.offsetOf(index) }
    const { first, end } = this
    this.#choose()
    if (first > this.first || end < this.end) return true
    // All are there: those that have gone out of sight leave when others come.
    Object.assign(this, { first, end })
    return false
  }

  /** A row has been drawn with that height. */
  measured(index: number, height: number): void {
    if (!(index in this.#heights) || height === 0) return
    this.#measured.sum += height
    this.#measured.count++
    if (this.#heights[index] === height) return
    this.#heights[index] = height
    this.#sound = Math.min(this.#sound, index)
  }

  /** Where a row begins; the number of rows gives the height of the whole list. */
  offsetOf(index: number): number {
    for (; this.#sound < index; this.#sound++) {
      this.#offsets[this.#sound + 1] = this.#offsets[this.#sound] + this.#heights[this.#sound]
    }
    return this.#offsets[index]
  }

  get height(): number {
    return this.offsetOf(this.items.length)
  }

  #choose(): void {
    this.first = this.#indexAt(this.#top - AHEAD)
    this.end = Math.min(this.items.length, this.#indexAt(this.#top + this.#height + AHEAD) + 1)
  }

  #indexAt(top: number): number {
    let low = 0
    let high = Math.max(0, this.items.length - 1)
    if (this.height <= top) return high
    while (low < high) {
      const middle = (low + high + 1) >>> 1
      if (this.#offsets[middle] <= top) low = middle
      else high = middle - 1
    }
    return low
  }

  /** Searches from its old place outwards: reading all rows of a long list would take too long. */
  #find({ key, index }: Anchor): number | undefined {
    for (let distance = 0; distance < REACH; distance++) {
      for (const place of [index + distance, index - distance]) {
        const item = this.items[place]
        if (item && this.#keyOf(item) === key) return place
      }
    }
    return undefined
  }
}
