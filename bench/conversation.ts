/** A long answer that arrives in small pieces, and a conversation of many messages. */
import { chromium, type Page } from 'playwright-core'
import { serveTestPage } from '../tests/test-page'

const LENGTH = 100_000
/** About a word with each frame, as quick models write. */
const PIECE = 60

const PARAGRAPHS = `## 起课

先定**月将**与*占时*，再布天地盘。详见[说明](https://book.example)，并参看 \`Solar.from\`。

1. 定四柱，看日干与月令的旺衰
2. 起三传，先看贼克，再看比用
3. 断吉凶，合看类神与神煞

| 课体 | 取法 | 吉凶 |
| --- | --- | --- |
| 元首 | 上克下 | 吉 |
| 重审 | 下贼上 | 慎 |

\`\`\`ts
export function hourStem(day: number, hour: number): number {
  return ((day % 5) * 2 + hour) % 10
}
\`\`\`

> 用九，见群龙无首，吉。天行健，君子以自强不息；地势坤，君子以厚德载物。

`
const CODE = 'const 支 = hourBranch(day, hour) // 五鼠遁\n'

export async function run(report: (name: string, value: string) => void): Promise<void> {
  const gallery = await serveTestPage('gallery')
  const browser = await chromium.launch({ executablePath: process.env.TAMSO_CHROMIUM })
  const open = async (name: string) => {
    const page = await browser.newPage({
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2,
      isMobile: true,
    })
    await page.goto(gallery.address)
    await page.evaluate(() => document.fonts.ready)
    await page.goto(`${gallery.address}?open=${name}`)
    return page
  }
  try {
    for (const [name, text] of [
      ['text, lists, tables and code', PARAGRAPHS.repeat(Math.ceil(LENGTH / PARAGRAPHS.length))],
      ['one single block of code', `\`\`\`ts\n${CODE.repeat(Math.ceil(LENGTH / CODE.length))}`],
    ] as const) {
      const page = await open('conversation')
      await page.waitForTimeout(1000)
      const frames = await grow(page, text.slice(0, LENGTH))
      report(`longest frame while an answer of 100 KB arrives: ${name}`, `${frames.at(-1)!.toFixed(1)} ms`)
      report(
        '  of a hundred frames, the longest but one',
        `${frames[Math.floor(frames.length * 0.98)]!.toFixed(1)} ms`,
      )
      await page.close()
    }
    const page = await open('empty')
    await page.waitForTimeout(1000)
    const newest = await page.evaluate(async () => {
      performance.clearMarks()
      window.openConversation('long')
      while (!document.body.textContent.includes('第 2500 答')) await new Promise(requestAnimationFrame)
      await new Promise(requestAnimationFrame)
      return performance.now() - performance.getEntriesByName('messages')[0]!.startTime
    })
    report('5,000 messages: until the newest stand there', `${Math.round(newest)} ms`)
    await page.waitForTimeout(1000)
    const frames = await scroll(page)
    report(
      'longest frame of a quick scroll through them (12,000 pixels a second)',
      `${frames.at(-1)!.toFixed(1)} ms`,
    )
    report(
      '  of a hundred frames, the longest but one',
      `${frames[Math.floor(frames.length * 0.98)]!.toFixed(1)} ms`,
    )
  } finally {
    await browser.close()
    await gallery.close()
  }
}

/** Writes the answer piece by piece, and gives the lengths of all frames, the shortest first. */
function grow(page: Page, text: string): Promise<number[]> {
  return page.evaluate(
    async ([text, piece]) => {
      const frames: number[] = []
      let last = performance.now()
      for (let end = piece; end < text.length + piece; end += piece) {
        window.conversation.write(text.slice(0, end), end >= text.length)
        const now = await new Promise<number>(requestAnimationFrame)
        frames.push(now - last)
        last = now
      }
      return frames.sort((a, b) => a - b)
    },
    [text, PIECE] as const,
  )
}

async function scroll(page: Page): Promise<number[]> {
  const measured = page.evaluate(async () => {
    const frames: number[] = []
    let last = await new Promise<number>(requestAnimationFrame)
    for (const end = last + 2500; last < end; ) {
      const now = await new Promise<number>(requestAnimationFrame)
      frames.push(now - last)
      last = now
    }
    return frames.sort((a, b) => a - b)
  })
  const session = await page.context().newCDPSession(page)
  await session.send('Input.synthesizeScrollGesture', {
    x: 195,
    y: 400,
    yDistance: 24_000,
    speed: 12_000,
    gestureSourceType: 'mouse',
  })
  return measured
}
