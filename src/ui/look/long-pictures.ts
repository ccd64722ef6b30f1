/** Pictures of an area that is too long for one: all of one width, and each line of it in one of them. */
import { type CaptureOptions, captureArea, LONGEST_SIDE, screenSharpness } from './screenshots'

/**
 * Marks what a picture holds whole, such as a message. Marked elements within it count where it is itself too long for a
 * picture.
 */
export const WHOLE_IN_PICTURES = { 'data-whole-in-picture': '' }
const MARKED = '[data-whole-in-picture]'

/** What the area has around its marked elements. */
const EDGES = 40

/** Gives the pictures from the top down, one for a short area. `onPicture` is told before each of several. */
export async function capturePictures(
  area: HTMLElement,
  options: CaptureOptions,
  onPicture: (number: number, count: number) => void,
): Promise<Uint8Array[]> {
  const starts = startsOf(area, LONGEST_SIDE / (options.pixelRatio ?? screenSharpness()) - EDGES)
  if (starts.length === 0) return [await captureArea(area, options)]
  // Drawn where the area is, so that it looks the same, but unseen.
  const place = document.createElement('div')
  Object.assign(place.style, {
    position: 'absolute',
    width: `${area.offsetWidth}px`,
    height: '0',
    overflow: 'hidden',
  })
  area.before(place)
  try {
    const pictures: Uint8Array[] = []
    for (const [index, start] of [undefined, ...starts].entries()) {
      if (!area.isConnected) throw new Error('The page was closed before all its pictures were taken.')
      onPicture(index + 1, starts.length + 1)
      const part = copyOf(area, start, starts[index])
      place.replaceChildren(part)
      pictures.push(await captureArea(part, options))
    }
    return pictures
  } finally {
    place.remove()
  }
}

/** The elements with which another picture begins. */
function startsOf(area: HTMLElement, longest: number): Element[] {
  const isLong = (element: Element) => element.getBoundingClientRect().height > longest
  const wholes = [...area.querySelectorAll(MARKED)].filter(element => {
    const outer = element.parentElement!.closest(MARKED)
    return (!outer || isLong(outer)) && !(isLong(element) && element.querySelector(MARKED))
  })
  const starts: Element[] = []
  let top = area.getBoundingClientRect().top
  for (const [index, element] of wholes.entries()) {
    // What follows the last one stays with it.
    const { bottom } = (index === wholes.length - 1 ? area : element).getBoundingClientRect()
    if (index === 0 || bottom - top <= longest) continue
    starts.push(element)
    top = element.getBoundingClientRect().top
  }
  return starts
}

/** The area with what stands in it from one element up to another one. */
function copyOf(area: HTMLElement, start: Element | undefined, end: Element | undefined): HTMLElement {
  const range = document.createRange()
  range.selectNodeContents(area)
  if (start) range.setStartBefore(start)
  if (end) range.setEndBefore(end)
  let copy: Node = range.cloneContents()
  for (let around = range.commonAncestorContainer; ; around = around.parentNode!) {
    const frame = around.cloneNode()
    frame.appendChild(copy)
    if (around === area) return frame as HTMLElement
    copy = frame
  }
}
