/** The tables of the Liu Yao engine under the names by which the screens ask for them. */
import { BRANCHES, type Table } from '../../calendar'
import { CASTING_TABLES } from './casting'
import { bySymbol, HEXAGRAMS, linePattern } from './hexagrams'
import { LINE_TABLES } from './lines'
import { DERIVED, PALACES } from './palaces'
import { SPIRIT_TABLES } from './spirits'
import { hexagramTexts } from './texts'

export const LiuYaoMap = {
  ...CASTING_TABLES,
  ...LINE_TABLES,
  ...SPIRIT_TABLES,

  /** 子 counts 1, 亥 counts 12. */
  diZhiShu: Object.fromEntries(BRANCHES.map((branch, index) => [branch, index + 1])) as Table<number>,

  /** The name of each symbol. */
  liuShiSiGua: bySymbol(hexagram => hexagram.name),

  /** By the six lines: name and symbol of the upper trigram, of the lower trigram and of the hexagram. */
  nameAndAs: Object.fromEntries(
    HEXAGRAMS.map(({ name, symbol, upper, lower, lines }) => [
      linePattern(lines),
      [upper.name, upper.symbol, lower.name, lower.symbol, name, symbol],
    ]),
  ) as Table<readonly string[]>,

  /** The symbol by the numbers of the upper and the lower trigram: "6,4". */
  liuShiSiGuaAs: Object.fromEntries(
    HEXAGRAMS.map(({ symbol, upper, lower }) => [`${upper.number},${lower.number}`, symbol]),
  ) as Table,

  /** By the NAME of a hexagram, the symbol of the pure hexagram that heads its palace. */
  GUA_GONG: Object.fromEntries(PALACES.map(({ hexagram, head }) => [hexagram.name, head.symbol])) as Table,

  /** The symbols of the nuclear, the opposite and the reversed hexagram. */
  huCuoZong: DERIVED,

  /** The judgements, by the NAME of the hexagram; to be read after `loadHexagramTexts`. */
  get liuShiSiGuaGuaCi() {
    return hexagramTexts().judgements
  },

  /** The line texts; to be read after `loadHexagramTexts`. */
  get liuShiSiGuaLiuYaoYaoCi() {
    return hexagramTexts().lines
  },
}
