/** A chart view whose board is still to come. Its notes can be read, written, filed and saved already. */
import type { Note, NoteText, School } from '../../notes'
import { BaseNoteWidget } from './base-note-widget'
import { QuietLine } from './board-area'
import type { ChartViewDefinition } from './definition'
import { THEME_ENTRY } from './menu'

const TEXTS: readonly NoteText[] = ['Title', 'PaipanAnswer', 'PaipanFeedback']

export function comingView(pageTitle: string, school: School, texts = TEXTS) {
  const definition: ChartViewDefinition<string> = {
    school,
    pageTitle,
    cast: () => pageTitle,
    Board: ComingBoard,
    switches: {},
    tabs: () => [{ title: '批注', page: 'notes' }],
    menu: [THEME_ENTRY],
    texts,
  }
  return ({ note }: { readonly note: Note }) => <BaseNoteWidget definition={definition} note={note} />
}

function ComingBoard({ chart }: { readonly chart: string }) {
  return <QuietLine>{chart}的盘面还在制作中</QuietLine>
}
