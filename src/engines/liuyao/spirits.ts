/** Where the twenty spirits (神煞) of a Liu Yao chart stand; the chart says from which stem or branch each is read. */
import { byBranch, byStem, byTriad, SPIRITS } from '../shared'

export const SPIRIT_TABLES = {
  // By stem
  tianYuanLu: SPIRITS.禄神,
  riLu: SPIRITS.禄神,
  yangRen: SPIRITS.羊刃,
  wenChang: SPIRITS.文昌,
  taiJiGuiRen: SPIRITS.太极贵人,
  /** 庚 goes with 辛 here, where the four pillars let it go with 甲 and 戊. */
  tianYiGuiRen: byStem('丑未 申子 酉亥 酉亥 丑未 申子 寅午 寅午 卯巳 卯巳'),

  // By the branch of the year
  tangFuGuoYin: byBranch('卯酉 辰戌 巳亥 子午 丑未 寅申 卯酉 辰戌 巳亥 子午 丑未 寅申'),

  // By the branch of the month
  tianYi: SPIRITS.天医,
  yueDeGuiRen: SPIRITS.月德贵人,
  tianDeGuiRen: byBranch('巽巳 庚申 丁未 坤申 壬亥 辛戌 乾亥 甲寅 癸丑 寅 丙巳 乙辰'),
  tianMa: byBranch('寅辰午申戌子寅辰午申戌子'),
  huangEn: byBranch('卯巳未酉亥丑卯巳未酉亥丑'),
  tianXi: SPIRITS.天喜,

  // By the branch of the day
  yiMa: SPIRITS.驿马,
  xianChi: SPIRITS.桃花,
  huaGai: SPIRITS.华盖,
  jiangXing: SPIRITS.将星,
  zaiSha: SPIRITS.灾煞,
  jieSha: SPIRITS.劫煞,
  mouXing: byTriad('戌辰未丑'),
}
