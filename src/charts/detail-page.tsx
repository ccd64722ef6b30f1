/** Opens a note in the view of its kind, and keeps the screen on while it is open. */
import { type ComponentType, type MouseEvent, useEffect, useState } from 'react'
import { type JsonRecord, logger } from '../base'
import { DAY_SELECTION, Note, PHENOLOGY, QUICK_NOTE, type School, schoolOf, withDistricts } from '../notes'
import { device } from '../platform'
import { ErrorPage, leaveTextField, type OnDemand, onDemand } from '../ui'

interface NoteProps {
  readonly note: Note
}

const noteView = (load: () => Promise<ComponentType<NoteProps>>): OnDemand<NoteProps> =>
  onDemand(
    () => withDistricts(load()),
    props => <ErrorPage title="排盘" {...props} />,
  )

const CHARTS: Readonly<Record<School, OnDemand<NoteProps>>> = {
  liuren: noteView(async () => (await import('./liuren')).LiurenWidget),
  bazi: noteView(async () => (await import('./bazi')).BaziWidget),
  ziwei: noteView(async () => (await import('./ziwei')).ZIWEIWidget),
  qimen: noteView(async () => (await import('./qimen')).QiMenWidget),
  liuyao: noteView(async () => (await import('./liuyao')).LiuYaoWidget),
}

/** Notes without a chart. */
const PAGES: ReadonlyMap<number | null, OnDemand<NoteProps>> = new Map([
  [QUICK_NOTE, noteView(async () => (await import('./plain')).NotePage)],
  [DAY_SELECTION, noteView(async () => (await import('./plain')).ZeriPage)],
  [PHENOLOGY, noteView(async () => (await import('./plain')).WuhouPage)],
])

/** Types that nobody else knows are Liu Ren's, as are notes without one. */
export function viewOf(type: number | null): OnDemand<NoteProps> {
  return PAGES.get(type) ?? CHARTS[schoolOf(type) ?? 'liuren']
}

/** Loads a school's board ahead, so that the first chart is drawn as quickly as the later ones. */
export function prepareChart(school: School): void {
  CHARTS[school].prepare()
}

/** It is given the note in its JSON form, as the path carries it. */
export function DetailPage(props: { readonly note: JsonRecord }) {
  const [note] = useState(() => Note.fromJson(props.note))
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
