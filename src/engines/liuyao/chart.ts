/** The Liu Yao chart: the hexagram of a moment, a number or six lines, with all that a practitioner reads from it. */
import { elementsOf, type Lunar, naYin, type Solar, voidBranches } from '../../calendar'
import { chartText, listText } from '../shared'
import { castByDate, type LiuYaoSetting, LiuYaoUtil } from './casting'
import { flipLine, hexagramOf } from './hexagrams'
import { LiuYaoMap as T } from './map'

/** The moment of a cast and its lines. Lists of six go from the lowest line to the top one. */
class Cast {
  readonly solar: Solar
  readonly lunar: Lunar
  readonly yearGan: string
  readonly yearZhi: string
  readonly yearGanZhi: string
  readonly monthZhi: string
  readonly monthGanZhi: string
  readonly dayGan: string
  readonly dayZhi: string
  readonly dayGanZhi: string
  readonly hourZhi: string
  readonly hourGanZhi: string
  /** Line images, and the marks of the moving lines. */
  readonly yaoList: readonly string[]
  readonly dongYao: readonly string[]

  constructor(setting: LiuYaoSetting) {
    const { solar, lunar } = LiuYaoUtil.isDateType(setting)
    this.solar = solar
    this.lunar = lunar
    const pillars = LiuYaoUtil.isGanZhi(setting, lunar)
    ;[this.yearGan, this.yearZhi, this.yearGanZhi] = pillars.yearGanZhi
    ;[, this.monthZhi, this.monthGanZhi] = pillars.monthGanZhi
    ;[this.dayGan, this.dayZhi, this.dayGanZhi] = pillars.dayGanZhi
    ;[, this.hourZhi, this.hourGanZhi] = pillars.hourGanZhi
    ;[this.yaoList = [], this.dongYao = []] =
      setting._qiGuaMode === 0
        ? castByDate(lunar, this.yearZhi, this.hourZhi)
        : LiuYaoUtil.isQiGuaMode(setting)
  }
}

export class LiuYao extends Cast {
  /** Fails when the setting holds a number that casts no six lines. */
  static core(setting: LiuYaoSetting): LiuYao {
    return new LiuYao(setting)
  }

  readonly week = `周${this.lunar.getWeekInChinese()}`
  /** The four pillars, and what belongs to each, from year to hour. */
  readonly baZi = [this.yearGanZhi, this.monthGanZhi, this.dayGanZhi, this.hourGanZhi]
  readonly baZiWuXing = this.baZi.map(elementsOf)
  readonly baZiNaYin = this.baZi.map(naYin)
  readonly baZiXunKong = this.baZi.map(voidBranches)

  readonly #main = hexagramOf(this.yaoList)
  readonly shangGua = this.#main.upper.name
  readonly shangGuaAs = this.#main.upper.symbol
  readonly xiaGua = this.#main.lower.name
  readonly xiaGuaAs = this.#main.lower.symbol

  /** The main hexagram and its lines. */
  readonly benGua = this.#main.name
  readonly benGuaAs = this.#main.symbol
  readonly benGuaLiuYaoAs = T.liuShiSiGuaLiuYaoAs[this.benGuaAs]
  readonly benGuaYaoMing = T.liuShiSiGuaLiuYaoYaoMing[this.benGuaAs]
  readonly benGuaShiYing = T.liuShiSiGuaLiuYaoShiYing[this.benGuaAs]
  readonly benGuaLiuQin = T.liuShiSiGuaLiuYaoLiuQin[this.benGuaAs]
  readonly benGuaGanZhi = T.liuShiSiGuaLiuYaoGanZhi[this.benGuaAs]
  readonly benGuaWuXing = T.liuShiSiGuaLiuYaoWuXing[this.benGuaAs]
  readonly liuShen = T.liuShiSiGuaLiuYaoLiuShen[this.dayGan]

  /** The changed hexagram. Its relations go by its own palace. */
  readonly bianGuaLiuYaoAs = this.yaoList.map((line, index) => (this.dongYao[index] ? flipLine(line) : line))
  readonly #changed = hexagramOf(this.bianGuaLiuYaoAs)
  readonly bianGua = this.#changed.name
  readonly bianGuaAs = this.#changed.symbol
  readonly bianGuaYaoMing = T.liuShiSiGuaLiuYaoYaoMing[this.bianGuaAs]
  readonly bianGuaShiYing = T.liuShiSiGuaLiuYaoShiYing[this.bianGuaAs]
  readonly bianGuaLiuQin = T.liuShiSiGuaLiuYaoLiuQin[this.bianGuaAs]
  readonly bianGuaGanZhi = T.liuShiSiGuaLiuYaoGanZhi[this.bianGuaAs]
  readonly bianGuaWuXing = T.liuShiSiGuaLiuYaoWuXing[this.bianGuaAs]

