/** The methods by which a plate is laid. Notes, preferences and casts hold the number of a choice, the first being 0. */
export interface QiMenMethod {
  readonly label: string
  readonly choices: readonly string[]
  /** Keeps the choice for new charts or, where charts have no field for it, for all. */
  readonly preference: 'qmDingPanType' | 'qmDingJuType' | 'qmShenShaType' | 'qmLiujiaZhifuType'
  readonly field?: 'LiuRenGuirenType' | 'LiuRenShehaiType'
}

export const QIMEN_METHODS = {
  plate: {
    label: '盘式：',
    choices: ['转盘', '飞盘'],
    preference: 'qmDingPanType',
    field: 'LiuRenGuirenType',
  },
  ju: {
    label: '定局：',
    choices: ['拆补', '置润', '茅山', '阴盘'],
    preference: 'qmDingJuType',
    field: 'LiuRenShehaiType',
  },
  spirits: {
    label: '神煞：',
    choices: ['自动', '仅白虎玄武', '仅勾陈朱雀'],
    preference: 'qmShenShaType',
  },
  lodging: {
    label: '六甲值符寄宫：',
    choices: ['寄六仪', '寄戊宫'],
    preference: 'qmLiujiaZhifuType',
  },
} as const satisfies Readonly<Record<string, QiMenMethod>>
