/**
 * The notebooks and tags last received from the server, and the notebooks last chosen in menus and forms, all kept
 * in the preferences so that everything works offline.
 */
import { logger, type RecordType } from '../base'
import { device } from '../platform'
import { Notebook, NotebookUiItem, TagBean } from './notebook'
import { SCHOOLS } from './schools'

const NOTEBOOKS = 'notebookData'
const TAGS = 'tagsData'

/** Where the notes list and the input forms remember their notebook. */
const CHOICES = [
  'menuSelectedItem',
  ...Object.values(SCHOOLS).map(school => school.groupSelectedItemKey),
  'snGroupSelectedItem',
] as const
export type ChoiceKey = (typeof CHOICES)[number]

export const cachedNotebooks = (): Notebook[] => readRecords(NOTEBOOKS, Notebook)
export const cacheNotebooks = (notebooks: readonly Notebook[]): void =>
  writeRecords(NOTEBOOKS, Notebook, notebooks)
export const cachedTags = (): TagBean[] => readRecords(TAGS, TagBean)
export const cacheTags = (tags: readonly TagBean[]): void => writeRecords(TAGS, TagBean, tags)

export function readNotebookChoice(key: ChoiceKey): NotebookUiItem | undefined {
  const text = device().preferences.getString(key)
  return text ? readEach(key, [text], text => NotebookUiItem.fromJson(JSON.parse(text)))[0] : undefined
}

/** The "NotebookId" of the notebook that was chosen there. */
export function chosenNotebookId(key: ChoiceKey): string | undefined {
  const chosen = readNotebookChoice(key)?.Data
  return chosen && 'NotebookId' in chosen && chosen.NotebookId ? String(chosen.NotebookId) : undefined
}

export function writeNotebookChoice(key: ChoiceKey, item: NotebookUiItem): void {
  device().preferences.set(key, JSON.stringify(NotebookUiItem.toJson(item)))
}

/** Forgets notebooks, tags and every remembered choice: they belong to the user who leaves. */
export function clearNotebookCaches(): void {
  for (const key of [NOTEBOOKS, TAGS, ...CHOICES]) device().preferences.remove(key)
}

/** Lists of records are kept as lists of JSON texts. */
export function readRecords<T>(key: string, type: Pick<RecordType<T>, 'fromJson'>): T[] {
  const texts = device().preferences.getStringList(key) ?? []
  return readEach(key, texts, text => type.fromJson(JSON.parse(text)))
}

export function writeRecords<T>(
  key: string,
  type: Pick<RecordType<T>, 'toJson'>,
  records: readonly T[],
): void {
  device().preferences.set(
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
