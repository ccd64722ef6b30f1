/** The board: twelve palaces around the birth's data. A tap on a palace shows all others from there. */
import { type CSSProperties, memo, useMemo } from 'react'
import { feel, useTheme } from '../../ui'
import { QuestionLine } from '../frame'
import { type PalaceCell, palaceCells, type StarColumn, selectedPalace } from './board'
import styles from './board-view.module.css'
import { CentreBox } from './centre-box'
import type { ZiweiProps } from './options'
import { PalaceInfo } from './palace-info'
import stars from './stars.module.css'

export function ZiweiBoard(props: ZiweiProps) {
  const { chart, switches, choices, view } = props
  const { isDark } = useTheme()
  const selected = selectedPalace(chart, choices.selected)
  const hasNumbers = switches.zwShowNumLevel
  const cells = useMemo(() => palaceCells(chart, selected, hasNumbers), [chart, selected, hasNumbers])
  return (
    <>
      <div className={`${stars.ranks} ${styles.board}`} data-dark={isDark || undefined}>
        <div className={styles.ring}>
          {cells.map(cell => (
            <button
              key={cell.palace.zhi}
              type="button"
              className={styles.palace}
              data-palace={cell.palace.zhi}
              aria-pressed={cell.isSelected}
              onClick={() => {
                feel()
                view.choose({ selected: cell.isSelected ? '' : cell.palace.zhi })
              }}
            >
              <Palace cell={cell} isFull={switches.zwShowFullPaipanInfo} />
            </button>
          ))}
          <CentreBox {...props} selected={selected} />
        </div>
      </div>
      {view.embedded ? (
        <PalaceInfo {...props} />
      ) : (
        <div className={styles.question}>
          <QuestionLine saver={view.saver} />
        </div>
      )}
    </>
  )
}

function Palace({ cell, isFull }: { readonly cell: PalaceCell; readonly isFull: boolean }) {
  const { palace, stars } = cell
  return (
    <>
      <span className={styles.stars} style={{ '--stars': Math.max(stars.length, 7) } as CSSProperties}>
        {stars.map(star => (
          <Star key={star.name} star={star} />
        ))}
        <span className={styles.chase}>
          {cell.isKin && <i data-mark="忌">宗</i>}
          {cell.chase && <i data-mark={cell.chase}>追</i>}
        </span>
      </span>
      {isFull && (
        <span className={styles.years}>
          <span>流年:{palace.liuNian.join()}</span>
          <span>小限:{palace.xiaoXian.join()}</span>
        </span>
      )}
      <span className={styles.foot}>
        <span className={styles.spirits}>
          <span>{palace.boShi}</span>
          <span>{palace.jiangQian}</span>
          <span>{palace.suiQian}</span>
        </span>
        <span className={styles.name}>
          <span className={styles.marks}>
            {cell.originMarks && <i>{cell.originMarks}</i>}
            {cell.derivedMarks && <i data-derived>{cell.derivedMarks}</i>}
          </span>
          <span className={styles.decade}>{palace.daXian.join('~')}</span>
          <span>
            <small>{cell.relation}</small>
            <b>{palace.gongName + (cell.isBody ? '-身' : '')}</b>
          </span>
        </span>
        <span className={styles.pillar}>
          <small>{palace.changSheng}</small>
          <span>{palace.gan}</span>
          <span>{palace.zhi}</span>
        </span>
      </span>
    </>
  )
}

const Star = memo(({ star: { name, rank, level, transformation } }: { readonly star: StarColumn }) => (
  <span className={styles.star}>
    <span data-rank={rank}>{name[0]}</span>
    <span data-rank={rank}>{name[1]}</span>
    <small>{level}</small>
    {transformation && (
      <>
        <i data-kind={transformation.kind}>{transformation.kind}</i>
        <b data-kind={transformation.kind}>{transformation.strength}</b>
      </>
    )}
  </span>
))
