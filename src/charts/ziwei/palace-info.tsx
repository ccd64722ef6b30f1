/** The page that explains the selected palace. */
import { loadZiweiTexts } from '../../engines/ziwei'
import { LoadedView, useLoaded, useTheme } from '../../ui'
import { selectedPalace } from './board'
import type { ZiweiProps } from './options'
import styles from './palace-info.module.css'
import { palaceLines } from './palace-lines'
import stars from './stars.module.css'

export function PalaceInfo({ chart, choices }: ZiweiProps) {
  const texts = useLoaded(loadZiweiTexts)
  const { isDark } = useTheme()
  const selected = selectedPalace(chart, choices.selected)
  if (!selected) return <p className={styles.none}>未选择宫位</p>
  return (
    <div className={`${stars.ranks} ${styles.info}`} data-dark={isDark || undefined}>
      <LoadedView {...texts} onRetry={texts.reload}>
        {loaded =>
          palaceLines(chart.pan, selected, loaded).map(({ label, text, rank }, index) => (
            <p key={index}>
              <b data-rank={rank}>{label}</b>
              {text}
            </p>
          ))
        }
      </LoadedView>
    </div>
  )
}
