import { describe, expect, it } from 'vitest'
import { growthStage, hourStem, LunarUtil, monthStem, stemAt, stemIndex, triad } from './index'

describe('the vocabulary', () => {
  it('knows the sixty pairs, their decades and na yin', () => {
    expect(['甲子', '癸亥', '甲丑'].map(LunarUtil.getJiaZiIndex)).toEqual([0, 59, -1])
    expect(['甲子', '甲戌', '甲寅', '乙丑', '癸亥'].map(LunarUtil.getXunKong)).toEqual([
      '戌亥',
      '申酉',
      '子丑',
      '戌亥',
      '子丑',
    ])
    expect(LunarUtil.getXunIndex('x子')).toBe(5)
    expect(['甲子', '庚午', '辛未', '癸亥'].map(pair => LunarUtil.jiaZiNaYin[pair])).toEqual([
      '海中金',
      '路旁土',
      '路旁土',
      '大海水',
    ])
  })

  it('gives the ten gods of 甲 and 癸', () => {
    const gods = (day: string) => LunarUtil.ganNames.slice(1).map(stem => LunarUtil.ganShiShen[day + stem])
    expect(gods('甲').join(' ')).toBe('比肩 劫财 食神 伤官 偏财 正财 七杀 正官 偏印 正印')
    expect(gods('癸').join(' ')).toBe('伤官 食神 正财 偏财 正官 七杀 正印 偏印 劫财 比肩')
  })

  it.each([
    ['甲', '亥', 'fire', '长生'],
    ['甲', '子', 'water', '沐浴'],
    ['乙', '巳', 'fire', '沐浴'],
    ['乙', '未', 'fire', '养'],
    ['戊', '申', 'fire', '病'],
    ['戊', '申', 'water', '长生'],
    ['己', '卯', 'fire', '病'],
    ['己', '卯', 'water', '长生'],
    ['子', '子', 'fire', ''],
  ] as const)('puts %s on %s (earth with %s) at %s', (stem, branch, column, stage) => {
    expect(growthStage(stem, branch, column)).toBe(stage)
  })

  it('finds the stems of months and hours from the year and the day', () => {
    expect([...'甲乙丙丁戊'].map(year => stemAt(monthStem(stemIndex(year), 2))).join('')).toBe('丙戊庚壬甲')
    expect(stemAt(monthStem(stemIndex('甲'), 1))).toBe('丁') // 丑 closes the year
    expect([...'甲乙丙丁戊己'].map(day => stemAt(hourStem(stemIndex(day), 0))).join('')).toBe('甲丙戊庚壬甲')
  })

  it('spreads a value for each triad over the branches', () => {
    expect(triad('寅申亥巳')).toBe('寅亥申巳寅亥申巳寅亥申巳')
  })

  it('names days and codes', () => {
    expect([1, 10, 11, 20, 21, 30].map(day => LunarUtil.dayNames[day])).toEqual([
      '初一',
      '初十',
      '十一',
      '二十',
      '廿一',
      '三十',
    ])
    expect([0, 10, 59, -1, 256].map(LunarUtil.hex)).toEqual(['00', '0A', '3B', 'FF', '00'])
    expect(['23:00', '00:59', '01:00', '22:59', '11:30'].map(LunarUtil.getTimeZhiIndex)).toEqual([
      0, 0, 1, 11, 6,
    ])
  })
})
