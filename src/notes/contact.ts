/** A person whom a chart concerns. */
import { type JsonRecord, RecordReader } from '../base'

/**
 * A new field has to be added in three places, the declaration, `fromJson` and `toJson`; one left
 * out of either method is dropped on that way without a compile error.
 */
export class Contact {
  id: string | null = null
  name: string | null = null
  /** 1 = male, 0 = female. */
  gender = 1
  /** The birth moment as it was entered. */
  year: number | null = null
  month: number | null = null
  day: number | null = null
  hour: number | null = null
  qq: string | null = null
  wechat: string | null = null
  phone: string | null = null

  static fromJson(source: unknown, name = 'Contact'): Contact {
    const reader = new RecordReader(source, name)
    // Assigning onto a new instance keeps the prototype, so the result still has `toJson`, which a
    // plain object literal would lack.
    return Object.assign(new Contact(), {
      id: reader.text('id', null),
      name: reader.text('name', null),
      gender: reader.integer('gender', 1),
      year: reader.integer('year', null),
      month: reader.integer('month', null),
      day: reader.integer('day', null),
      hour: reader.integer('hour', null),
      qq: reader.text('qq', null),
      wechat: reader.text('wechat', null),
      phone: reader.text('phone', null),
    })
  }

  /**
   * `JSON.stringify` calls this by its name, also for a contact nested in another object. Fields
   * that are null stay in the output as null.
   */
  toJson(): JsonRecord {
    const { id, name, gender, year, month, day, hour, qq, wechat, phone } = this
    return { id, name, gender, year, month, day, hour, qq, wechat, phone }
  }
}
