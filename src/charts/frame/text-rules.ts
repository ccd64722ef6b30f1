/** The texts that users write about a chart: how each is named, and how long it may be. */
import type { NoteText } from '../../notes'

export interface TextRules {
  readonly label: string
  readonly limit: number
  readonly hint: string
}

export const TEXT_RULES: Readonly<Record<NoteText, TextRules>> = {
  name: { label: '客户姓名', limit: 200, hint: '输入姓名' },
  Title: { label: '求测事情', limit: 200, hint: '输入占断事情' },
  PaipanAnswer: { label: '解盘断语', limit: 1024, hint: '输入断语、批注信息' },
  PaipanFeedback: { label: '后续反馈', limit: 1024, hint: '输入用户实际反馈' },
}
