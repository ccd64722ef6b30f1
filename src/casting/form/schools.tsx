/** The input forms of Liu Ren, Bazi and Qi Men. */
import { BasePaipanInputWidget, CastButton } from './base-paipan-input-widget'
import { LIUREN_RULES, LiurenOptions } from './liuren-options'
import { exactTime, fourPillars, liveTime } from './methods'
import { FoldedOptions } from './options-area'
import type { FormProps, PaipanSchool, SchoolOption } from './school'

export const LIUREN: PaipanSchool = {
  isNatalChart: false,
  sunDateCityKey: 'lrSunDateCityKey',
  groupSelectedItemKey: 'lrGroupSelectedItem',
  PaiPan_Methods: [exactTime(0, 3), liveTime(2, 4), fourPillars(1)],
  usageEvent: 2,
  buildOptionsAreaView: LiurenOptions,
  getPaipanButtonView: CastButton,
  initData: form => form.readOptions(LIUREN_RULES),
}

const BAZI_SCHOOLS: readonly SchoolOption[] = [
  { choices: ['传统八字', '莫岑迥八字'], preference: 'bzLiuPai', field: 'LiuRenGuirenType' },
]

export const BAZI: PaipanSchool = {
  isNatalChart: true,
  sunDateCityKey: 'bzSunDateCityKey',
  groupSelectedItemKey: 'bzGroupSelectedItem',
  PaiPan_Methods: [exactTime(10, 13)],
  usageEvent: 4,
  buildOptionsAreaView: ({ form }: FormProps) => (
    <FoldedOptions form={form} title="八字流派：" options={BAZI_SCHOOLS} closesOnChoice />
  ),
  getPaipanButtonView: CastButton,
  resetPrivateData: form => {
    form.restorePlace()
    form.readOptions(BAZI_SCHOOLS)
  },
}

const QIMEN_RULES: readonly SchoolOption[] = [
  { label: '盘式：', choices: ['转盘', '飞盘'], preference: 'qmDingPanType', field: 'LiuRenGuirenType' },
  {
    label: '定局：',
    choices: ['拆补', '置润', '茅山', '阴盘'],
    preference: 'qmDingJuType',
    field: 'LiuRenShehaiType',
  },
  { label: '神煞：', choices: ['自动', '仅白虎玄武', '仅勾陈朱雀'], preference: 'qmShenShaType' },
  { label: '六甲直符寄宫：', choices: ['寄六仪', '寄戊宫'], preference: 'qmLiujiaZhifuType' },
]

export const QIMEN: PaipanSchool = {
  isNatalChart: false,
  sunDateCityKey: 'qmSunDateCityKey',
  groupSelectedItemKey: 'qmGroupSelectedItem',
  PaiPan_Methods: [exactTime(30, 33), liveTime(32, 34)],
  usageEvent: 3,
  buildOptionsAreaView: ({ form }: FormProps) => (
    <FoldedOptions form={form} title="其他设置：" options={QIMEN_RULES} />
  ),
  getPaipanButtonView: CastButton,
  initData: form => form.readOptions(QIMEN_RULES),
  resetPrivateData: form => form.restorePlace(),
}

export const LiurenPaipanInputWidget = () => <BasePaipanInputWidget school={LIUREN} />
export const BaziPaipanInputWidget = () => <BasePaipanInputWidget school={BAZI} />
export const QimenPaipanInputWidget = () => <BasePaipanInputWidget school={QIMEN} />
