/** Opens a note in the view of its kind, and keeps the screen on while it is open. */
import { type ComponentType, type MouseEvent, useEffect } from 'react'
import { logger } from '../base'
import { DAY_SELECTION, type Note, PHENOLOGY, QUICK_NOTE, type School, schoolOf } from '../notes'
import { device } from '../platform'
import { leaveTextField, type OnDemand, onDemand } from '../ui'

interface NoteProps {
  readonly note: Note
}
type NoteView = ComponentType<NoteProps>

/** Each is loaded with the first note that it shows. */
const CHARTS: Readonly<Record<School, OnDemand<NoteProps>>> = {
  liuren: onDemand(async () => (await import('./coming-views')).LiurenWidget),
  bazi: onDemand(async () => (await import('./bazi')).BaziWidget),
  ziwei: onDemand(async () => (await import('./coming-views')).ZIWEIWidget),
  qimen: onDemand(async () => (await import('./coming-views')).QiMenWidget),
  liuyao: onDemand(async () => (await import('./coming-views')).LiuYaoWidget),
}

/** Notes without a chart. */
const PAGES: Readonly<Record<number, NoteView>> = {
  [QUICK_NOTE]: onDemand(async () => (await import('./plain')).NotePage),
  [DAY_SELECTION]: onDemand(async () => (await import('./plain')).ZeriPage),
  [PHENOLOGY]: onDemand(async () => (await import('./plain')).WuhouPage),
}

/** Types that nobody else knows are Liu Ren's, as are notes without one. */
export function viewOf(type: number | null): NoteView {
  return PAGES[type ?? 0] ?? CHARTS[schoolOf(type) ?? 'liuren']
}

/** Loads the view of a chart that is about to be cast. */
export function prepareChart(type: number): void {
  const school = schoolOf(type)
  if (school) CHARTS[school].prepare()
}

export function DetailPage({ note }: { readonly note: Note }) {
  useScreenKeptOn()
  const View = viewOf(note.PaipanType)
  // A tap beside a text field takes the keyboard away, and still reaches what lies there.
  const onClick = ({ target }: MouseEvent) => {
    if (target instanceof Element && !target.closest('[data-keeps-keyboard]')) leaveTextField()
  }
  return (
    <div onClick={onClick}>
      <View note={note} />
    </div>
  )
}

function useScreenKeptOn(): void {
  useEffect(() => {
    const keepOn = (on: boolean) => {
      device()
        .screen.keepOn(on)
        .catch(error => logger.debug('The screen cannot be kept on', error))
    }
    keepOn(true)
    return () => keepOn(false)
  }, [])
}
