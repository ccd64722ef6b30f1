import { expect, test } from 'vitest'
import { BRANCHES, branchIndex, PAIRS, stemIndex } from '../../calendar'
import { layPlate } from './plate'
import { METHODS, type TransmissionRules } from './transmissions'

const MENG_ZHONG = { sheHaiType: 0, xinmaoFuyinYongxing: false }
const DEPTH = { sheHaiType: 1, xinmaoFuyinYongxing: false }

/** The method that decides a day under a plate, and the transmissions it finds. */
function decide(day: string, overZi: string, rules: TransmissionRules): string {
  const plate = layPlate(stemIndex(day[0]), branchIndex(day[1]), branchIndex(overZi))
  for (const [name, method] of Object.entries(METHODS)) {
    const found = method(plate, rules)
    if (found) return `${name} ${found.map(branch => BRANCHES[branch]).join('')}`
  }
  return 'none'
}

test.each([
  ['甲子', '丑', '贼克 辰巳午'],
  ['甲子', '辰', '贼克 辰申子'],
  ['甲子', '巳', '比用 子巳戌'],
  ['甲子', '午', '涉害 寅申寅'],
  ['乙亥', '申', '涉害 未卯亥'],
  ['丁卯', '丑', '涉害 辰巳午'],
  ['戊辰', '午', '涉害 亥巳亥'],
  ['癸丑', '辰', '涉害 酉丑巳'],
  ['甲辰', '辰', '遥克 申子辰'],
  ['乙巳', '丑', '遥克 未申酉'],
  ['戊子', '申', '昴星 巳申丑'],
  ['乙未', '戌', '昴星 亥寅巳'],
  ['丙辰', '丑', '别责 亥午午'],
  ['甲子', '子', '伏吟 寅巳申'],
  ['壬子', '子', '伏吟 亥子卯'],
  ['癸丑', '子', '伏吟 丑戌未'],
  ['丁未', '子', '伏吟 未丑戌'],
  ['辛卯', '子', '伏吟 卯子午'],
  ['丁丑', '午', '反吟 亥未丑'],
  ['辛丑', '午', '反吟 亥未辰'],
  ['甲寅', '辰', '八专 申午午'],
  ['丁未', '卯', '八专 亥戌戌'],
])('%s with %s above 子: %s', (day, overZi, expected) => {
  expect(decide(day, overZi, MENG_ZHONG)).toBe(expected)
  expect(decide(day, overZi, DEPTH)).toBe(expected)
})

test('an option ends the unturned plate of 辛卯 with 卯, and of those days only', () => {
  const rules = { sheHaiType: 0, xinmaoFuyinYongxing: true }
  const days = ['辛卯', '丁卯', '乙卯', '癸卯', '辛丑']
  expect(days.map(day => decide(day, '子', rules).slice(3)).join(' ')).toBe(
    '卯子卯 卯子卯 辰卯子 丑戌未 丑戌未',
  )
})

test('the schools of 涉害 part where rank and depth disagree', () => {
  expect([decide('丁卯', '辰', MENG_ZHONG), decide('丁卯', '辰', DEPTH)]).toEqual([
    '涉害 未亥卯',
    '涉害 亥卯未',
  ])
  expect([decide('庚午', '申', MENG_ZHONG), decide('庚午', '申', DEPTH)]).toEqual([
    '涉害 戌午寅',
    '涉害 子申辰',
  ])
})

test.each([MENG_ZHONG, DEPTH])('the 720 lessons fall to the nine methods as tradition counts them', rules => {
  const counts: Record<string, number> = {}
  for (const day of PAIRS)
    for (const overZi of BRANCHES) {
      const method = decide(day, overZi, rules).slice(0, 2)
      counts[method] = (counts[method] ?? 0) + 1
    }
  expect(counts).toEqual({
    贼克: 369,
    比用: 97,
    涉害: 82,
    遥克: 65,
    昴星: 16,
    别责: 9,
    伏吟: 60,
    反吟: 6,
    八专: 16,
  })
})
