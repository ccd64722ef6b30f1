/** The header: moment, methods, pillars, ju and chiefs. */
import { memo } from 'react'
import { Runs } from '../frame'
import { juLines, pillarLines } from './header'
import styles from './header-view.module.css'
import { showMethods } from './method-dialog'
import { methodsText } from './methods'
import type { QiMenProps } from './options'

type Props = Pick<QiMenProps, 'chart' | 'view'> & { readonly isColored: boolean }

export const HeaderView = memo(({ chart, view, isColored }: Props) => (
  <div className={styles.header}>
    <div className={styles.row}>
      <span className={styles.date}>
        {view.note.getDateStr({ format: 2, tryUseSunDate: chart.isTrueSolar })}
        {chart.isTrueSolar && <small> (真太阳)</small>}
      </span>
      <button type="button" className={styles.methods} onClick={() => showMethods(view)}>
        {methodsText(view.note)}
      </button>
    </div>
    <div className={styles.row}>
      <div className={styles.pillars}>
        {pillarLines(chart, isColored).map((pillar, index) => (
          <span key={index} data-pillar>
            {pillar.map((run, place) => (
              <span key={place}>
                <Runs line={[run]} />
              </span>
            ))}
          </span>
        ))}
        {chart.liveBranch && <small>(活时:{chart.liveBranch})</small>}
      </div>
      <div className={styles.ju}>
        {juLines(chart, isColored).map((line, index) => (
          <span key={index}>
            <Runs line={line} />
          </span>
        ))}
      </div>
    </div>
  </div>
))
