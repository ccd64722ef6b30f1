/** The four pillars of a birth and what a reading derives from them. */
import { Yun } from './luck'
import type { Lunar } from './lunar'
import { LunarUtil } from './lunar-util'
import {
  type Branch,
  branchPartner,
  elementsOf,
  HIDDEN_STEMS,
  modulo,
  monthStem,
  naYin,
  type Pillar,
  pillarOf,
  type Stem,
  stemPartner,
  tenGod,
} from './vocabulary'

export class EightChar {
  /** 1: from 23:00 on it is the next day; 2: the day changes at midnight. */
  private sect = 2

  constructor(private readonly lunar: Lunar) {}

  getLunar(): Lunar {
    return this.lunar
  }
  getSect(): number {
    return this.sect
  }
  setSect(sect: number): void {
    this.sect = sect === 1 ? 1 : 2
  }

  /** Gender 1 is male. Sect 2 counts the start of luck in minutes, any other in days and two-hour periods. */
  getYun(gender: number, sect = 1): Yun {
    return new Yun(this.lunar, gender, sect)
  }

  getYear(): Pillar {
    return this.lunar.getYearInGanZhiExact()
  }
  getMonth(): Pillar {
    return this.lunar.getMonthInGanZhiExact()
  }
  getDay(): Pillar {
    return this.sect === 2 ? this.lunar.getDayInGanZhiExact2() : this.lunar.getDayInGanZhiExact()
  }
  getTime(): Pillar {
    return this.lunar.getTimeInGanZhi()
  }

  getYearGan(): Stem {
    return this.getYear()[0]
  }
  getMonthGan(): Stem {
    return this.getMonth()[0]
  }
  getDayGan(): Stem {
    return this.getDay()[0]
  }
  getTimeGan(): Stem {
    return this.getTime()[0]
  }
  getYearZhi(): Branch {
    return this.getYear()[1]
  }
  getMonthZhi(): Branch {
    return this.getMonth()[1]
  }
  getDayZhi(): Branch {
    return this.getDay()[1]
  }
  getTimeZhi(): Branch {
    return this.getTime()[1]
  }

  /** The elements of stem and branch: 木水 for 甲子. */
  getYearWuXing(): string {
    return elementsOf(this.getYear())
  }
  getMonthWuXing(): string {
    return elementsOf(this.getMonth())
  }
  getDayWuXing(): string {
    return elementsOf(this.getDay())
  }
  getTimeWuXing(): string {
    return elementsOf(this.getTime())
  }

  getYearNaYin(): string {
    return naYin(this.getYear())
  }
  getMonthNaYin(): string {
    return naYin(this.getMonth())
  }
  getDayNaYin(): string {
    return naYin(this.getDay())
  }
  getTimeNaYin(): string {
    return naYin(this.getTime())
  }

  getYearXunKong(): string {
    return LunarUtil.getXunKong(this.getYear())
  }
  getMonthXunKong(): string {
    return LunarUtil.getXunKong(this.getMonth())
  }
  getDayXunKong(): string {
    return LunarUtil.getXunKong(this.getDay())
  }
  getTimeXunKong(): string {
    return LunarUtil.getXunKong(this.getTime())
  }

  /** The hidden stems, the main one first. */
  getYearHideGan(): readonly Stem[] {
    return HIDDEN_STEMS[this.getYearZhi()]
  }
  getMonthHideGan(): readonly Stem[] {
    return HIDDEN_STEMS[this.getMonthZhi()]
  }
  getDayHideGan(): readonly Stem[] {
    return HIDDEN_STEMS[this.getDayZhi()]
  }
  getTimeHideGan(): readonly Stem[] {
    return HIDDEN_STEMS[this.getTimeZhi()]
  }

  getYearShiShenGan(): string {
    return tenGod(this.getDayGan(), this.getYearGan())
  }
  getMonthShiShenGan(): string {
    return tenGod(this.getDayGan(), this.getMonthGan())
  }
  getTimeShiShenGan(): string {
    return tenGod(this.getDayGan(), this.getTimeGan())
  }

  /** The ten gods of a branch are those of its hidden stems. */
  getShiShenZhi(branch: Branch): string[] {
    return HIDDEN_STEMS[branch].map(stem => tenGod(this.getDayGan(), stem))
  }
  getYearShiShenZhi(): string[] {
    return this.getShiShenZhi(this.getYearZhi())
  }
  getMonthShiShenZhi(): string[] {
    return this.getShiShenZhi(this.getMonthZhi())
  }
  getDayShiShenZhi(): string[] {
    return this.getShiShenZhi(this.getDayZhi())
  }
  getTimeShiShenZhi(): string[] {
    return this.getShiShenZhi(this.getTimeZhi())
  }

  /** Conception: the next stem and the third branch after the birth month's. */
  getTaiYuan(): Pillar {
    return pillarOf(this.lunar.monthGanIndexExact + 1, this.lunar.monthZhiIndexExact + 3)
  }
  getTaiYuanNaYin(): string {
    return naYin(this.getTaiYuan())
  }
  /** Breath: the partners of the day's stem and branch. */
  getTaiXi(): Pillar {
    const { lunar, sect } = this
    return sect === 2
      ? pillarOf(stemPartner(lunar.dayGanIndexExact2), branchPartner(lunar.dayZhiIndexExact2))
      : pillarOf(stemPartner(lunar.dayGanIndexExact), branchPartner(lunar.dayZhiIndexExact))
  }

  /** Life palace: month and hour, both counted from 寅 = 1, are taken from 14 or from 26. */
  getMingGong(): Pillar {
    return this.palace(14 - this.monthFromYin() - (modulo(this.lunar.timeZhiIndex - 2, 12) + 1))
  }
  getMingGongNaYin(): string {
    return naYin(this.getMingGong())
  }
  /** Body palace: the month counted from 寅 and the hour counted from 子 are added. */
  getShenGong(): Pillar {
    return this.palace(this.monthFromYin() + this.lunar.timeZhiIndex + 1)
  }
  getShenGongNaYin(): string {
    return naYin(this.getShenGong())
  }
  private monthFromYin(): number {
    return modulo(this.lunar.monthZhiIndexExact - 2, 12) + 1
  }
  /** The branch at that place (寅 = 1) with the stem that its month has in the birth year. */
  private palace(place: number): Pillar {
    const branch = modulo(place + 1, 12)
    return pillarOf(monthStem(this.lunar.yearGanIndexExact, branch), branch)
  }

  toString(): string {
    return `${this.getYear()} ${this.getMonth()} ${this.getDay()} ${this.getTime()}`
  }
}
