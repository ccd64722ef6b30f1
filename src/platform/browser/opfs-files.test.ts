import { expect, test } from 'vitest'
import { WebViewFiles } from '../recording'

const OLD = new Uint8Array(50).fill(1)
const NEW = new Uint8Array(100).fill(2)

test('where no file moves, the old content stays until there is room for the new one', async () => {
  const disk = new WebViewFiles('nowhere')
  const files = await disk.start()
  await files.append('/documents/notes', OLD)
  await files.append('/documents/new', NEW)
  // Enough to begin, and too little for a copy.
  disk.room = 150 + 100
  await expect(files.move('/documents/new', '/documents/notes')).rejects.toThrow('full')
  expect(await files.read('/documents/notes')).toEqual(OLD)
  await expect(files.move('/documents/new', '/documents/other')).rejects.toThrow('full')
  expect(await files.list('/documents')).toEqual(['notes', 'new'])
  disk.room = 150 + 180
  await files.move('/documents/new', '/documents/notes')
  expect(await files.read('/documents/notes')).toEqual(NEW)
  expect(await files.list('/documents')).toEqual(['notes'])
})

test('a file whose stored name begins with a tilde is still found', async () => {
  const disk = new WebViewFiles('anywhere', new Map([['documents/~notes.db', OLD]]))
  const files = await disk.start()
  expect(await files.read('/documents/~notes.db')).toEqual(OLD)
  await files.append('/documents/~notes.db', NEW)
  expect(await files.list('/documents')).toEqual(['~notes.db'])
  await files.move('/documents/~notes.db', '/documents/notes.db')
  expect(await files.list('/documents')).toEqual(['notes.db'])
})
