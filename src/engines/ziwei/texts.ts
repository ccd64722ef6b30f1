/** What stars, palaces and pairs of palaces stand for. It weighs more than the engine, so that a screen loads it. */
import type { Table } from '../../calendar'

export interface ZiweiTexts {
  /** Keywords of a star or cycle spirit, by the first two characters of its name; some are empty. */
  readonly StarInfoMap: Table
  /** Meaning of a palace: "#" parts topics, "|" alternatives. */
  readonly GongInfoMap: Table
  /** What a transformation between two palaces concerns. A reader tries both orders of the pair. */
  readonly GongSihuaInfo: Table
}

export const loadZiweiTexts = async (): Promise<ZiweiTexts> => (await import('./stars.json')).default
