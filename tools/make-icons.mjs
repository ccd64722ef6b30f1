/**
 * Draws the icons that phones put on their home screens from public/icon.svg, with the browser of the tests:
 * `node tools/make-icons.mjs`.
 */
import { readFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findBrowser } from './setup.mjs'

const SIZE = 512
const icon = readFileSync('public/icon.svg', 'utf8')
/** Phones cut their own shape out of it: its ground reaches into the corners. */
const square = icon.replace(/ rx="\d+"/, '')

const browser = await chromium.launch({ executablePath: await findBrowser() })
const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } })
for (const [name, svg] of Object.entries({ 'icon-512': icon, 'icon-square-512': square })) {
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${svg}`)
  await page.screenshot({ path: `public/${name}.png`, omitBackground: true })
}
await browser.close()
