/*
 * Exercises the preferences against stores in memory, where a second `openPreferences` on the same
 * store plays the restart. Disk errors are staged by replacing `write` on the store object, while
 * its other methods keep working. Changes are written behind, so a test awaits `flush` before it
 * looks at what the file holds.
 */
import { expect, test } from 'vitest'
import { openPreferences } from './preferences'
import { MemoryFiles, MOVES, WebViewFiles } from './recording'

const PATH = '/support/preferences.json'

test('values come back after a restart, each under its own type', async () => {
  const files = new MemoryFiles()
  const before = await openPreferences(files, PATH)
  before.set('themeTypeId', 1)
  before.set('lastUpdateVersion', '1.4')
  before.set('isWanZiShiToday', false)
  before.set('notebookData', ['a', 'b'])
  before.set('gone', 'x')
  before.remove('gone')
  await before.flush()
  const after = await openPreferences(files, PATH)
  expect(after.getInt('themeTypeId')).toBe(1)
  expect(after.getString('themeTypeId')).toBeUndefined()
  expect(after.getString('lastUpdateVersion')).toBe('1.4')
  expect(after.getBool('isWanZiShiToday')).toBe(false)
  expect(after.getStringList('notebookData')).toEqual(['a', 'b'])
  expect(after.keys()).not.toContain('gone')
})

test.each(MOVES)('a writer killed at any point forgets no setting, where files move %s', async moves => {
  const files = new WebViewFiles(moves)
  const remains: { files: WebViewFiles; written: number }[] = []
  let written = 0
  const preferences = await openPreferences(await files.start(), PATH)
  // Hooked in only after opening, so that just the loop's writes are noted. Each entry keeps the
  // value `written` had then: the last count whose flush had completed.
  files.onChange = left => remains.push({ files: left, written })
  for (let count = 1; count <= 40; count++) {
    // Both settings change in one go and so land in the same file. The text has 7 characters for
    // count 1, 2 for count 2, 9 for count 3 and none for count 12.
    preferences.set('count', count)
    // Now longer than before, now shorter.
    preferences.set('text', '占'.repeat((count * 7) % 12))
    await preferences.flush()
    written = count
  }
  for (const { files: left, written } of remains) {
    const found = await openPreferences(await left.start(), PATH)
    // Without a file, or with the empty start state, there is no count, which stands for 0:
    // nothing had arrived yet.
    const count = found.getInt('count') ?? 0
    // The change that was under way may have arrived or not.
    expect([written, written + 1]).toContain(count)
    // The text must belong to the very count that was found, which rules out a mixture of two
    // states.
    if (count > 0) expect(found.getString('text')).toBe('占'.repeat((count * 7) % 12))
  }
})

test('a change made while another is being written is written too', async () => {
  const files = new MemoryFiles()
  // Bound, because the replacement calls it as a plain function and `write` needs its `this`.
  const write = files.write.bind(files)
  const preferences = await openPreferences(files, PATH)
  let changed = false
  files.write = async (path, bytes) => {
    await write(path, bytes)
    // By now the text of the first write is fixed, so this change needs a second round. Without
    // `changed`, each write would cause another and `flush` would never end.
    if (!changed) preferences.set('second', 2)
    changed = true
  }
  preferences.set('first', 1)
  await preferences.flush()
  expect(JSON.parse(new TextDecoder().decode(await files.read(PATH)))).toEqual({ first: 1, second: 2 })
})

test('a failed write is told by flush, and made up for by the next', async () => {
  const files = new MemoryFiles()
  const write = files.write
  files.write = () => Promise.reject(new Error('disk full'))
  const preferences = await openPreferences(files, PATH)
  preferences.set('first', 1)
  // There is no file yet, so the room in it counts as 0 and overwriting is no way out: the first
  // error comes through, and the change stays marked as unwritten.
  await expect(preferences.flush()).rejects.toThrow('disk full')
  files.write = write
  await preferences.flush()
  expect(await files.exists(PATH)).toBe(true)
})

test('a full disk lets what is removed go from the file', async () => {
  const files = new MemoryFiles()
  const preferences = await openPreferences(files, PATH)
  preferences.set('theme', 'dark')
  preferences.set('text', 'of a user')
  await preferences.flush()
  // Only `write` fails; `overwrite` still works. The file has 35 bytes and the new content 16, so
  // it fits into the old file.
  files.write = () => Promise.reject(new Error('disk full'))
  preferences.remove('text')
  await preferences.flush()
  expect(new TextDecoder().decode(await files.read(PATH))).toBe('{"theme":"dark"}')
})

test('a damaged file is put aside and does not stop the start', async () => {
  const files = new MemoryFiles()
  // JSON cut off after the colon, which the parser rejects with a SyntaxError.
  await files.write(PATH, new TextEncoder().encode('{"themeTypeId":'))
  expect((await openPreferences(files, PATH)).keys()).toEqual([])
  expect(await files.list('/support')).toEqual(['preferences.json.unreadable'])
})
