/** Chart views whose boards are still to come. Their notes can be read, written, filed and saved already. */
import type { Note, NoteText } from '../notes'
import { BaseNoteWidget, type ChartViewDefinition, QuietLine, THEME_ENTRY } from './frame'

const TEXTS: readonly NoteText[] = ['Title', 'PaipanAnswer', 'PaipanFeedback']

function comingView(pageTitle: string, lastChatKey: string, texts = TEXTS) {
  const definition: ChartViewDefinition<string> = {
    pageTitle,
    cast: () => pageTitle,
    Board: ComingBoard,
    switches: {},
    tabs: () => [{ title: '批注', page: 'notes' }],
    menu: [THEME_ENTRY],
    texts,
    lastChatKey,
  }
  return ({ note }: { readonly note: Note }) => <BaseNoteWidget definition={definition} note={note} />
}

function ComingBoard({ chart }: { readonly chart: string }) {
  return <QuietLine>{chart}的盘面还在制作中</QuietLine>
}

export const LiurenWidget = comingView('大六壬', 'LR_LAST_CHAT_ID')
export const ZIWEIWidget = comingView('紫微斗数', 'ZW_LAST_CHAT_ID', ['name', ...TEXTS])
export const QiMenWidget = comingView('奇门遁甲', 'QM_LAST_CHAT_ID')
export const LiuYaoWidget = comingView('六爻排盘', 'LY_LAST_CHAT_ID')
