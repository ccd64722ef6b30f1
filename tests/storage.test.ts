/** Files, databases and preferences in the browser's private file system, through moves, restarts and kills. */
import { chromium } from 'playwright-core'
import { afterAll, afterEach, expect, onTestFinished, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { clearSiteData } from './clear-site-data'
import { serveTestPage } from './test-page'

/**
 * Serves one test page and drives the device that the page offers as `window.opened`, from inside
 * the browser. Functions given to `evaluate` run in the page: they see none of the variables here,
 * so values go in as arguments and plain data come back to be compared. The current phone is kept
 * in `phone`, where the clean-up after each test finds it, and a test that needs a second start
 * opens the page again with the same profile.
 */
const storagePage = await serveTestPage('storage')
let phone: Phone | undefined

// `phone` is not reset, so after a test that starts none, the one before is discarded once more;
// `discard` has to bear that.
afterEach(() => phone?.discard())

afterAll(() => storagePage.close())

async function openPage(profile?: string): Promise<Phone['page']> {
  phone = await startPhone({ profile, hasOwnBrowser: true })
  await phone.page.goto(storagePage.address)
  return phone.page
}

test('files are appended to, replaced in one step, listed and deleted', async () => {
  const page = await openPage()
  const seen = await page.evaluate(async () => {
    const { files } = await window.opened
    const write = (text: string) => new TextEncoder().encode(text)
    const content = async (path: string) => new TextDecoder().decode(await files.read(path))
    // Turns either outcome into text, so that an unexpected success shows up in the comparison
    // instead of ending the test early.
    const failure = (result: Promise<unknown>) =>
      result.then(String, error => `${error.name}: ${error.message}`)
    // The three appends start without waiting for one another, yet must land whole and in the
    // order of the calls.
    await Promise.all(['one ', 'two ', 'three'].map(text => files.append('/documents/notes.db', write(text))))
    const appended = await content('/documents/notes.db')
    await files.write('/documents/compacted', write('short'))
    await files.move('/documents/compacted', '/documents/notes.db')
    // Must go to the end of the new content: "short" and "er" make 7 bytes, though the replaced
    // file had 13.
    await files.append('/documents/notes.db', write('er'))
    const moved = [await content('/documents/notes.db'), await files.size('/documents/notes.db')]
    const listed = [await files.list('/documents'), await files.list('/nowhere')]
    await files.delete('/documents/notes.db')
    // Deleting what is no longer there must not fail; a rejection here would fail the whole
    // `evaluate`.
    await files.delete('/documents/notes.db')
    return { appended, moved, listed, missing: await failure(files.read('/documents/notes.db')) }
  })
  expect(seen).toEqual({
    appended: 'one two three',
    moved: ['shorter', 7],
    listed: [['notes.db'], []],
    missing: 'FileNotFoundError: No such file: /documents/notes.db',
  })
})

test('in a private window, too, a full disk fails a write and changes nothing', async () => {
  // A context made by `newContext` keeps nothing on disk, like a private window. This browser is
  // not a `phone`, so the test closes it itself.
  const browser = await chromium.launch({ executablePath: process.env.TAMSO_CHROMIUM })
  onTestFinished(() => browser.close())
  const page = await (await browser.newContext()).newPage()
  await page.goto(storagePage.address)
  const append = (length: number) =>
    page.evaluate(async size => {
      const { files } = await window.opened
      const result = files.append('/documents/notes.db', new Uint8Array(size).fill(65))
      // The size is read after a failure too, which shows whether a part of the failed write
      // stayed behind.
      return [
        await result.then(() => 'written').catch(() => 'failed'),
        await files.size('/documents/notes.db'),
      ]
    }, length)
  expect(await append(1000)).toEqual(['written', 1000])
  const session = await page.context().newCDPSession(page)
  const { origin } = new URL(storagePage.address)
  // Leaves room for the small appends but not for 5,000,000 bytes. The last append then shows that
  // the file still takes data after the failure: 1000 and 1000 make 2000.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 3_000_000 })
  expect(await append(5_000_000)).toEqual(['failed', 1000])
  expect(await append(1000)).toEqual(['written', 2000])
})

test('a database keeps 64-bit numbers whole, and a batch that fails leaves nothing behind', async () => {
  const page = await openPage()
  const seen = await page.evaluate(async () => {
    const device = await window.opened
    const database = await device.openDatabase('system.db')
    await database.run('CREATE TABLE chat (id INTEGER PRIMARY KEY, title TEXT)')
    // 2^60 + 1 is 1152921504606846977; as an ordinary number it would be rounded to ...976, and
    // the comparison below would notice.
    await database.run('INSERT INTO chat VALUES (?, ?)', [2n ** 60n + 1n, 'first'])
    // The second insert breaks the primary key, so the first one, valid by itself, has to be
    // undone with it.
    const half = database.batch([
      { sql: 'INSERT INTO chat VALUES (?, ?)', values: [1, 'second'] },
      { sql: 'INSERT INTO chat VALUES (?, ?)', values: [1, 'the same id'] },
    ])
    const failed = await half.then(
      () => false,
      () => true,
    )
    const rows = await database.all('SELECT * FROM chat')
    await database.close()
    await device.deleteDatabase('system.db')
    // An empty `sqlite_master` means that the name now opens a new database, without the table
    // `chat`.
    const afterwards = await (await device.openDatabase('system.db')).all('SELECT * FROM sqlite_master')
    return { failed, rows: rows.map(row => `${row.id} ${row.title}`), afterwards: afterwards.length }
  })
  expect(seen).toEqual({ failed: true, rows: [`${2n ** 60n + 1n} first`], afterwards: 0 })
})

test('a first start that was ended while it made its files keeps no later one from its databases', async () => {
  phone = await startPhone()
  const { page } = phone
  // Another address of the same origin shares its private file system, so the half-made folders
  // can be laid there before the test page is opened.
  await page.goto(new URL('/nothing-here', storagePage.address).href)
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory()
    const databases = await root.getDirectoryHandle('.databases', { create: true })
    const files = await databases.getDirectoryHandle('.opaque', { create: true })
    await files.getFileHandle('first', { create: true })
  })
  await page.goto(storagePage.address)
  const rows = await page.evaluate(async () => {
    const database = await (await window.opened).openDatabase('system.db')
    await database.run('CREATE TABLE chat (id INTEGER PRIMARY KEY)')
    await database.run('INSERT INTO chat VALUES (1)')
    return (await database.all('SELECT * FROM chat')).length
  })
  expect(rows).toBe(1)
})

