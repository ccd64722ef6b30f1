/** Signs a phone in and out: as a user does it, or at once, by a token where the application keeps its settings. */
import type { Page } from 'playwright-core'

declare global {
  interface Window {
    /** The worker that owns the application's files. */
    storageWorker: Worker
  }
}

/** Lets `write` reach the storage of every application that the page opens from now on. */
export function exposeStorage(page: Page): Promise<unknown> {
  return page.addInitScript(() => {
    window.Worker = class extends Worker {
      constructor(...options: ConstructorParameters<typeof Worker>) {
        super(...options)
        window.storageWorker = this
      }
    }
  })
}

/** `token` comes from a stand-in server's `signIn`; an empty one signs out. The application starts anew. */
export async function signIn(page: Page, token: string): Promise<void> {
  await write(page, "INSERT OR REPLACE INTO settings (key, value) VALUES ('api-token', ?)", [token])
  await page.reload()
  await page.getByRole('tab').first().waitFor()
}

/** As a user does it, on the sign-in page. */
export async function signInByHand(page: Page, name: string): Promise<void> {
  const submit = page.getByRole('button', { name: '登录', exact: true })
  await page.getByLabel('账号').last().fill(name)
  await page.getByPlaceholder('输入您的密码').last().fill('secret1')
  await page.getByLabel('已阅读并同意').last().tap()
  await submit.tap()
  await submit.waitFor({ state: 'detached' })
}

/** As a user does it, from a page with tabs. */
export async function signOut(page: Page): Promise<void> {
  await page.getByRole('tab', { name: '我的' }).tap()
  await page.getByText('瓴枢号：').last().tap()
  await page.getByText('退出登录').last().tap()
  await page.getByText('确定要退出登录吗？').waitFor()
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  await page.getByRole('button', { name: '登录 / 注册' }).waitFor()
}

/** Changes the phone's "system.db". */
export function write(
  page: Page,
  statement: string,
  values: readonly (string | number)[] = [],
): Promise<void> {
  return page.evaluate(
    async ([sql, parameters]) => {
      const argumentList = ['system.db', sql, parameters].map(argument => ({ type: 'RAW', value: argument }))
      const order = (id: string) =>
        new Promise<boolean>(resolve => {
          window.storageWorker.addEventListener(
            'message',
            ({ data }) => data.id === id && resolve(data.name !== 'throw'),
          )
          window.storageWorker.postMessage({ id, type: 'APPLY', path: ['run'], argumentList })
        })
      // The first screen waits neither for the worker nor for its tables.
      for (let attempt = 0; !window.storageWorker || !(await order(`${sql} ${attempt}`)); attempt++) {
        await new Promise(resolve => setTimeout(resolve, 50))
      }
    },
    [statement, values] as const,
  )
}
