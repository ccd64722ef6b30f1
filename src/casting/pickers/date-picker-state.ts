/** What the date-time picker holds and does, apart from its drawing. */
import { addSeconds, type CivilTime, pillarOf, pillarsOfMoment, Solar } from '../../calendar'
import { device } from '../../platform'
import { type CommonPickerModel, DatePickerModel, LunarPickerModel } from './picker-models'

/** 0 solar wheels, 1 lunar wheels, 2 four pillars. */
export type PickerMode = 0 | 1 | 2

const MIN_TIME: CivilTime = { year: 1, month: 1, day: 1, hour: 0, minute: 0, second: 0 }
const MAX_TIME: CivilTime = { year: 5000, month: 12, day: 30, hour: 0, minute: 0, second: 0 }

export class DatePickerState {
  mode: PickerMode
  /** While the pillars are edited it keeps the moment that was shown before. */
  pickerModel: CommonPickerModel
  /** Stem and branch of the year, month, day and hour. */
  sizhuInit: readonly number[]

  constructor(currentTime: CivilTime, lunarPicker: 0 | 1) {
    this.mode = lunarPicker
    this.pickerModel = this.#modelOf(currentTime)
    this.sizhuInit = pillarsOfMoment(currentTime, lateHourStaysToday())
  }

  onLunarChange(mode: PickerMode): void {
    this.mode = mode
    this.#show(this.pickerModel.finalTime)
  }

  resetNowDateByLunarType(): void {
    this.#show(device().clock.civil())
  }

  /** Takes a moment typed as twelve digits. Gives what is wrong with the text, if anything. */
  searchTime(text: string): string | undefined {
    if (text.length !== 12) return '请输入完整的12位时间，格式为YYYYMMDDHHmm'
    const match = /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)$/.exec(text)
    if (!match) return '时间格式不正确！'
    const [year, month, day, hour, minute] = match.slice(1).map(Number)
    this.pickerModel = this.#modelOf(carryOver(year!, month!, day!, hour!, minute!))
    return undefined
  }

  /** The moments since 1700 that bear the pillars, the newest first. */
  findMoments(): readonly CivilTime[] {
    const staysToday = lateHourStaysToday()
    const [year, month, day, hour] = this.pillars
    return Solar.fromBaZi(year!, month!, day!, hour!, staysToday ? 2 : 1)
      .map(nextWholeMinute)
      .filter(moment => pillarsOfMoment(moment, staysToday).join() === this.sizhuInit.join())
      .reverse()
  }

  get pillars(): readonly string[] {
    const signs = this.sizhuInit
    return [0, 2, 4, 6].map(place => pillarOf(signs[place], signs[place + 1]))
  }

  #show(time: CivilTime): void {
    this.sizhuInit = pillarsOfMoment(time, lateHourStaysToday())
    this.pickerModel = this.#modelOf(time)
  }

  #modelOf(time: CivilTime): CommonPickerModel {
    return new (this.mode === 1 ? LunarPickerModel : DatePickerModel)(time, MAX_TIME, MIN_TIME)
  }
}

const lateHourStaysToday = (): boolean => device().preferences.getBool('isWanZiShiToday') ?? false

/** Notes keep no seconds: the minute in which a solar term begins would still bear the pillars of the month before. */
const nextWholeMinute = (moment: Solar): CivilTime => addSeconds(moment, (60 - moment.second) % 60)

/** What is too much for a unit goes over to the next larger one: month 13 is January, 30 February is in March. */
function carryOver(year: number, month: number, day: number, hour: number, minute: number): CivilTime {
  const months = year * 12 + month - 1
  const date = { year: Math.floor(months / 12), month: (months % 12) + 1, day }
  return addSeconds({ ...date, hour, minute, second: 0 }, 0)
}
