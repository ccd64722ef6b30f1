import { describe, expect, it } from 'vitest'
import { LanguageText } from '../../servers'
import { concernsPage } from '../overlays/global-alert'
import { placePopup } from '../overlays/popup-placement'
import { externalAddress } from '../pages/open-link'
import { serverText } from '../texts'
import { groupItems } from './group-list'
import { toggleNotebook, toggleNoteType } from './note-search'
import { filterItems } from './selectors'
import { secondsLeft } from './verify-code-input'

describe('links', () => {
  it.each([
    ['https://a.example/x?y=1', true],
    [' mailto:a@b.example ', true],
    ['tel:10086', true],
    ['javascript:alert(1)', false],
    ['file:///etc/passwd', false],
    ['intent://scan/#Intent;end', false],
    ['www.a.example', false],
  ])('%s may be opened outside: %s', (address, allowed) =>
    expect(externalAddress(address) !== undefined).toBe(allowed),
  )
})

describe('popup', () => {
  const around = { height: 800, insetTop: 24, insetBottom: 0 }
  it.each([
    ['under its anchor', 100, 0, { edge: 140, upwards: false, maxHeight: 660 }],
    ['over its anchor', 100, -40, { edge: 100, upwards: false, maxHeight: 700 }],
    ['above an anchor at the bottom', 700, 0, { edge: 700, upwards: true, maxHeight: 620 }],
  ])('opens %s', (_, top, shift, placement) =>
    expect(placePopup({ left: 0, top, width: 300, height: 40 }, shift, around)).toEqual(placement),
  )
})

describe('lists', () => {
  it('groups items in the order of their first ones', () =>
    expect([...groupItems(['a1', 'b1', 'a2'], item => item[0]!)]).toEqual([
      ['a', ['a1', 'a2']],
      ['b', ['b1']],
    ]))

  it('drops items that cannot be searched as soon as something is typed', () => {
    const items = [
      { title: '甲', value: 1, search: (word: string) => '甲'.includes(word) },
      { title: '乙', value: 2 },
    ]
    const found = (typed: string) => filterItems(items, typed).map(item => item.value)
    expect([found(''), found(' '), found(' 甲 '), found('乙')]).toEqual([[1, 2], [1], [1], []])
  })

  it('takes a search filter away when it is chosen again', () => {
    const all = { searchText: '财', noteType: -1 }
    const bazi = toggleNoteType(all, 2)
    expect([bazi.noteType, toggleNoteType(bazi, 2).noteType]).toEqual([2, -1])
    expect(toggleNotebook(toggleNotebook(bazi, 'n1'), 'n1')).toEqual({ ...bazi, notebookId: undefined })
  })
})

it('counts down by the clock, whatever the ticks do', () =>
  expect([0, 999, 6_500, 60_000, 90_000, -5_000].map(ms => secondsLeft(0, ms))).toEqual([
    60, 60, 54, 0, 0, 60,
  ]))

it('shows a word of the server as it is when no table has it', () => {
  expect(['ok', 'of-a-newer-server', 'constructor'].map(serverText)).toEqual([
    '确定',
    'of-a-newer-server',
    'constructor',
  ])
  // @ts-expect-error The program's own keys are all in the tables.
  expect(new LanguageText('of-a-newer-server').key).toBeDefined()
})

it('shows an announcement on the pages that it names', () => {
  const alert = { id: '7', message: '停机', type: 'info', pages: ['home', 'rooms'] }
  expect(concernsPage(alert, 'home')).toBe(true)
  expect(concernsPage(alert, 'chat')).toBe(false)
  expect(concernsPage({ ...alert, pages: [] }, 'chat')).toBe(true)
})
