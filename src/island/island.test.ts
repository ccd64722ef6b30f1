/** The island's rules: what is sent, what is taken over, where things stand and what they are called. */
import { expect, test } from 'vitest'
import { CreativeGallery, CreativeIslandCapacity, CreativeItemInServer, coverOf } from '../servers'
import { addressOf } from './draw-list-screen'
import { stateOf } from './galleries/creation-state'
import { placeInColumns } from './galleries/wall-columns'
import { copyOf } from './order/gallery-copy'
import { readSeed } from './order/seed'
import { sizeOf } from './pickers/image-size'
import { pictureFromLink } from './pickers/reference-picture'
import { outcomeOf } from './result/draw-result-page'
import { cycleAt } from './result/waiting'

test.each([
  ['', null],
  ['0', 0],
  ['2147483647', 2147483647],
  ['2147483648', 'outOfRange'],
  ['9'.repeat(400), 'outOfRange'],
])('the seed "%s" is read as %s', (digits, seed) => expect(readSeed(digits)).toBe(seed))

test.each([
  ['16:9', 40, 22.5],
  ['9:16', 22.5, 40],
  ['1:1', 40, 40],
  ['wide', 40, 40],
  ['0:9', 40, 40],
])('the ratio %s is drawn %s by %s', (ratio, width, height) =>
  expect(sizeOf(ratio)).toEqual({ width, height }),
)

test.each([undefined, '', '/support/system.db', 'file:///a.png', 'blob:https://a/1'])(
  'a link cannot have %s uploaded',
  address => expect(pictureFromLink(address)).toBeUndefined(),
)

const capacity = CreativeIslandCapacity.fromJson({
  allow_ratios: [],
  allow_upscale_by: [],
  vendor_models: [
    { id: 'model-12', name: 'long' },
    { id: '12', name: 'short' },
    { id: '7', name: 'other' },
  ],
  filters: [{ id: 3, name: '水墨', preview_image: '' }],
})

test.each([
  {
    name: 'its own words',
    entry: { prompt: 'a', negative_prompt: 'b' },
    meta: {},
    gives: { prompt: 'a', negativePrompt: 'b' },
  },
  {
    name: 'the words that the model was given, and then no rewriting',
    entry: { prompt: 'a', negative_prompt: 'b' },
    meta: { real_prompt: 'c', negative_prompt: 'd', real_negative_prompt: 'e', ai_rewrite: true },
    gives: { prompt: 'c', negativePrompt: 'e' },
  },
  {
    name: 'the rewriting',
    entry: {},
    meta: { real_prompt: '', ai_rewrite: true },
    gives: { aiRewrite: true },
  },
  {
    name: 'ratio and style',
    entry: {},
    meta: { image_ratio: '16:9', filter_id: 3 },
    gives: { ratio: '16:9', filter: expect.objectContaining({ name: '水墨' }) },
  },
  { name: 'no style that is not offered', entry: {}, meta: { filter_id: 4 }, gives: {} },
  { name: 'a model by its number', entry: {}, meta: { model_id: 7 }, gives: {} },
  {
    name: 'a model by its text',
    entry: {},
    meta: { model_id: '7' },
    gives: { model: expect.objectContaining({ name: 'other' }) },
  },
  {
    name: 'the first model that fits',
    entry: {},
    meta: { model_id: '12' },
    gives: { model: expect.objectContaining({ name: 'long' }) },
  },
])('a copy takes over $name', ({ entry, meta, gives }) => {
  const gallery = CreativeGallery.fromJson({ id: 1, creative_type: 2, ...entry, meta: JSON.stringify(meta) })
  expect(copyOf(gallery, capacity)).toEqual({ aiRewrite: false, ...gives })
})

