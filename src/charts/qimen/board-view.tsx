/** The board: header, nine palaces with the ring around them, month general and people. */
import { type MouseEvent, memo, useMemo } from 'react'
import { type Note, wayOf } from '../../notes'
import { feel } from '../../ui'
import { DateChangeButton, PeopleLines } from '../frame'
import styles from './board-view.module.css'
import { HeaderView } from './header-view'
import { MonthGeneralButton } from './month-general-button'
import type { QiMenProps } from './options'
import { palaceAt } from './palace'
import { showPalaceHelp } from './palace-help'
import { PalaceView } from './palace-view'
import { type RingPlace, ringPlaces } from './ring'

const PALACE_KEYS = [...'492357816']

/** Four pillars that were chosen by hand have no hour before or after them. */
const canStep = (note: Note): boolean => wayOf(note) === 'exact' || wayOf(note) === 'live'

export function QiMenBoard(props: QiMenProps) {
  const { chart, switches, choices, view } = props
  const hasRing = switches.qmShowChuanRenView
  const palaces = useMemo(() => PALACE_KEYS.map(key => palaceAt(chart, key, switches)), [chart, switches])
  const ring = useMemo(() => (hasRing ? ringPlaces(chart.ring) : []), [chart, hasRing])

  const tap = ({ target }: MouseEvent) => {
    const palace = (target as Element).closest<HTMLElement>('[data-palace]')
    if (!palace) return
    const key = palace.dataset.palace!
    feel()
    view.choose({ selectedGong: choices.selectedGong === key ? '' : key })
    // Nothing but a stem stands in the centre of a turning plate.
    if (key === '5' && !chart.plate.isFlying) return
    const region = (target as Element).closest<HTMLElement>('[data-tab]')
    showPalaceHelp(view, chart, key, Number(region?.dataset.tab ?? 0))
  }
  return (
    <div className={styles.board} data-board>
      <HeaderView chart={chart} view={view} isColored={switches.qmShowWuXingColorView} />
      {switches.qmShowDateChageButton && canStep(view.note) && <DateChangeButton view={view} />}
      <div className={styles.plate} data-ring={hasRing || undefined} onClick={tap}>
        {PALACE_KEYS.map((key, index) => (
          <PalaceView
            key={key}
            name={key}
            palace={palaces[index]}
            isSelected={choices.selectedGong === key}
          />
        ))}
        {ring.map((place, earth) => (
          <RingView key={earth} earth={earth} place={place} />
        ))}
      </div>
      {hasRing && <MonthGeneralButton chart={chart} view={view} />}
      {chart.people.length > 0 && (
        <div className={styles.people}>
          <PeopleLines people={chart.people} />
        </div>
      )}
    </div>
  )
}

/** At the sides of the palaces it reads downwards. */
const RingView = memo(({ earth, place }: { readonly earth: number; readonly place: RingPlace }) => (
  <div
    className={styles.ring}
    data-earth={earth}
    data-upright={earth % 6 > 1 && earth % 6 < 5 ? true : undefined}
    style={{ gridArea: `r${earth}` }}
  >
    <b>
      {place.isSun && <span>☀️</span>}
      {place.heaven}
    </b>
    <span>{place.general}</span>
  </div>
))