test('databases and settings survive that the site data are cleared under them', async () => {
  const page = await openPage()
  // Gives how often the page has noticed a clearing. The text serves as row, key and value alike,
  // so that rows and keys can be compared with one list at the end.
  const write = (text: string) =>
    page.evaluate(async value => {
      const device = await window.opened
      const database = await device.openDatabase('system.db')
      await database.run('CREATE TABLE IF NOT EXISTS chat (title TEXT)')
      await database.run('INSERT INTO chat VALUES (?)', [value])
      device.preferences.set(value, value)
      await device.preferences.flush()
      return window.timesCleared
    }, text)
  expect(await write('first')).toBe(0)
  await clearSiteData(page)
  // The result is not checked, as the page may or may not have noticed the clearing by now.
  await write('second')
  await expect.poll(() => write('third')).toBe(1)
  // A fresh page has to read everything from storage, so what lived only in the memory of the old
  // one does not count.
  await page.reload()
  const found = await page.evaluate(async () => {
    const device = await window.opened
    const rows = await (await device.openDatabase('system.db')).all('SELECT title FROM chat')
    return [rows.map(({ title }) => title), device.preferences.keys()]
  })
  const all = ['first', 'second', 'third']
  expect(found).toEqual([all, all])
})

test('site data that are cleared in the midst of a write leave nobody waiting', async () => {
  const page = await openPage()
  await page.evaluate(async () => {
    const { preferences } = await window.opened
    const forever = async () => {
      for (let count = 1; ; count++) {
        preferences.set('count', count)
        // Some fail, and none may wait for good.
        await preferences.flush().catch(() => new Promise(resolve => setTimeout(resolve, 100)))
      }
    }
    // The loop has no end, so it is not awaited; otherwise `evaluate` would never return.
    void forever()
  })
  // The second round, without a reload between, shows that the page gets over a clearing more than
  // once.
  for (const times of [1, 2]) {
    await clearSiteData(page)
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await expect.poll(() => page.evaluate(() => window.timesCleared), { timeout: 25_000 }).toBe(times)
  }
})

test('a browser that is killed while it writes loses nothing that was answered', async () => {
  const page = await openPage()
  let answered = 0
  await page.exposeFunction('answer', (count: number) => {
    answered = count
  })
  await page.evaluate(async () => {
    const device = await window.opened
    const database = await device.openDatabase('system.db')
    await database.run('CREATE TABLE IF NOT EXISTS log (number INTEGER)')
    const { answer } = window as unknown as { answer(count: number): void }
    const forever = async () => {
      for (let count = 1; ; count++) {
        // Each record is 1000 bytes: the number padded to 999 characters and a line break.
        // `Number` ignores the padding when the lines are read back.
        const record = new TextEncoder().encode(`${String(count).padStart(999)}\n`)
        await device.files.append('/documents/notes.db', record)
        await database.run('INSERT INTO log VALUES (?)', [count])
        device.preferences.set('count', count)
        await device.preferences.flush()
        // Called only after file, database and preferences have all confirmed this count, so
        // whatever number the test has received must be found after the kill.
        answer(count)
      }
    }
    void forever()
  })
  await expect.poll(() => answered, { timeout: 20_000 }).toBeGreaterThan(40)
  await phone!.kill()

  // The profile is read from the killed phone before `openPage` puts the new one in its place.
  const after = await openPage(phone!.profile)
  const found = await after.evaluate(async () => {
    const device = await window.opened
    const database = await device.openDatabase('system.db')
    const [rows] = await database.all('SELECT count(*) AS rows, max(number) AS last FROM log')
    const lines = new TextDecoder().decode(await device.files.read('/documents/notes.db')).split('\n')
    // The last element is what follows the final line break: empty, or a record that was cut off.
    // It is neither checked nor counted.
    const inOrder = lines.slice(0, -1).every((line, index) => Number(line) === index + 1)
    return {
      lines: lines.length - 1,
      inOrder,
      rows: Number(rows!.rows),
      last: Number(rows!.last),
      count: device.preferences.getInt('count')!,
    }
  })
  expect(found.inOrder).toBe(true)
  // Numbers start at 1 and rise by one, so a row lost in the middle would make the count smaller
  // than the maximum.
  expect(found.rows).toBe(found.last)
  for (const kept of [found.lines, found.rows, found.count]) {
    expect(kept).toBeGreaterThanOrEqual(answered)
    // One more may have been completed with its answer still on the way, and another may have been
    // partly stored: with 41 received, 42 and 43 can be there.
    expect(kept).toBeLessThanOrEqual(answered + 2)
  }
})
