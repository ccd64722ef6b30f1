/** What the notes list is searched by, and how a tap changes it. */

export interface NoteSearchCriteria {
  readonly searchText: string
  /** The code of a school, or -1 for all. */
  readonly noteType: number
  /** The "NotebookId" of the notebook, when one is chosen. */
  readonly notebookId?: string
}

/** In the order in which the search field offers them. */
export const NOTE_TYPES: readonly { readonly code: number; readonly label: string }[] = [
  { code: 0, label: '六壬' },
  { code: 1, label: '奇门' },
  { code: 2, label: '八字' },
  { code: 3, label: '紫微' },
  { code: 5, label: '六爻' },
  { code: 4, label: '随笔' },
]

/** Choosing what is chosen already takes the filter away. */
export function toggleNoteType(criteria: NoteSearchCriteria, code: number): NoteSearchCriteria {
  return { ...criteria, noteType: criteria.noteType === code ? -1 : code }
}

export function toggleNotebook(criteria: NoteSearchCriteria, notebookId: string): NoteSearchCriteria {
  return { ...criteria, notebookId: criteria.notebookId === notebookId ? undefined : notebookId }
}
