/** What the notes list is searched by, and how a tap changes it. */

export interface NoteSearchCriteria {
  readonly searchText: string
  /** The code of a `NoteType`, or -1 for all. */
  readonly noteType: number
  /** The "NotebookId" of the notebook, when one is chosen. */
  readonly notebookId?: string
}

export interface NoteType {
  readonly code: number
  readonly label: string
}

/** Choosing what is chosen already takes the filter away. */
export function toggleNoteType(criteria: NoteSearchCriteria, code: number): NoteSearchCriteria {
  return { ...criteria, noteType: criteria.noteType === code ? -1 : code }
}

export function toggleNotebook(criteria: NoteSearchCriteria, notebookId: string): NoteSearchCriteria {
  return { ...criteria, notebookId: criteria.notebookId === notebookId ? undefined : notebookId }
}
