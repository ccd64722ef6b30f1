/** Opens a note in the view of its kind, and keeps the screen on while it is open. */
import { type ComponentType, lazy, type MouseEvent, Suspense, useEffect } from 'react'
import { logger } from '../base'
import { DAY_SELECTION, type Note, PHENOLOGY, QUICK_NOTE, type School, schoolOf } from '../notes'
import { device } from '../platform'
import { leaveTextField, Page } from '../ui'

type NoteView = ComponentType<{ readonly note: Note }>

/** Each is loaded with the first note that it shows. */
const CHARTS: Readonly<Record<School, NoteView>> = {
  liuren: lazy(async () => ({ default: (await import('./coming-views')).LiurenWidget })),
  bazi: lazy(async () => ({ default: (await import('./bazi')).BaziWidget })),
  ziwei: lazy(async () => ({ default: (await import('./coming-views')).ZIWEIWidget })),
  qimen: lazy(async () => ({ default: (await import('./coming-views')).QiMenWidget })),
  liuyao: lazy(async () => ({ default: (await import('./coming-views')).LiuYaoWidget })),
}

/** Notes without a chart. */
const PAGES: Readonly<Record<number, NoteView>> = {
  [QUICK_NOTE]: comingPage('随笔'),
  [DAY_SELECTION]: comingPage('择日'),
  [PHENOLOGY]: comingPage('物候'),
}

/** Types that nobody else knows are Liu Ren's, as are notes without one. */
export function viewOf(type: number | null): NoteView {
  return PAGES[type ?? 0] ?? CHARTS[schoolOf(type) ?? 'liuren']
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
      <Suspense>
        <View note={note} />
      </Suspense>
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

function comingPage(title: string): NoteView {
  return () => <Page title={title}>{null}</Page>
}
