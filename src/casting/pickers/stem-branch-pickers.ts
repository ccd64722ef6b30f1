/** The pickers of one pillar and of one branch. */
import { BRANCHES, type BranchIndex, isYang, STEMS, type StemIndex } from '../../calendar'
import { openModalPicker, type PickerRow } from './modal-picker'

export interface PillarChoice {
  readonly stemIndex: StemIndex
  readonly branchIndex: BranchIndex
}

/** Each stem goes with the six branches of its own polarity: the sixty pairs and no others. */
export const branchesOfStem = (stem: StemIndex): readonly BranchIndex[] =>
  BRANCHES.map((_, branch) => branch).filter(branch => isYang(branch) === isYang(stem))

/** Opens on the present pillar; gives nothing when the user cancels. */
export async function openGanZhiPicker(
  title: string,
  stemIndex: StemIndex,
  branchIndex?: BranchIndex,
): Promise<PillarChoice | undefined> {
  const start = Math.max(0, branchesOfStem(stemIndex).indexOf(branchIndex ?? -1))
  const rows = STEMS.map(
    (text, stem): PickerRow => ({
      text,
      marked: stem === stemIndex,
      children: branchesOfStem(stem).map((branch, place) => ({
        text: BRANCHES[branch],
        marked: stem === stemIndex && place === start,
      })),
    }),
  )
  const picked = await openModalPicker(rows, {
    title,
    selecteds: [stemIndex, start],
    labels: ['天干', '地支'],
  })
  if (!picked) return undefined
  const [stem, place] = picked as [number, number]
  return { stemIndex: stem, branchIndex: branchesOfStem(stem)[place] }
}

/** Opens on the present branch, or on 子 without one; gives nothing when the user cancels. */
export async function openDiZhiPicker(
  title: string,
  branchIndex?: BranchIndex,
): Promise<BranchIndex | undefined> {
  const rows = BRANCHES.map((text, branch): PickerRow => ({ text, marked: branch === branchIndex }))
  const picked = await openModalPicker(rows, { title, selecteds: [branchIndex ?? 0], labels: ['地支'] })
  return picked?.[0]
}
