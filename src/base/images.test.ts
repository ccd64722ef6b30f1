import { expect, test } from 'vitest'
import { imageURL, stringToColor } from './images'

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
