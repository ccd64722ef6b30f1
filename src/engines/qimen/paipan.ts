/** One Qi Men Dun Jia chart: casts a moment and holds what the boards read. */
import { type CivilTime, type Lunar, lunarAt, modulo, type Pillar, Solar, type Stem } from '../../calendar'
import { getPanJuInfo, type PanInfo } from './ju'
import { QIMEN_METHODS } from './methods'
import { describePalaces, type QiMenGongInfo } from './palaces'
import { layPlates } from './plates'
import { FPGongXuShu, getXunShou, getXunshouGan, ZPGongXuShu } from './tables'

/** Where a cast reads the methods that hold for all charts; the device's preferences serve. */
export interface QiMenSettings {
  getInt(key: 'qmLiujiaZhifuType' | 'qmShenShaType'): number | undefined
}

export class QiMenPaipan {
  /** The choice of the plate. */
  dingpan = 0
  /** The moment cast; a reported number has changed its hour. */
  dateTime!: Solar
  lunar!: Lunar
  panInfo!: PanInfo
  isYangdun!: boolean
  shiGanZhi!: Pillar
  shiGan!: Stem
  riGanZhi!: Pillar
  /** The leader of the hour's decade with the stem that hides it (甲子戊), and that stem alone. */
  xunShouText!: string
  xunShouGan!: Stem
  /** Chief star and chief gate. */
  zhiFu = ''
  zhiShi = ''
  liujiaZhifuType = 0
  /** The palaces by their number as text, in the order of the plate. */
  gongInfoMap: ReadonlyMap<string, QiMenGongInfo> = new Map()

  constructor(private readonly settings: QiMenSettings) {}

  /** Every choice but the first means the flying plate. */
  get isFlying(): boolean {
    return this.dingpan !== 0
  }

  /**
   * Casts a civil moment. `baoshu` is a reported number that takes the place of the hour, −1 for none; `dingju`
   * and `dingpan` are the choices of the ju and of the plate. `clockTime` is the clock's reading of a moment that is
   * given in true solar time: it decides the term of the ju.
   */
  paipan(
    year: number,
    month: number,
    day: number,
    hour: number,
    minute: number,
    baoshu: number,
    dingju: number,
    dingpan: number,
    clockTime?: CivilTime,
  ): void {
    // A note that lost its moment holds −1 in every place.
    if (month < 1) throw new Error(`wrong month ${month}`)
    // 1 stands for the hour of 子, 12 for that of 亥, and so on round.
    const castHour = baoshu === -1 ? hour : 2 * modulo(baoshu - 1, 12)
    const moment = { year, month, day, hour: castHour, minute, second: 0 }
    // Stepping by no days carries parts beyond their range over: 24:00 is midnight of the next day.
    this.dateTime = Solar.fromDate(moment).nextDay(0)
    this.lunar = lunarAt(clockTime ?? this.dateTime, this.dateTime)
    this.dingpan = dingpan
    this.liujiaZhifuType = this.settings.getInt(QIMEN_METHODS.lodging.preference) ?? 0
    this.panInfo = getPanJuInfo(this.dateTime, dingju, this.lunar)
    this.isYangdun = this.panInfo[0]
    this.shiGanZhi = this.lunar.getTimeInGanZhi()
    this.shiGan = this.shiGanZhi[0]
    this.riGanZhi = this.lunar.getDayInGanZhi()
    this.xunShouGan = getXunshouGan(this.shiGanZhi)
    this.xunShouText = getXunShou(this.shiGanZhi)

    const { isFlying } = this
    const plates = layPlates({
      isYangdun: this.isYangdun,
      ju: this.panInfo[3],
      hourPillar: this.shiGanZhi,
      isFlying,
      spiritSet: this.settings.getInt(QIMEN_METHODS.spirits.preference) ?? 0,
      lodging: this.liujiaZhifuType,
    })
    this.zhiFu = plates.chiefStar
    this.zhiShi = plates.chiefGate
    const order = isFlying ? FPGongXuShu : ZPGongXuShu
    this.gongInfoMap = describePalaces(plates, order, isFlying, this.shiGanZhi, this.riGanZhi)
  }
}
