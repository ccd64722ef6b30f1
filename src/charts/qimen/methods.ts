/** The methods of a chart. The first two belong to the chart, the others to all charts. */
import { QIMEN_METHODS, type QiMenMethod } from '../../engines/qimen'
import { preferences } from '../../local'
import type { Note } from '../../notes'

const { plate, ju, spirits, lodging } = QIMEN_METHODS

/** As the sheet over the board offers them, which has no room for long words. */
export const METHODS: readonly QiMenMethod[] = [
  plate,
  ju,
  { ...spirits, choices: ['自动', '仅白玄', '仅勾雀'] },
  lodging,
]

/** What a note lacks, or holds of another school, counts as the first choice. */
export function methodsOf({ LiuRenGuirenType, LiuRenShehaiType }: MethodFields) {
  const dingJu = LiuRenShehaiType ?? 0
  return { dingPan: (LiuRenGuirenType ?? 0) > 0 ? 1 : 0, dingJu: dingJu in ju.choices ? dingJu : 0 }
}

type MethodFields = Pick<Note, 'LiuRenGuirenType' | 'LiuRenShehaiType'>

/** 转盘 - 拆补 */
export function methodsText(note: MethodFields): string {
  const { dingPan, dingJu } = methodsOf(note)
  return `${plate.choices[dingPan]} - ${ju.choices[dingJu]}`
}

/** The choice of each method, in the order of `METHODS`. */
export function chosenMethods(note: MethodFields): number[] {
  const { dingPan, dingJu } = methodsOf(note)
  return [dingPan, dingJu, ...METHODS.slice(2).map(({ preference }) => stored(preference))]
}

export function keepMethods(note: Note, chosen: readonly number[]): void {
  ;[note.LiuRenGuirenType, note.LiuRenShehaiType] = chosen
  METHODS.forEach(({ preference }, index) => {
    preferences().set(preference, chosen[index])
  })
}

/** As a new chart has them: for a chart of another school that is read as one of Qi Men. */
export const usualMethods = (): MethodFields => ({
  LiuRenGuirenType: stored(plate.preference),
  LiuRenShehaiType: stored(ju.preference),
})

const stored = (preference: QiMenMethod['preference']): number => preferences().getInt(preference) ?? 0
