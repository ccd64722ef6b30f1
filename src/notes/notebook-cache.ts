/**
 * The notebooks and tags last received from the server, and the notebooks last chosen in menus and forms, all kept
 * in the preferences so that everything works offline.
 */
import { logger, type RecordType } from '../base'
import { type PreferenceOf, preferences } from '../local'
import { Notebook, NotebookUiItem, TagBean } from './notebook'
import type { SCHOOLS, School } from './schools'

const NOTEBOOKS = 'notebookData'
const TAGS = 'tagsData'

/** Where the notes list and the input forms remember their notebook. */
export type ChoiceKey =
  'menuSelectedItem' | 'snGroupSelectedItem' | (typeof SCHOOLS)[School]['groupSelectedItemKey']

export const cachedNotebooks = (): Notebook[] => readRecords(NOTEBOOKS, Notebook)
export const cacheNotebooks = (notebooks: readonly Notebook[]): void =>
  writeRecords(NOTEBOOKS, Notebook, notebooks)
export const cachedTags = (): TagBean[] => readRecords(TAGS, TagBean)
export const cacheTags = (tags: readonly TagBean[]): void => writeRecords(TAGS, TagBean, tags)

export function readNotebookChoice(key: ChoiceKey): NotebookUiItem | undefined {
  const text = preferences().getString(key)
  return text ? readEach(key, [text], text => NotebookUiItem.fromJson(JSON.parse(text)))[0] : undefined
}

/** The "NotebookId" of the notebook that was chosen there. */
export function chosenNotebookId(key: ChoiceKey): string | undefined {
  const chosen = readNotebookChoice(key)?.Data
  return chosen && 'NotebookId' in chosen && chosen.NotebookId ? String(chosen.NotebookId) : undefined
}

export function writeNotebookChoice(key: ChoiceKey, item: NotebookUiItem): void {
  preferences().set(key, JSON.stringify(NotebookUiItem.toJson(item)))
}

/** Lists of records are kept as lists of JSON texts. */
export function readRecords<T>(key: PreferenceOf<'texts'>, type: Pick<RecordType<T>, 'fromJson'>): T[] {
  const texts = preferences().getStringList(key) ?? []
  return readEach(key, texts, text => type.fromJson(JSON.parse(text)))
}

export function writeRecords<T>(
  key: PreferenceOf<'texts'>,
  type: Pick<RecordType<T>, 'toJson'>,
  records: readonly T[],
): void {
  preferences().set(
    key,
    records.map(record => JSON.stringify(type.toJson(record))),
  )
}

/** An entry that cannot be read is left out. */
export function readEach<S, T>(place: string, entries: readonly S[], read: (entry: S) => T): T[] {
  return entries.flatMap(entry => {
    try {
      return [read(entry)]
    } catch (error) {
      logger.warn(`${place} holds an unreadable entry`, error)
      return []
    }
  })
}
