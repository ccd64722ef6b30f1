import { expect, test } from 'vitest'
import { layPlates, type PalaceTexts, type PlateOptions } from './plates'

/** The palaces 1 to 9; "-" for one that the plate leaves empty. */
const inOrder = (texts: PalaceTexts): string =>
  Array.from({ length: 9 }, (_, i) => texts.get(i + 1) ?? '-').join(' ')

const lay = (options: Partial<PlateOptions>) => {
  const plates = layPlates({
    isYangdun: true,
    ju: 1,
    hourPillar: '甲子',
    isFlying: false,
    spiritSet: 0,
    lodging: 0,
    ...options,
  })
  const { chiefStar, chiefGate, ...texts } = plates
  const read = Object.entries(texts).map(([name, palaces]) => [name, inOrder(palaces)])
  return { chiefStar, chiefGate, ...Object.fromEntries(read) }
}

test('turning plate, yin dun 9, hour 丙寅', () => {
  expect(lay({ isYangdun: false, ju: 9, hourPillar: '丙寅' })).toEqual({
    chiefStar: '天英',
    chiefGate: '景门',
    earthStems: '乙 丙 丁 癸 壬 辛 庚 己 戊',
    heavenStems: '辛 戊 己 丁 - 庚 丙 乙 癸',
    hiddenStems: '壬 辛 庚 己 戊 乙 丙 丁 癸',
    stars: '天心 天英 天任 天冲 - 天柱 天芮 天蓬 天辅',
    gates: '惊门 杜门 休门 生门 - 死门 景门 开门 伤门',
    spirits: '玄武 值符 六合 太阴 - 九地 九天 白虎 腾蛇',
    earthSpirits: '白虎 九天 太阴 腾蛇 - 玄武 九地 六合 值符',
  })
})

test('flying plate, yang dun 1, hour 丙寅', () => {
  expect(lay({ isFlying: true, hourPillar: '丙寅' })).toEqual({
    chiefStar: '天蓬',
    chiefGate: '休门',
    earthStems: '戊 己 庚 辛 壬 癸 丁 丙 乙',
    heavenStems: '庚 辛 壬 癸 丁 丙 乙 戊 己',
    hiddenStems: '癸酉 乙丑 丙寅 丁卯 戊辰 己巳 庚午 辛未 壬申',
    stars: '天冲 天辅 天禽 天心 天柱 天任 天英 天蓬 天芮',
    gates: '生门 景门 休门 死门 伤门 杜门 中门 开门 惊门',
    spirits: '太阴 六合 勾陈 太常 朱雀 九地 九天 值符 腾蛇',
    earthSpirits: '值符 腾蛇 太阴 六合 勾陈 太常 朱雀 九地 九天',
  })
})

test('turning plate with the leader in the centre: 天禽 travels with 天芮 and takes the gate 死门', () => {
  expect(lay({ ju: 5, hourPillar: '丁卯' })).toMatchObject({
    chiefStar: '天禽',
    chiefGate: '死门',
    stars: '天蓬 天芮 天冲 天辅 - 天心 天柱 天任 天英',
    gates: '景门 生门 惊门 开门 - 杜门 伤门 死门 休门',
    spirits: '六合 值符 朱雀 九地 - 太阴 腾蛇 勾陈 九天',
    earthSpirits: '六合 值符 朱雀 九地 - 太阴 腾蛇 勾陈 九天',
    hiddenStems: '乙 戊 己 庚 辛 壬 癸 丁 丙',
  })
})

test('in an hour of stem 甲 the chief star stays at home or goes to the palace of 戊', () => {
  const hour = { ju: 1, hourPillar: '甲戌' }
  expect(lay(hour)).toMatchObject({ chiefStar: '天芮', stars: '天蓬 天芮 天冲 天辅 - 天心 天柱 天任 天英' })
  expect(lay({ ...hour, lodging: 1 }).stars.split(' ')[0]).toBe('天芮')
})

test.each([
  { isYangdun: true, spiritSet: 0, pair: '勾陈朱雀' },
  { isYangdun: true, spiritSet: 1, pair: '白虎玄武' },
  { isYangdun: false, spiritSet: 0, pair: '白虎玄武' },
  { isYangdun: false, spiritSet: 2, pair: '勾陈朱雀' },
])('spirit set $spiritSet, yang dun $isYangdun: $pair', ({ pair, ...options }) => {
  const spirits = lay(options).spirits
  expect(['勾陈', '朱雀', '白虎', '玄武'].filter(name => spirits.includes(name)).join('')).toBe(pair)
})
