/** A board of another school on the page of a Bazi chart: it has a copy of the note, and saves nothing. */
import { useState } from 'react'
import { type Note, SCHOOLS } from '../../notes'
import { useBloc, useOwnBloc } from '../../ui'
import { BaseNoteWidgetState } from './base-note-widget-state'
import { BoardView } from './board-area'
import type { ChartViewDefinition } from './definition'

/** Bazi charts of a clock time, by the sun's date and by the moon's: other schools have types for both, with equal units. */
const BY_CLOCK: ReadonlySet<number | null> = new Set([10, 13])

interface EmbeddedProps<C, S extends string, X extends object> {
  readonly definition: ChartViewDefinition<C, S, X>
  readonly note: Note
  /** Whatever else the other school reads in its own way, such as the methods of its chart. */
  readonly changes?: Partial<Note>
}

/** Is cast anew when the note's moment has changed. */
export const EmbeddedChart = <C, S extends string, X extends object>(props: EmbeddedProps<C, S, X>) => (
  <OfOneMoment key={props.note.PaipanTypeDate.join()} {...props} />
)

function OfOneMoment<C, S extends string, X extends object>(props: EmbeddedProps<C, S, X>) {
  const { definition, changes } = props
  const [note] = useState(() => {
    const copy = props.note.copy()
    const type = copy.PaipanType
    if (BY_CLOCK.has(type)) copy.PaipanType = SCHOOLS[definition.school].typeTens * 10 + (type! % 10)
    return Object.assign(copy, changes)
  })
  const view = useOwnBloc(() => new BaseNoteWidgetState(definition, note, { embedded: true }))
  return <BoardView view={view} state={useBloc(view)} />
}
