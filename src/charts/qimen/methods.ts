/** The methods by which a plate is laid. The first two belong to the chart, the others to all charts. */
import type { Note } from '../../notes'
import { device } from '../../platform'

interface Method {
  readonly label: string
  /** Keeps the method for new charts, or for all. */
  readonly preference: string
  readonly choices: readonly string[]
}

const PLATE: Method = { label: '盘式：', preference: 'qmDingPanType', choices: ['转盘', '飞盘'] }
const JU: Method = {
  label: '定局：',
  preference: 'qmDingJuType',
  choices: ['拆补', '置润', '茅山', '阴盘'],
}

export const METHODS: readonly Method[] = [
  PLATE,
  JU,
  { label: '神煞：', preference: 'qmShenShaType', choices: ['自动', '仅白玄', '仅勾雀'] },
  { label: '六甲值符寄宫：', preference: 'qmLiujiaZhifuType', choices: ['寄六仪', '寄戊宫'] },
]

/** What a note lacks, or holds of another school, counts as the first choice. */
export function methodsOf({ LiuRenGuirenType, LiuRenShehaiType }: MethodFields) {
  const ju = LiuRenShehaiType ?? 0
  return { dingPan: (LiuRenGuirenType ?? 0) > 0 ? 1 : 0, dingJu: ju in JU.choices ? ju : 0 }
}

type MethodFields = Pick<Note, 'LiuRenGuirenType' | 'LiuRenShehaiType'>

/** 转盘 - 拆补 */
export function methodsText(note: MethodFields): string {
  const { dingPan, dingJu } = methodsOf(note)
  return `${PLATE.choices[dingPan]} - ${JU.choices[dingJu]}`
}

/** The choice of each method, in the order of `METHODS`. */
export function chosenMethods(note: MethodFields): number[] {
  const { dingPan, dingJu } = methodsOf(note)
  return [dingPan, dingJu, ...METHODS.slice(2).map(({ preference }) => stored(preference))]
}

export function keepMethods(note: Note, chosen: readonly number[]): void {
  ;[note.LiuRenGuirenType, note.LiuRenShehaiType] = chosen
  METHODS.forEach(({ preference }, index) => {
    device().preferences.set(preference, chosen[index])
  })
}

/** As a new chart has them: for a chart of another school that is read as one of Qi Men. */
export const usualMethods = (): MethodFields => ({
  LiuRenGuirenType: stored(PLATE.preference),
  LiuRenShehaiType: stored(JU.preference),
})

const stored = (preference: string): number => device().preferences.getInt(preference) ?? 0
