/** What the board of a hexagram shows: titles, the six lines from the top down, and the spirits above them. */
import { BRANCH_ELEMENTS, branchIndex, type Element, elementRelation } from '../../calendar'
import { LINE_RELATIONS, type LiuYao, LiuYaoMap, PALACE_ELEMENTS } from '../../engines/liuyao'
import { withPalace } from '../../notes'
import { type Line, type Run, sign } from '../frame'

export interface LineSigns {
  /** 妻财丑土: the branch and its element are bold and coloured. */
  readonly signs: Line
  readonly isYang: boolean
  /** 世, 应 or nothing. */
  readonly mark: string
}

export interface LineRow {
  readonly god: Run
  /** Of the hexagram that heads the palace, where it differs from the main one. */
  readonly hidden: string
  readonly main: LineSigns
  /** ○ or × for a line that moves. */
  readonly moving: string
  readonly changed: LineSigns
}

const GOD_ELEMENTS: Readonly<Record<string, Element>> = {
  青龙: '木',
  朱雀: '火',
  勾陈: '土',
  螣蛇: '火',
  白虎: '金',
  玄武: '水',
}

/** 震: 泽风大过 */
export const hexagramTitle = (name: string): string => withPalace(name).replace(':', ': ')

export function lineRows(reading: LiuYao, showHidden: boolean): LineRow[] {
  const hidden = showHidden ? hiddenLines(reading) : []
  const palace = PALACE_ELEMENTS[withPalace(reading.benGua)[0]]
  return [5, 4, 3, 2, 1, 0].map(line => ({
    god: { text: reading.liuShen[line], color: GOD_ELEMENTS[reading.liuShen[line]] },
    hidden: hidden[line] ?? '',
    main: {
      signs: lineSigns(reading.benGuaLiuQin[line], reading.benGuaGanZhi[line]),
      isYang: reading.benGuaLiuYaoAs[line] === '—',
      mark: reading.benGuaShiYing[line],
    },
    moving: reading.dongYao[line],
    changed: {
      // What a changed line is, it is to the palace of the main hexagram.
      signs: lineSigns(
        LINE_RELATIONS[elementRelation(palace, reading.bianGuaWuXing[line] as Element)],
        reading.bianGuaGanZhi[line],
      ),
      isYang: reading.bianGuaLiuYaoAs[line] === '—',
      mark: reading.bianGuaShiYing[line],
    },
  }))
}

function lineSigns(relation: string, [, branch]: string): Line {
  const color = BRANCH_ELEMENTS[branchIndex(branch)]
  return [{ text: relation }, { text: branch + color, color, isBold: true }]
}

/** The lines of the palace's head, the lowest first. A half that the main hexagram shares with it hides nothing. */
function hiddenLines({ benGua, benGuaGanZhi }: LiuYao): string[] {
  const { GUA_GONG, liuShiSiGuaLiuYaoLiuQin, liuShiSiGuaLiuYaoGanZhi, liuShiSiGuaLiuYaoWuXing } = LiuYaoMap
  const head = GUA_GONG[benGua]
  const pairs = liuShiSiGuaLiuYaoGanZhi[head]
  return pairs.map((pair, line) => {
    const half = line < 3 ? [0, 1, 2] : [3, 4, 5]
    if (half.every(place => pairs[place][1] === benGuaGanZhi[place][1])) return ''
    return liuShiSiGuaLiuYaoLiuQin[head][line] + pair[1] + liuShiSiGuaLiuYaoWuXing[head][line]
  })
}

/** Three rows of spirits, each with the branches on which it stands. */
export function spiritRows(reading: LiuYao): Line[][] {
  const rows: readonly (readonly (readonly [name: string, branches: string])[])[] = [
    [
      ['文昌', reading.wenChang],
      ['驿马', reading.yiMa],
      ['将星', reading.jiangXing],
      ['桃花', reading.xianChi],
      ['天喜', reading.tianXi],
    ],
    [
      ['天医', reading.tianYi],
      ['谋星', reading.mouXing],
      ['华盖', reading.huaGai],
      ['灾煞', reading.zaiSha],
      ['劫煞', reading.jieSha],
    ],
    [
      ['禄神', reading.riLu],
      ['阳刃', reading.yangRen],
      ['贵人', reading.tianYiGuiRen],
    ],
  ]
  return rows.map(row => row.map(([name, branches]) => [{ text: `${name}-` }, ...[...branches].map(sign)]))
}

export const pillarSigns = (pillar: string): Line => [...pillar].map(sign)
