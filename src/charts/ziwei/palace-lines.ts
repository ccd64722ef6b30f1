/** What is said of a palace: its meaning, what it transforms and where, its stars and its cycle spirits. */
import type { ZiWeiPan, ZiweiTexts } from '../../engines/ziwei'
import { rankOf, type StarRank } from './board'

export interface InfoLine {
  readonly label: string
  readonly text: string
  readonly rank?: StarRank
}

export function palaceLines(pan: ZiWeiPan, branch: string, texts: ZiweiTexts): InfoLine[] {
  const palace = pan.gongMap.get(branch)
  if (!palace) return []
  const { StarInfoMap, GongInfoMap, GongSihuaInfo } = texts
  const { gongName } = palace
  const pairs = [...palace.siHua.values()].flatMap(([, place]) => {
    const other = place && pan.gongMap.get(place)!.gongName
    const pair = [`${gongName}-${other}`, `${other}-${gongName}`].find(key => key in GongSihuaInfo)
    return pair ? [{ label: `${pair}：`, text: GongSihuaInfo[pair]! }] : []
  })
  return [
    { label: gongName === '命宫' ? '命宫：' : `${gongName}宫：`, text: GongInfoMap[gongName] ?? '' },
    ...pairs,
    ...[...palace.stars.keys()].map(star => {
      const name = star.slice(0, 2)
      return { label: `${name}：`, text: StarInfoMap[name] ?? '', rank: rankOf(name) }
    }),
    ...[palace.boShi, palace.jiangQian, palace.suiQian].map(spirit => ({
      label: `${spirit}：`,
      text: StarInfoMap[OTHER_SPELLINGS[spirit] ?? spirit] ?? '',
    })),
  ]
}

/** The table knows a spirit by another sign. */
const OTHER_SPELLINGS: Readonly<Record<string, string>> = { 攀鞍: '攀安' }
