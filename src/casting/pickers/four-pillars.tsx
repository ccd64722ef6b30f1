/** Four pillars to be chosen by hand. The stems of month and hour follow from the year's and the day's. */
import { BRANCHES, type BranchIndex, hourStem, monthStem, STEMS } from '../../calendar'
import { MyTheme } from '../../ui'
import styles from './four-pillars.module.css'
import { openDiZhiPicker, openGanZhiPicker } from './stem-branch-pickers'

/** Stem and branch of the year, month, day and hour, as indexes. */
export type PillarIndexes = readonly number[]

const PILLARS = [
  { label: '年柱', title: '年柱', isWhole: true },
  { label: '月柱', title: '月支', isWhole: false },
  { label: '日柱', title: '日柱', isWhole: true },
  { label: '时柱', title: '时支', isWhole: false },
] as const

export function FourPillars(props: {
  readonly pillars: PillarIndexes
  readonly onChange: (pillars: PillarIndexes) => void
}) {
  const { pillars, onChange } = props

  const edit = async (pillar: number): Promise<void> => {
    const { title, isWhole } = PILLARS[pillar]
    const stem = pillars[pillar * 2]
    const branch = pillars[pillar * 2 + 1]
    if (isWhole) {
      const picked = await openGanZhiPicker(title, stem, branch)
      if (picked) onChange(withPillar(pillars, pillar, picked.branchIndex, picked.stemIndex))
    } else {
      const picked = await openDiZhiPicker(title, branch)
      if (picked !== undefined) onChange(withPillar(pillars, pillar, picked))
    }
  }

  const button = (pillar: number, sign: string, color: string) => (
    <button type="button" className={styles.sign} style={{ color }} onClick={() => void edit(pillar)}>
      {sign}
    </button>
  )

  return (
    <div className={styles.pillars}>
      {PILLARS.map(({ label, isWhole }, pillar) => {
        const stem = STEMS[pillars[pillar * 2]]
        const branch = BRANCHES[pillars[pillar * 2 + 1]]
        const color = MyTheme.getGanColor(stem)
        return (
          <div key={label} className={styles.pillar} role="group" aria-label={label}>
            <span className={styles.label}>{label}</span>
            {isWhole ? (
              button(pillar, stem, color)
            ) : (
              <span className={styles.fixed} style={{ color }}>
                {stem}
              </span>
            )}
            {button(pillar, branch, MyTheme.getZhiColor(branch))}
          </div>
        )
      })}
    </div>
  )
}

/** Sets one pillar, 0 the year's to 3 the hour's, and derives the stem that depends on it. */
export function withPillar(
  pillars: PillarIndexes,
  pillar: number,
  branch: BranchIndex,
  stem = pillars[pillar * 2],
): PillarIndexes {
  const changed = [...pillars]
  changed[pillar * 2] = stem
  changed[pillar * 2 + 1] = branch
  if (pillar < 2) changed[2] = monthStem(changed[0], changed[3])
  else changed[6] = hourStem(changed[4], changed[7])
  return changed
}
