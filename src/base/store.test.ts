import { expect, test } from 'vitest'
import { Bloc } from './bloc'

class Added {
  readonly number: number
  constructor(number: number) {
    this.number = number
  }
}

class Sum extends Bloc<Added, number> {
  constructor() {
    super(0)
    this.on(Added, async ({ number }, emit) => {
      await Promise.resolve()
      emit(this.state + number)
    })
  }
}

test('subscribers hear of each state until they leave; what ends after the closing changes nothing', async () => {
  const sum = new Sum()
  const heard: number[] = []
  const listener = (state: number) => heard.push(state)
  const leave = sum.subscribe(listener)
  sum.subscribe(listener)
  await sum.add(new Added(1))
  leave()
  await sum.add(new Added(2))
  expect(heard).toEqual([1, 1, 3])

  const late = sum.add(new Added(4))
  sum.close()
  await late
  await sum.add(new Added(8))
  expect([sum.state, heard]).toEqual([3, [1, 1, 3]])
})
