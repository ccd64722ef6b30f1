/** How a user writes, reads and finds conversations; for the tests of the chat's pages. */
import type { Page } from 'playwright-core'
import { launch } from './browser'
import { standStill } from './touch'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

export async function ask(page: Page, question: string): Promise<void> {
  // A page that the user has just left still moves out, with fields of its own.
  const inReach = page.locator(':not([inert] *)')
  await page.getByRole('textbox').and(inReach).fill(question)
  await button(page, '发送').tap()
}

/** What stands in the bubbles, the oldest first; without the mark behind a growing answer. */
export const texts = (page: Page): Promise<string[]> =>
  page
    .locator('[class*="_bubble_"]')
    .evaluateAll(bubbles => bubbles.map(bubble => bubble.textContent.replace('▌', '').trim()))

/** Waits until no answer is on its way. */
export const idle = (page: Page) => button(page, '停止输出').first().waitFor({ state: 'detached' })

/** Opens a conversation of the history by a word in it. */
export async function reopen(page: Page, word: string): Promise<void> {
  await launch(page, '/chat-chat/history')
  await page.getByRole('searchbox').fill(word)
  await page.getByRole('button', { name: word }).first().tap()
  await page.getByRole('textbox').waitFor()
}

/** Sends the last question that has failed once more. */
export async function sendAgain(page: Page): Promise<void> {
  await button(page, '重新发送').last().tap()
  await page.getByText('发送失败，重发该消息？').waitFor()
  await standStill(page)
  await button(page, '重新发送').last().tap()
}
