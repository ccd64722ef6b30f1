/** Tables of spirits on which the schools agree. Where a school has a custom of its own, its folder says so. */
import { byBranch, byDistance, bySeason, byStem, byTriad } from './tables'

export const SPIRITS = {
  /** By stem. */
  禄神: byStem('寅卯巳午巳午申酉亥子'),
  羊刃: byStem('卯寅午巳午巳酉申子亥'),
  文昌: byStem('巳午申酉申酉亥子寅卯'),
  太极贵人: byStem('子午 子午 卯酉 卯酉 辰戌丑未 辰戌丑未 寅亥 寅亥 巳申 巳申'),

  /** By the branch of the year or the day. */
  驿马: byTriad('寅申亥巳'),
  桃花: byTriad('酉卯午子'),
  华盖: byTriad('辰戌丑未'),
  将星: byTriad('子午酉卯'),
  劫煞: byTriad('巳亥寅申'),
  灾煞: byTriad('午子卯酉'),

  /** By the branch of the month. */
  月德贵人: byTriad('壬丙庚甲'),
  天医: byDistance(-1),
  天喜: bySeason('戌丑辰未'),
  天德贵人: byBranch('巳庚丁申壬辛亥甲癸寅丙乙'),
}
