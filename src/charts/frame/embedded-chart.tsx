/** A board of another school on the page of a chart: it has a copy of the note, and saves nothing. */
import { useState } from 'react'
import type { Note } from '../../notes'
import { useBloc, useOwnBloc } from '../../ui'
import { BaseNoteWidgetState } from './base-note-widget-state'
import { BoardView } from './board-area'
import type { ChartViewDefinition } from './definition'

/** Give it another `key` when the note's moment has changed. */
export function EmbeddedChart<C, S extends string, X extends object>(props: {
  readonly definition: ChartViewDefinition<C, S, X>
  readonly note: Note
  /** In which the copy differs from the note: the chart type under which the other school reads it, its methods. */
  readonly changes: Partial<Note>
}) {
  const [note] = useState(() => Object.assign(props.note.copy(), props.changes))
  const view = useOwnBloc(() => new BaseNoteWidgetState(props.definition, note, { embedded: true }))
  return <BoardView view={view} state={useBloc(view)} />
}
