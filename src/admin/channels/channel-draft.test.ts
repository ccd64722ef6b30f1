import { expect, test } from 'vitest'
import { faultOf } from './channel-draft'

const CHANNEL = { name: '北京', type: 'openai', server: 'https://models.example/v1' }

test.each([
  [{}, undefined],
  [{ server: 'http://10.0.0.1:8080' }, undefined],
  [{ name: ' ' }, 'Please enter a channel name'],
  [{ type: '' }, 'Please select channel type'],
  [{ server: '' }, 'Please enter the server address'],
  [{ server: 'https://' }, 'The server address format is incorrect'],
  [{ server: 'models.example' }, 'The server address format is incorrect'],
])('a channel with %o', (changes, fault) => {
  expect(faultOf({ stored: undefined, changes: { ...CHANNEL, ...changes } })).toBe(fault)
})
