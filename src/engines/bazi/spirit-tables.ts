/** Where the spirits of the four pillars stand, seen from a stem, a branch, an element or a season. */
import { branchAt, branchIndex, type Table } from '../../calendar'
import { byBranch, byDistance, byElement, bySeason, byStem, byTriad, SPIRITS } from '../shared'

const YANG_REN = SPIRITS.羊刃
/** The blade that flies stands opposite the blade of the sheep. */
const FEI_REN: Table = Object.fromEntries(
  Object.entries(YANG_REN).map(([stem, branch]) => [stem, branchAt(branchIndex(branch) + 6)]),
)

export const BaZiShenShaMap = {
  // By stem
  TAI_JI_GUI_REN: SPIRITS.太极贵人,
  TIAN_YI_GUI_REN: byStem('丑未 子申 酉亥 酉亥 丑未 子申 丑未 寅午 卯巳 卯巳'),
  FU_XING_GUI_REN: byStem('子寅 丑卯 子寅 亥 申 未 午 巳 辰 丑卯'),
  WEN_CHANG_GUI_REN: SPIRITS.文昌,
  TIAN_CHU_GUI_REN: byStem('巳午巳午申酉亥子寅卯'),
  HONG_YAN_SHA: byStem('午申寅未辰辰戌酉子申'),
  GUO_YIN: byStem('戌亥丑寅丑寅辰巳未申'),
  JIN_YU: byStem('辰巳未申未申戌亥丑寅'),
  YANG_REN,
  FEI_REN,
  LIU_XIA: byStem('酉戌未申巳午辰卯亥寅'),
  LU_SHEN: SPIRITS.禄神,

  // By branch
  YI_MA: SPIRITS.驿马,
  JIE_SHA: SPIRITS.劫煞,
  JIANG_XING: SPIRITS.将星,
  TAO_HUA: SPIRITS.桃花,
  WANG_SHEN: byTriad('亥巳申寅'),
  HUA_GAI: SPIRITS.华盖,
  ZAI_SHA: SPIRITS.灾煞,
  DIAO_KE: byDistance(-2),
  PI_MA: byDistance(-3),
  SANG_MEN: byDistance(2),
  GOU_JIAO_SHA: byDistance(3),
  YUAN_CHEN_YANG_NAN: byDistance(7),
  YUAN_CHEN_YIN_NAN: byDistance(5),
  TIAN_XI: byBranch('酉申未午巳辰卯寅丑子亥戌'),
  HONG_LUAN: byBranch('卯寅丑子亥戌酉申未午巳辰'),
  GU_CHEN: bySeason('巳申亥寅'),
  SU_GUA: bySeason('丑辰未戌'),

  // By the branch of the month
  XUE_REN: byBranch('午子丑未寅申卯酉辰戌巳亥'),
  TIAN_YI: SPIRITS.天医,
  YUE_DE_GUI_REN: SPIRITS.月德贵人,
  TIAN_DE_GUI_REN: SPIRITS.天德贵人,
  DE_XIU_GUI_REN: byTriad('甲丙戊己辛壬癸 丙丁戊癸 乙庚辛 甲乙丁壬'),
  TIAN_SHE: bySeason('戊寅 甲午 戊申 甲子'),
  TIAN_ZHUAN: bySeason('乙卯 丙午 辛酉 壬子'),
  DI_ZHUAN: bySeason('辛卯 戊午 癸酉 丙子'),

  // By element or season
  XUE_TANG_LU_MING: byElement('亥寅申巳申'),
  CI_GUAN_LU_MING: byElement('寅巳亥申亥'),
  TONG_ZI_SHA: { 春: '寅子', 秋: '寅子', ...byElement('午卯 酉戌 辰巳 午卯 酉戌') } as Table,
  SI_FEI_RI: { 春: '庚申辛酉', 夏: '壬子癸亥', 秋: '甲寅乙卯', 冬: '丙午丁巳' } as Table,

  /** By the pillars of day and hour, which hold the branch of 禄 between them. */
  GONG_LU: { 癸亥癸丑: '子', 癸丑癸亥: '子', 丁巳丁未: '午', 己未己巳: '午', 戊辰戊午: '巳' } as Table,

  // Days
  SHI_E_DA_BAI: '甲辰 乙巳 丙申 丁亥 戊戌 己丑 庚辰 辛巳 壬申 癸亥'.split(' '),
  YIN_CHA_YANG_CUO: '丙午 丙子 丁未 丁丑 戊申 戊寅 辛酉 辛卯 壬戌 壬辰 癸巳 癸亥'.split(' '),
  LIU_XIU_RI: '丙午 丁未 戊子 戊午 己丑 己未'.split(' '),
  SHI_LING_RI: '甲辰 乙亥 丙辰 丁酉 戊午 庚戌 庚寅 辛亥 壬寅 癸未'.split(' '),
  KUI_GANG_RI: '戊戌 庚辰 庚戌 壬辰'.split(' '),
  BA_ZHUAN_RI: '甲寅 乙卯 丁未 戊戌 己未 庚申 辛酉 癸丑'.split(' '),
  JIU_CHOU_RI: '丁酉 戊子 戊午 己卯 己酉 辛卯 辛酉 壬子 壬午'.split(' '),
  GU_LUAN_SHA: '甲寅 乙巳 丙午 丁巳 戊午 戊申 辛亥 壬子'.split(' '),
}
