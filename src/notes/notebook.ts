/** Notebooks and tags as the notes server sends them, and the criteria by which the notes list filters. */
import { field, type JsonRecord, type RecordOf, RecordReader, recordType } from '../base'
import { type CivilTime, compareMoments, parseIsoText } from '../calendar'
import { NOTE_TYPE_FILTERS } from './paipan-type'

/** Members that the server left out are null. */
export const Notebook = recordType('Notebook', {
  NotebookId: field.text('NotebookId', null),
  /** The server's ordering number. */
  Seq: field.integer('Seq', null),
  Title: field.text('Title', null),
  Usn: field.integer('Usn', null),
  IsDeleted: field.truth('IsDeleted', null),
  CreatedTime: field.text('CreatedTime', null),
})
export type Notebook = RecordOf<typeof Notebook>

export const TagBean = recordType('TagBean', {
  Usn: field.integer('Usn', null),
  TagId: field.text('TagId', null),
  UserId: field.text('UserId', null),
  Tag: field.text('Tag', null),
  CreatedTime: field.text('CreatedTime', null),
  UpdatedTime: field.text('UpdatedTime', null),
  IsDeleted: field.truth('IsDeleted', null),
})
export type TagBean = RecordOf<typeof TagBean>

/** Oldest first; a notebook without a readable creation time comes before all others. */
export function compareCreation(a: Notebook, b: Notebook): number {
  return compareMoments(createdAt(a), createdAt(b))
}

const BEFORE_ALL: CivilTime = { year: -1, month: 11, day: 30, hour: 0, minute: 0, second: 0 }

function createdAt({ CreatedTime }: Notebook): CivilTime {
  // The server names a zone in some times; within one account it is always the same.
  return parseIsoText((CreatedTime ?? '').replace(/(Z|[+-]\d\d:?\d\d)$/, '')) ?? BEFORE_ALL
}

/** What a note may hold in place of a "NotebookId" when it is filed nowhere. */
export const NOT_FILED = '-1'

/** How menus and forms remember a choice: its label and what the label stands for. */
export interface NotebookUiItem {
  readonly Title: string | null
  readonly Data: Notebook | TagBean | JsonRecord | null
}

export const NotebookUiItem = {
  fromJson(source: unknown): NotebookUiItem {
    const reader = new RecordReader(source, 'NotebookUiItem')
    return { Title: reader.text('Title', null), Data: reader.record('Data', readChoice, null) }
  },
  toJson: ({ Title, Data }: NotebookUiItem): JsonRecord => ({ Title, Data }),
}

function readChoice(source: unknown, name: string): Notebook | TagBean | JsonRecord {
  const keys = new RecordReader(source, name)
  if (keys.has('NotebookId')) return Notebook.fromJson(source, name)
  return keys.has('Tag') ? TagBean.fromJson(source, name) : (source as JsonRecord)
}

export class SearchParam {
  searchText: string
  /** The code of a `NoteTypeFilter`, -1 for all notes. */
  noteType: number
  notebook: Notebook | null

  constructor({ searchText = '', noteType = -1, notebook = null }: Partial<SearchParamFields> = {}) {
    this.searchText = searchText
    this.noteType = noteType
    this.notebook = notebook
  }

  isSearchState(): boolean {
    return this.searchText !== '' || this.noteType >= 0 || this.notebook !== null
  }

  copyWith(changes: Partial<SearchParamFields> = {}): SearchParam {
    return new SearchParam({ ...this, ...changes })
  }
}

export interface SearchParamFields {
  readonly searchText: string
  readonly noteType: number
  readonly notebook: Notebook | null
}

/** Whether a note of that type passes the filter; a filter that does not exist passes nothing. */
export function passesTypeFilter(noteType: number, paipanType: number | null): boolean {
  return noteType < 0 || NOTE_TYPE_FILTERS.some(({ code, fits }) => code === noteType && fits(paipanType))
}
