import { expect, test } from 'vitest'
import { branchIndex } from '../../calendar'
import { CaiYunST, HunYinST, LRPanInfo, Paipan, WXAction } from '.'

const paipan = new Paipan({ getBool: () => undefined })

/** A 甲子 day by its day noble, in a month of that branch, with a heaven branch above 子. */
function judged(month: string, overZi: string) {
  const info = new LRPanInfo()
  const branch = branchIndex(month)
  info.formPaiPanReslut(paipan.norva([0, 0, branch % 2, branch, 0, 0, 0, 0], branchIndex(overZi), 0, 1, 0, 0))
  return info
}
const row = (info: LRPanInfo, field: 'tianShi' | 'diLi' | 'renHe' | 'wxAction') =>
  info.jiangList.map(jiang => jiang.name + jiang[field].text).join(' ')

test('天时: the month strengthens its own phase', () => {
  expect(row(judged('寅', '子'), 'tianShi')).toBe(
    '子休 丑死 寅旺 卯旺 辰死 巳相 午相 未死 申囚 酉囚 戌死 亥休',
  )
})

test('地利: stages of growth at the seat', () => {
  expect(row(judged('寅', '子'), 'diLi')).toBe(
    '子得地 丑落陷 寅得地 卯得地 辰落陷 巳得地 午得地 未落陷 申得地 酉得地 戌得地 亥得地',
  )
  const seated = (name: string, overZi: string) => {
    const { dipanZhi, diLi } = judged('寅', overZi).jiangList.find(jiang => jiang.name === name)!
    return dipanZhi + diLi.text
  }
  expect([seated('寅', '卯'), seated('寅', '寅'), seated('辰', '申')]).toEqual(['亥得地', '子落陷', '申得地'])
})

test('人和: who overcomes, the general or the branch it rides', () => {
  // The generals from 子 on: 后贵蛇雀合勾龙空虎常玄阴.
  expect(row(judged('寅', '子'), 'renHe')).toBe(
    '子生合 丑生合 寅生合 卯生合 辰外战 巳生合 午生合 未生合 申生合 酉生合 戌内战 亥生合',
  )
})

test('each heaven branch acts on the earth branch under it', () => {
  const { jiangList, riGan, riZhi } = judged('寅', '戌')
  expect(riGan + riZhi).toBe('甲子')
  expect(jiangList[2]).toMatchObject({
    name: '子',
    dipanZhi: '寅',
    shangShen: '戌',
    wxAction: WXAction.wosheng,
  })
  expect(`${jiangList[2].wxAction}`).toBe('WXAction.wosheng')
})

test('topics read the same for every chart', () => {
  const info = new LRPanInfo()
  const marriage = new HunYinST(info)
  const wealth = new CaiYunST(info)
  expect([marriage, wealth].map(({ type }) => `${type} ${type.text} ${type.value}`)).toEqual([
    'StrategyType.hunyin 婚姻 1',
    'StrategyType.caiyun 财运 2',
  ])
  expect([marriage.getRule().shensha, wealth.getRule().shensha]).toEqual(['桃花、天禧、成神、孤辰、寡宿', ''])
  expect(wealth.getRule().leishen.map(group => group.title)).toContain('财爻、父母爻、禄神')
})
