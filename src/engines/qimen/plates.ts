/** Lays the plates of one hour: stems of earth and heaven, hidden stems, stars, gates and spirits. */
import { modulo, type Pillar, pairAt, pairIndex, type Stem } from '../../calendar'
import { QIMEN_METHODS } from './methods'
import {
  FPGongXuShu,
  getXunshouGan,
  getYinYangTianGanMap,
  HOME_GATES,
  HOME_STARS,
  PLATE_STEMS,
  palaceAfter,
  ZPGongXuShu,
} from './tables'

export interface PlateOptions {
  readonly isYangdun: boolean
  readonly ju: number
  readonly hourPillar: Pillar
  readonly isFlying: boolean
  /** The choice of the spirits; by the first one, 自动, yang dun has 勾陈 and 朱雀, yin dun 白虎 and 玄武. */
  readonly spiritSet: number
  /** The choice of the palace to which the chief star goes in an hour of stem 甲: that of the decade's stem, or of 戊. */
  readonly lodging: number
}

/** One text for each palace, by palace number. */
export type PalaceTexts = ReadonlyMap<number, string>

export interface Plates {
  readonly earthStems: PalaceTexts
  readonly heavenStems: PalaceTexts
  readonly hiddenStems: PalaceTexts
  readonly stars: PalaceTexts
  readonly gates: PalaceTexts
  readonly spirits: PalaceTexts
  readonly earthSpirits: PalaceTexts
  /** 值符 and 值使. */
  readonly chiefStar: string
  readonly chiefGate: string
}

export function layPlates(options: PlateOptions): Plates {
  const { isYangdun, hourPillar, isFlying } = options
  const earthStems = getYinYangTianGanMap(isYangdun, options.ju)
  const palaceOf = (stem: Stem): number => [...earthStems].find(([, laid]) => laid === stem)![0]
  // On the turning plate the centre lodges with palace 2: 天禽 travels with 天芮 and has the gate 死门.
  const lodged = (palace: number): number => (!isFlying && palace === 5 ? 2 : palace)

  const leaderStem = getXunshouGan(hourPillar)
  const hourStem = hourPillar[0] === '甲' ? leaderStem : hourPillar[0]
  const leaderPalace = palaceOf(leaderStem)
  const home = lodged(leaderPalace)
  // The chief star follows the stem of the hour; the chief gate walks one palace for each hour of the decade.
  const lodging = QIMEN_METHODS.lodging.choices[options.lodging]
  const starPalace = lodged(palaceOf(hourPillar[0] === '甲' && lodging === '寄戊宫' ? '戊' : hourStem))
  const hoursPassed = pairIndex(hourPillar) % 10
  const gatePalace = lodged(palaceAfter(leaderPalace, isYangdun ? hoursPassed : -hoursPassed))

  const ring = isFlying ? FPGongXuShu : ZPGongXuShu.slice(0, 8)
  const distance = (from: number, to: number): number => ring.indexOf(to) - ring.indexOf(from)
  /** Reads a plate turned so far that what is at home in `home` stands in `target`. */
  const turned = (target: number, read: (homePalace: number) => string): PalaceTexts => {
    const shift = distance(target, home)
    return new Map(ring.map((palace, i) => [palace, read(ring[modulo(i + shift, ring.length)])]))
  }
  const spirits = spiritSequence(options)
  const spiritsFrom = (chief: number): PalaceTexts =>
    new Map(
      ring.map(palace => {
        const steps = distance(chief, palace)
        return [palace, spirits[modulo(isYangdun ? steps : -steps, spirits.length)]]
      }),
    )

  return {
    earthStems,
    heavenStems: turned(starPalace, palace => earthStems.get(palace)!),
    hiddenStems: isFlying
      ? hiddenPairs(gatePalace, pairIndex(hourPillar), isYangdun)
      : hiddenStems(gatePalace, hourStem, earthStems, isYangdun),
    stars: turned(starPalace, palace => HOME_STARS[palace]),
    gates: turned(gatePalace, palace => HOME_GATES[palace]),
    spirits: spiritsFrom(starPalace),
    earthSpirits: spiritsFrom(home),
    chiefStar: HOME_STARS[leaderPalace],
    chiefGate: HOME_GATES[home],
  }
}

/** The spirits from 值符 on: forward through the palaces in yang dun, backward in yin dun. */
function spiritSequence({ isFlying, isYangdun, spiritSet }: PlateOptions): readonly string[] {
  const choice = QIMEN_METHODS.spirits.choices[spiritSet]
  const hasTiger = choice === '仅白虎玄武' || (choice !== '仅勾陈朱雀' && !isYangdun)
  const [fifth, seventh] = hasTiger ? ['白虎', '玄武'] : ['勾陈', '朱雀']
  return ['值符', '腾蛇', '太阴', '六合', fifth, ...(isFlying ? ['太常'] : []), seventh, '九地', '九天']
}

/**
 * Turning plate: the stems run on from the stem of the hour, which hides under the chief gate, or in the centre where
 * it would lie on itself.
 */
function hiddenStems(
  gatePalace: number,
  hourStem: Stem,
  earthStems: PalaceTexts,
  isYangdun: boolean,
): PalaceTexts {
  const start = earthStems.get(gatePalace) === hourStem ? 5 : gatePalace
  const first = PLATE_STEMS.indexOf(hourStem)
  return new Map(
    PLATE_STEMS.map((_, i) => [palaceAfter(start, isYangdun ? i : -i), PLATE_STEMS[(first + i) % 9]]),
  )
}

/** Flying plate: nine pairs of the hour's decade, from the hour's own; the one with 甲 stays out. */
function hiddenPairs(start: number, hour: number, isYangdun: boolean): PalaceTexts {
  const decade = hour - (hour % 10)
  return new Map(
    PLATE_STEMS.map((_, i) => {
      const place = modulo((hour % 10) + (isYangdun ? i : -i), 9)
      return [palaceAfter(start, i), pairAt(decade + (place || 9))]
    }),
  )
}
