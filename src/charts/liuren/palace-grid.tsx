/** The twelve palaces around a centre. A tap on one, or on a part of it, opens what the old books say of it. */
import { type MouseEvent, memo, type ReactNode, useMemo } from 'react'
import { branchIndex } from '../../calendar'
import { feel } from '../../ui'
import { type Line, Runs } from '../frame'
import type { LiurenChart } from './chart'
import type { LiurenProps } from './options'
import styles from './palace-grid.module.css'
import { type PalaceAspect, showPalace } from './palace-help'
import { type Palace, palacesOf } from './palaces'
import { PassageLine } from './passage-line'
import { passagesOf } from './passages'
import { bold, colored, general, hiddenStem } from './signs'

/** Row by row; the centre follows after 辰. */
const ORDER = [...'巳午未申辰酉卯戌寅丑子亥'].map(branchIndex)
const BEFORE_CENTRE = 5

export function PalaceGrid(
  props: LiurenProps & { readonly isCompact?: boolean; readonly children: ReactNode },
) {
  const { chart, switches, choices, isCompact = false } = props
  const palaces = useMemo(() => palacesOf(chart, choices.spiritCategory), [chart, choices.spiritCategory])
  const boxes = ORDER.map(index => (
    <LRGongBox
      key={index}
      chart={chart}
      palace={palaces[index]}
      isCompact={isCompact}
      isColored={switches.lrShowWuxingColor}
      showsStage={switches.lrShowRiChenChangSheng}
      showsOtherGeneral={switches.lrShowYinYangGuiRen}
      showsEarth={switches.lrShowDiPan && !isCompact}
    />
  ))
  return (
    <div className={styles.grid} data-compact={isCompact || undefined}>
      {boxes.slice(0, BEFORE_CENTRE)}
      <MainBox chart={chart} showsPassages={switches.lrShowTongDaoLine}>
        {props.children}
      </MainBox>
      {boxes.slice(BEFORE_CENTRE)}
    </div>
  )
}

interface BoxProps {
  readonly chart: LiurenChart
  readonly palace: Palace
  readonly isCompact: boolean
  readonly isColored: boolean
  readonly showsStage: boolean
  readonly showsOtherGeneral: boolean
  readonly showsEarth: boolean
}

const LRGongBox = memo((props: BoxProps) => {
  const { chart, palace, isCompact, isColored, showsStage } = props
  const open = ({ target }: MouseEvent) => {
    feel()
    const part = (target as Element).closest<HTMLElement>('[data-aspect]')
    showPalace(chart, palace, part?.dataset.aspect as PalaceAspect | undefined)
  }
  /** In the compact form the parts are too small to be told apart by a finger. */
  const part = (aspect: PalaceAspect, line: Line, isFramed = false) => (
    <span data-aspect={isCompact ? undefined : aspect} data-framed={isFramed || undefined}>
      <Runs line={line} />
    </span>
  )
  const signs = (
    <span className={styles.signs}>
      <span className={styles.other}>{props.showsOtherGeneral && palace.otherGeneral}</span>
      {part('general', [general(palace.general, isColored)])}
      {part('stem', [hiddenStem(palace.hiddenStem, isColored)])}
      {part('heaven', [bold(colored(palace.heaven, isColored, 'strong'))], palace.isVoidSeat)}
      {props.showsEarth && (
        <span className={styles.earth} data-aspect="earth">
          <span>{palace.trigram}</span>
          <b>{palace.earth}</b>
        </span>
      )}
    </span>
  )
  return (
    <button type="button" className={styles.palace} aria-label={`${palace.earth}宫`} onClick={open}>
      {isCompact ? (
        <>
          <span className={styles.marks}>{palace.marks.join('\n')}</span>
          {signs}
          {showsStage && (
            <span className={styles.stage}>
              <Runs line={[palace.stage]} />
            </span>
          )}
        </>
      ) : (
        <>
          <span className={styles.spirits}>
            {palace.spirits.map(spirit => (
              <span key={spirit.text}>
                <Runs line={[spirit]} />
              </span>
            ))}
          </span>
          <span className={styles.lower}>
            <span className={styles.facts}>
              <b>{palace.marks.join('')}</b>
              <span>{palace.relation}</span>
              {showsStage && (
                <span>
                  <Runs line={[palace.stage]} />
                </span>
              )}
            </span>
            {signs}
          </span>
        </>
      )}
    </button>
  )
})

/** Where a palace touches the centre, in quarters of its sides, from 子 to 亥. */
const ANCHORS = [
  [3, 4],
  [1, 4],
  [0, 4],
  [0, 3],
  [0, 1],
  [0, 0],
  [1, 0],
  [3, 0],
  [4, 0],
  [4, 1],
  [4, 3],
  [4, 4],
] as const

function MainBox(props: {
  readonly chart: LiurenChart
  readonly showsPassages: boolean
  readonly children: ReactNode
}) {
  return (
    <div className={styles.centre} data-centre>
      {props.showsPassages && (
        <svg className={styles.passages} viewBox="0 0 4 4" preserveAspectRatio="none" aria-hidden>
          {passagesOf(props.chart).map(({ from, to, weight }) => (
            <PassageLine key={from} from={ANCHORS[from]} to={ANCHORS[to]} weight={weight} />
          ))}
        </svg>
      )}
      {props.children}
    </div>
  )
}
