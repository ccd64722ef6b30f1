import { beforeAll, expect, test } from 'vitest'
import { useDevice } from '../platform'
import { RecordingDevice } from '../platform/recording'
import { GlobalEvent } from './global-event'
import { humanTime } from './human-time'
import { imageURL, stringToColor } from './images'
import { PathHelper } from './paths'
import { copyExternalFileToAppDocs, filenameWithoutExt, writeImageFromBase64 } from './stored-files'

const phone = new RecordingDevice()
beforeAll(async () => {
  useDevice(phone)
  await PathHelper.init()
})

test('a copied file keeps the extension of its own name, and nothing else of its path', async () => {
  const cases = [
    ['/picked/photo.JPG', /^\/documents\/[0-9a-f-]{36}\.JPG$/],
    ['/picked.d/photo', /^\/documents\/[0-9a-f-]{36}$/],
    ['/picked/a.b?c', /^\/documents\/[0-9a-f-]{36}$/],
  ] as const
  for (const [path, expected] of cases) {
    await phone.files.write(path, new Uint8Array([1]))
    const copy = await copyExternalFileToAppDocs(path)
    expect(copy).toMatch(expected)
    expect(await phone.files.read(copy)).toEqual(new Uint8Array([1]))
  }
  await expect(copyExternalFileToAppDocs('/gone')).rejects.toThrow('External file not found at: /gone')
})

test('a picture that came as text is written under the documents', async () => {
  const path = await writeImageFromBase64(btoa('\u00ffPNG'))
  expect(path).toMatch(/^cache\/temp_.+\.png$/)
  expect(await phone.files.read(`/documents/${path}`)).toEqual(new Uint8Array([255, 80, 78, 71]))
})

test.each([
  ['/a.b/name', 'name'],
  ['/a/x.tar.gz', 'x.tar'],
  ['x.png', 'x'],
])('the name of %s without its extension', (path, expected) => {
  expect(filenameWithoutExt(path)).toBe(expected)
})

test('only pictures of the image host are asked for in another size', () => {
  const host = 'https://images.tamso.example/'
  expect(imageURL(`${host}a.PNG`, 'thumb')).toBe(`${host}a.PNG-thumb`)
  expect(imageURL(`${host}a.png?x=1`, 'thumb')).toBe(`${host}a.png?x=1`)
  expect(imageURL('https://elsewhere.example/a.png', 'thumb')).toBe('https://elsewhere.example/a.png')
})

test.each([
  ['12AB34', '#12ab34ff'],
  ['8012AB34', '#12ab3480'],
  ['red', '#000000ff'],
])('the colour text %s', (text, expected) => expect(stringToColor(text)).toBe(expected))

test('times near now are told in words, older ones as a date', () => {
  const now = phone.clock.now()
  const ago = (seconds: number) => humanTime(now - seconds * 1000)
  expect([ago(-100), ago(59), ago(60), ago(61 * 60)]).toEqual(['刚刚', '刚刚', '1 分钟前', '1 小时前'])
  expect(ago(25 * 3600)).toMatch(/^\d{4}\/\d\d\/\d\d$/)
  expect(humanTime(0)).toBe('')
})

test('an event reaches those who had subscribed when it was sent, whatever fails among them', () => {
  const heard: string[] = []
  GlobalEvent.on('news', () => {
    throw new Error('not heard')
  })
  const stop = GlobalEvent.on('news', () => {
    heard.push('first')
    stop()
    GlobalEvent.on('news', () => heard.push('late'))
  })
  GlobalEvent.on('news', data => heard.push(`second ${data}`))
  GlobalEvent.emit('news', 1)
  expect(heard).toEqual(['first', 'second 1'])
  GlobalEvent.emit('news', 2)
  expect(heard).toEqual(['first', 'second 1', 'second 2', 'late'])
})
