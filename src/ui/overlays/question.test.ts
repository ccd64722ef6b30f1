import type { ReactElement } from 'react'
import { afterEach, expect, test } from 'vitest'
import { aiServer } from '../../servers'
import { navigator, type OverlayHandle } from '../pages/navigator'
import { askInSheet } from './question'

const answer = (isConfirmed: boolean) => {
  const sheet = navigator.top.overlays.at(-1)!.render() as ReactElement<{ overlay: OverlayHandle<boolean> }>
  sheet.props.overlay.close(isConfirmed)
}
const leavePage = () => navigator.pop()
const changeUser = () => {
  aiServer.apiToken = 'another'
}

afterEach(() => {
  aiServer.apiToken = ''
})

test.each([
  { name: 'yes', happens: [() => answer(true)], given: [true, true] },
  { name: 'no', happens: [() => answer(false)], given: [false, false] },
  { name: 'yes and no', happens: [() => answer(true), () => answer(false)], given: [true, true] },
  { name: 'none, for its page has closed', happens: [leavePage], given: [false, true] },
  { name: 'none, for another user gave it', happens: [changeUser, () => answer(true)], given: [false, true] },
])('the answer is $name', async ({ happens, given }) => {
  const outcomes = []
  for (const whenPutAway of [undefined, true]) {
    void navigator.pushPage('page')
    const asked = askInSheet(() => 'question', { whenPutAway })
    for (const event of happens) event()
    outcomes.push(await asked)
    aiServer.apiToken = ''
  }
  expect(outcomes).toEqual(given)
})