  /** The nuclear, opposite and reversed hexagram of the main one. */
  readonly huGuaAs = T.huCuoZong[this.benGuaAs][0]
  readonly cuoGuaAs = T.huCuoZong[this.benGuaAs][1]
  readonly zongGuaAs = T.huCuoZong[this.benGuaAs][2]
  readonly huGua = T.liuShiSiGua[this.huGuaAs]
  readonly cuoGua = T.liuShiSiGua[this.cuoGuaAs]
  readonly zongGua = T.liuShiSiGua[this.zongGuaAs]

  readonly yiMa = T.yiMa[this.dayZhi]
  readonly tianMa = T.tianMa[this.monthZhi]
  readonly tianYuanLu = T.tianYuanLu[this.dayGan]
  readonly tianYiGuiRen = T.tianYiGuiRen[this.dayGan]
  /** The first branch of the chart that the stem of the year or of the day calls; empty when there is none. */
  readonly taiJiGuiRen =
    [this.yearZhi, this.monthZhi, this.dayZhi, this.hourZhi].find(branch =>
      (T.taiJiGuiRen[this.yearGan] + T.taiJiGuiRen[this.dayGan]).includes(branch),
    ) ?? ''
  readonly tianDeGuiRen = T.tianDeGuiRen[this.monthZhi]
  readonly yueDeGuiRen = T.yueDeGuiRen[this.monthZhi]
  readonly tangFuGuoYin = T.tangFuGuoYin[this.yearZhi]
  readonly xianChi = T.xianChi[this.dayZhi]
  readonly tianXi = T.tianXi[this.monthZhi]
  readonly huangEn = T.huangEn[this.monthZhi]
  readonly wenChang = T.wenChang[this.dayGan]
  readonly huaGai = T.huaGai[this.dayZhi]
  readonly jiangXing = T.jiangXing[this.dayZhi]
  readonly zaiSha = T.zaiSha[this.dayZhi]
  readonly jieSha = T.jieSha[this.dayZhi]
  readonly mouXing = T.mouXing[this.dayZhi]
  readonly tianYi = T.tianYi[this.monthZhi]
  readonly riLu = T.riLu[this.dayGan]
  readonly yangRen = T.yangRen[this.dayGan]

  /** Judgements and line texts, to be read after `loadHexagramTexts`. */
  get benGuaGuaCi(): string {
    return T.liuShiSiGuaGuaCi[this.benGua]
  }
  get benGuaYaoCi(): readonly string[] {
    return T.liuShiSiGuaLiuYaoYaoCi[this.benGuaAs]
  }
  get bianGuaGuaCi(): string {
    return T.liuShiSiGuaGuaCi[this.bianGua]
  }
  get bianGuaYaoCi(): readonly string[] {
    return T.liuShiSiGuaLiuYaoYaoCi[this.bianGuaAs]
  }

  /** The chart as text, for copying. */
  override toString(): string {
    return chartText([
      [`公历:${this.solar.toYmd()}`, `农历:${this.lunar}`, `星期:${this.week}`],
      [`八字:${listText(this.baZi)}`],
      [`八字五行:${listText(this.baZiWuXing)}`],
      [`八字纳音:${listText(this.baZiNaYin)}`],
      [`上卦:${this.shangGua}(${this.shangGuaAs})`],
      [`下卦:${this.xiaGua}(${this.xiaGuaAs})`],
      [`本卦:${this.benGua}(${this.benGuaAs})`],
      [`变卦:${this.bianGua}(${this.bianGuaAs})`],
      [`互卦:${this.huGua}(${this.huGuaAs})`],
      [`错卦:${this.cuoGua}(${this.cuoGuaAs})`],
      [`综卦:${this.zongGua}(${this.zongGuaAs})`],
      [
        `驿马:${this.yiMa}`,
        `天马:${this.tianMa}`,
        `天元禄:${this.tianYuanLu}`,
        `天乙贵人:${this.tianYiGuiRen}`,
        `太极贵人:${this.taiJiGuiRen}`,
        `天德贵人:${this.tianDeGuiRen}`,
        `月德贵人:${this.yueDeGuiRen}`,
        `符印:${this.tangFuGuoYin}`,
        `咸池:${this.xianChi}`,
        `天喜:${this.tianXi}`,
        `皇恩:${this.huangEn}`,
        `文昌:${this.wenChang}`,
        `华盖:${this.huaGai}`,
        `将星:${this.jiangXing}`,
        `灾煞:${this.zaiSha}`,
        `劫煞:${this.jieSha}`,
        `谋星:${this.mouXing}`,
        `天医:${this.tianYi}`,
      ],
    ])
  }
}
