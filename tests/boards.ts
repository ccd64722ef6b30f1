/** Opens charts for the browser tests of the boards, and looks whether each character has its room. */
import type { Page } from 'playwright-core'
import { launch, type Phone } from './browser'

/** Starts the application with a chart that only its address knows. */
export const openChart = ({ page }: Phone, note: object): Promise<void> =>
  launch(page, `/paipanview?note_json=${encodeURIComponent(JSON.stringify(note))}`)

/** Makes all letters as large as the settings allow. */
export const enlargeLetters = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const { style } = document.documentElement
    for (const name of ['l3', 'l2', 'l1', 'normal', 's1', 's2', 's3', 's4', 's5']) {
      style.setProperty(
        `--font-${name}`,
        `${Number.parseFloat(style.getPropertyValue(`--font-${name}`)) + 2}px`,
      )
    }
  })

/** The texts under `area` that do not keep a `margin` of some pixels to the nearest of the `rooms` around them. */
export const crowdedTexts = (page: Page, area: string, rooms: string, margin = -0.5): Promise<string[]> =>
  page.evaluate(
    selectors => {
      const found: string[] = []
      const texts = document.createTreeWalker(document.querySelector(selectors.area)!, NodeFilter.SHOW_TEXT)
      while (texts.nextNode()) {
        const range = document.createRange()
        range.selectNodeContents(texts.currentNode)
        const text = range.getBoundingClientRect()
        const room = texts.currentNode.parentElement!.closest(`${selectors.rooms}, ${selectors.area}`)!
        const { left, right } = room.getBoundingClientRect()
        if (text.left < left + selectors.margin || text.right > right - selectors.margin)
          found.push(range.toString())
      }
      return found
    },
    { area, rooms, margin },
  )
