/** What stands on the six lines of each hexagram: stem and branch, element, relation, world and response. */
import {
  BRANCH_ELEMENTS,
  branchIndex,
  type Element,
  type ElementRelation,
  elementRelation,
  STEMS,
  type Table,
} from '../../calendar'
import { bySymbol, type Hexagram, YANG } from './hexagrams'
import { palaceOf } from './palaces'

/**
 * 纳甲: the stem of a trigram as the lower and as the upper one, and the branches of its lines. The first three
 * stand on the lines of the lower trigram, the last three on those of the upper one.
 */
const NA_JIA: Readonly<Record<string, { stems: string; branches: string }>> = {
  乾: { stems: '甲壬', branches: '子寅辰午申戌' },
  坤: { stems: '乙癸', branches: '未巳卯丑亥酉' },
  震: { stems: '庚庚', branches: '子寅辰午申戌' },
  巽: { stems: '辛辛', branches: '丑亥酉未巳卯' },
  坎: { stems: '戊戊', branches: '寅辰午申戌子' },
  离: { stems: '己己', branches: '卯丑亥酉未巳' },
  艮: { stems: '丙丙', branches: '辰午申戌子寅' },
  兑: { stems: '丁丁', branches: '巳卯丑亥酉未' },
}

/** By the trigram that heads the palace. */
export const PALACE_ELEMENTS: Readonly<Record<string, Element>> = {
  乾: '金',
  兑: '金',
  离: '火',
  震: '木',
  巽: '木',
  坎: '水',
  艮: '土',
  坤: '土',
}

/** What a line is to its palace. */
export const LINE_RELATIONS: Readonly<Record<ElementRelation, string>> = {
  same: '兄弟',
  child: '子孙',
  controlled: '妻财',
  controller: '官鬼',
  parent: '父母',
}

const stemsAndBranches = ({ lower, upper }: Hexagram): readonly string[] => {
  const [inner, outer] = [NA_JIA[lower.name], NA_JIA[upper.name]]
  return [
    ...[...inner.branches.slice(0, 3)].map(branch => inner.stems[0] + branch),
    ...[...outer.branches.slice(3)].map(branch => outer.stems[1] + branch),
  ]
}

const elements = (hexagram: Hexagram): readonly Element[] =>
  stemsAndBranches(hexagram).map(pair => BRANCH_ELEMENTS[branchIndex(pair[1])])

const relations = (hexagram: Hexagram): readonly string[] => {
  const palace = PALACE_ELEMENTS[palaceOf[hexagram.symbol].head.lower.name]
  return elements(hexagram).map(element => LINE_RELATIONS[elementRelation(palace, element)])
}

/** The response line is always three lines away from the world line. */
const worldAndResponse = ({ symbol, lines }: Hexagram): readonly string[] => {
  const { world } = palaceOf[symbol]
  return lines.map((_, index) => (index + 1 === world ? '世' : (index + 4 - world) % 3 === 0 ? '应' : ''))
}

/** 初九, 六二 … 上六: only the first and the last line name their place first. */
const lineNames = ({ lines }: Hexagram): readonly string[] =>
  lines.map((line, index) => {
    const place = '初二三四五上'[index]
    const kind = line === YANG ? '九' : '六'
    return index === 0 || index === 5 ? place + kind : kind + place
  })

const GODS = ['青龙', '朱雀', '勾陈', '螣蛇', '白虎', '玄武']
/** The god of the first line, from 甲 to 癸; the others follow upward. */
const FIRST_GODS = [0, 0, 1, 1, 2, 3, 4, 4, 5, 5]

export const LINE_TABLES = {
  liuShiSiGuaLiuYaoAs: bySymbol(hexagram => hexagram.lines),
  liuShiSiGuaLiuYaoYaoMing: bySymbol(lineNames),
  liuShiSiGuaLiuYaoGanZhi: bySymbol(stemsAndBranches),
  liuShiSiGuaLiuYaoWuXing: bySymbol(elements),
  liuShiSiGuaLiuYaoLiuQin: bySymbol(relations),
  liuShiSiGuaLiuYaoShiYing: bySymbol(worldAndResponse),
  /** By the stem of the day. */
  liuShiSiGuaLiuYaoLiuShen: Object.fromEntries(
    STEMS.map((stem, index) => [stem, GODS.map((_, line) => GODS[(FIRST_GODS[index] + line) % 6])]),
  ) as Table<readonly string[]>,
}
