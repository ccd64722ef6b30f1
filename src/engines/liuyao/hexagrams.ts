/**
 * The eight trigrams in their earlier-heaven order and the sixty-four hexagrams in King Wen order. Lines are always
 * listed from the bottom up: 初 first, 上 last.
 */
import type { Table } from '../../calendar'

export const YANG = '—'
export const YIN = '--'
export type LineImage = typeof YANG | typeof YIN

export interface Trigram {
  /** 1 乾 to 8 坤. */
  readonly number: number
  readonly name: string
  readonly symbol: string
  /** What the trigram stands for in the names of hexagrams: heaven, lake, fire … */
  readonly image: string
  readonly lines: readonly LineImage[]
}

export interface Hexagram {
  readonly name: string
  readonly symbol: string
  readonly upper: Trigram
  readonly lower: Trigram
  readonly lines: readonly LineImage[]
}

export const TRIGRAMS: readonly Trigram[] = [...'乾兑离震巽坎艮坤'].map((name, index) => ({
  number: index + 1,
  name,
  symbol: String.fromCodePoint(0x2630 + index),
  image: '天泽火雷风水山地'[index],
  lines: [4, 2, 1].map(bit => (index & bit ? YIN : YANG)),
}))

const NAMES = `
  乾为天 坤为地 水雷屯 山水蒙 水天需 天水讼 地水师 水地比
  风天小畜 天泽履 地天泰 天地否 天火同人 火天大有 地山谦 雷地豫
  泽雷随 山风蛊 地泽临 风地观 火雷噬嗑 山火贲 山地剥 地雷复
  天雷无妄 山天大畜 山雷颐 泽风大过 坎为水 离为火 泽山咸 雷风恒
  天山遁 雷天大壮 火地晋 地火明夷 风火家人 火泽睽 水山蹇 雷水解
  山泽损 风雷益 泽天夬 天风姤 泽地萃 地风升 泽水困 水风井
  泽火革 火风鼎 震为雷 艮为山 风山渐 雷泽归妹 雷火丰 火山旅
  巽为风 兑为泽 风水涣 水泽节 风泽中孚 雷山小过 水火既济 火水未济
`

export const HEXAGRAMS: readonly Hexagram[] = NAMES.trim()
  .split(/\s+/)
  .map((name, index) => {
    // 坎为水 is the doubled trigram 坎; 水雷屯 is water over thunder.
    const [upper, lower] =
      name[1] === '为'
        ? [trigram('name', name[0]), trigram('name', name[0])]
        : [trigram('image', name[0]), trigram('image', name[1])]
    const symbol = String.fromCodePoint(0x4dc0 + index)
    return { name, symbol, upper, lower, lines: [...lower.lines, ...upper.lines] }
  })

function trigram(key: 'name' | 'image', text: string): Trigram {
  return TRIGRAMS.find(candidate => candidate[key] === text)!
}

/** The key of a hexagram's lines: "—,--,--,--,—,--". */
export const linePattern = (lines: readonly string[]) => lines.join(',')

const byPattern: Table<Hexagram> = Object.fromEntries(
  HEXAGRAMS.map(hexagram => [linePattern(hexagram.lines), hexagram]),
)

export function hexagramOf(lines: readonly string[]): Hexagram {
  const hexagram = byPattern[linePattern(lines)]
  if (!hexagram) throw new Error(`No hexagram has the lines "${linePattern(lines)}"`)
  return hexagram
}

export const flipLine = (line: string): LineImage => (line === YANG ? YIN : YANG)

/** A table with one row for each hexagram, by its symbol. */
export const bySymbol = <T>(row: (hexagram: Hexagram) => T): Table<T> =>
  Object.fromEntries(HEXAGRAMS.map(hexagram => [hexagram.symbol, row(hexagram)]))