test.each([
  [{ routeUri: '/a?b=1&c=2', note: 'x y' }, '/a?note=x+y&b=1&c=2'],
  [{ routeUri: '/a', note: 'x' }, '/a?note=x'],
  [{ routeUri: '/a?note=own', note: 'x' }, '/a?note=own'],
  [{ routeUri: '/a?b=1', note: null }, '/a?b=1'],
])('the tile %o opens %s', (item, address) => expect(addressOf(item)).toBe(address))

test.each([
  [0, { index: 0, length: 60, left: 60 }],
  [59.5, { index: 0, length: 60, left: 1 }],
  [60, { index: 1, length: 15, left: 15 }],
  [75, { index: 2, length: 16, left: 16 }],
  [100, { index: 3, length: 17, left: 8 }],
])('after %s seconds the ring shows %o', (elapsed, cycle) => expect(cycleAt(elapsed, 60)).toEqual(cycle))

test.each([
  [{ status: 3, answer: '[]' }, 'done'],
  [{ status: 4, answer: null }, 'failed'],
  [{ status: 1, answer: 'error' }, 'failed'],
  [{ status: 1, answer: null }, 'running'],
  [{ status: null, answer: 'error' }, 'running'],
  [{ status: 5, answer: 'x' }, 'running'],
] as const)('a creation with %o is %s', (item, state) => expect(stateOf(item)).toBe(state))

test.each([
  {
    name: 'a drawing',
    island_type: 2,
    answer: '["a.png","b.png"]',
    gives: { address: 'a.png', isFilm: false },
  },
  { name: 'a film', island_type: 3, answer: '["a.mp4"]', gives: { address: 'source.png', isFilm: true } },
  { name: 'a film of another kind', island_type: 6, answer: '["a.mp4?sign=1"]', gives: { isFilm: true } },
  { name: 'a film without a source', island_type: 3, arguments: '{}', gives: { address: '', isFilm: true } },
  { name: 'an order that is not done', island_type: 2, status: 1, gives: undefined },
])('$name has its cover', ({ gives, ...creation }) => {
  const moment = '2024-05-01T08:00:00Z'
  const item = CreativeItemInServer.fromJson({
    id: 1,
    island_id: 'x',
    status: 3,
    answer: '["a.mp4"]',
    arguments: '{"image":"source.png"}',
    created_at: moment,
    updated_at: moment,
    ...creation,
  })
  const cover = coverOf(item)
  if (gives) expect(cover).toMatchObject(gives)
  else expect(cover).toBeUndefined()
})

const task = { errors: null, resources: null, originImage: null, width: null, height: null }
test.each([
  {
    name: 'without an end is not called failed',
    task: undefined,
    gives: { kind: 'unknown', reason: '创作超时，请稍后再试' },
  },
  {
    name: 'that failed says why',
    task: { ...task, status: 'failed', errors: ['a', 'b'] },
    gives: { kind: 'failed', reason: 'a;b' },
  },
  {
    name: 'that is done knows its picture and its size',
    task: { ...task, status: 'success', resources: ['r'], originImage: 'new', width: 1024, height: 576 },
    gives: {
      kind: 'done',
      result: { resources: ['r'], arguments: { image: 'new', seed: 1, width: 1024, height: 576 } },
    },
  },
])('a task $name', ({ task, gives }) => {
  expect(outcomeOf(task, { image: 'old', seed: 1 })).toEqual(gives)
})

test('cards keep their columns when a wall grows or loses one, and new ones come under the shortest', () => {
  const heights = new Map([
    [1, 300],
    [2, 100],
    [3, 100],
  ])
  const heightOf = (id: number) => heights.get(id)
  const first = placeInColumns([1, 2, 3], 2, new Map(), heightOf)
  expect([...first]).toEqual([
    [1, 0],
    [2, 1],
    [3, 1],
  ])
  expect([...placeInColumns([9, 1, 3, 4], 2, first, heightOf)]).toEqual([
    [1, 0],
    [3, 1],
    [9, 1],
    [4, 0],
  ])
})
