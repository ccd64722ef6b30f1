import { expect, test } from 'vitest'
import { BaZiMap, BaziUtil } from '.'

test('earth grows with fire or, in mode 1, with water', () => {
  const stages = (pillar: string) => [0, 1, 2].map(mode => BaziUtil.getGanChangSheng(pillar, mode)).join(' ')
  expect(stages('戊申')).toBe('病 长生 病')
  expect(stages('己卯')).toBe('病 长生 病')
  expect(stages('甲子')).toBe('沐浴 沐浴 沐浴')
  expect(stages('甲甲')).toBe('  ')
})

test('the luck board lists the hidden stems of 戌 in an order of its own', () => {
  expect(BaziUtil.getCangGan('戌')).toEqual(['戊', '丁', '辛'])
  expect(BaZiMap.DI_ZHI_CANG_GAN.戌).toEqual(['戊', '辛', '丁'])
  expect(BaziUtil.getCangGan('甲')).toBeUndefined()
})

test('short names leave other texts as they are', () => {
  expect(['偏印', '枭神', '偏财', '正财', '元男'].map(BaziUtil.getShiShenSimple)).toEqual([
    '枭',
    '枭',
    '才',
    '财',
    '元男',
  ])
})
