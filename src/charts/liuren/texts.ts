/** The classical texts, read when a page first shows them: those of one day, of the generals, and of the palaces. */
import { logger } from '../../base'
import { type Branch, type Pillar, pairIndex, type Table } from '../../calendar'
import type { LiurenChart } from './chart'

/** What the books say of one lesson. */
export interface LRZZData {
  readonly keming: string
  readonly keti: string
  readonly keyi: string
  readonly jiepan: string
  readonly duanyu: string
  readonly bifayun: string
  /** Topics, parted by "|", each with its text after the first "：". */
  readonly fenleizhan: string
  /** The lesson's classes, and what the old books say of them. */
  readonly intro: string
  readonly jieshi: string
}

export interface ClassicalCase {
  /** The branch above the day's stem. */
  readonly upper: Branch
  readonly title: string
  readonly diagram: readonly string[]
  readonly interpretation: readonly string[]
}

export interface DayTexts {
  readonly day: Pillar
  readonly lessons: Table<LRZZData>
  readonly cases: readonly ClassicalCase[]
}

/** How each general is read above each branch (贵人临子, 贵人临日辰), and by the branches' old names (贵人加子). */
export interface GeneralTexts {
  readonly guishenJialin: Table
  readonly guishen: Table
}

/** By stem, branch or general: topics with their texts, in the order of display. */
export type Topics = Table<Table>
export interface PalaceTexts {
  readonly stems: Topics
  readonly monthGenerals: Topics
  readonly generals: Topics
  readonly branches: Topics
}

const PATIENCE = 20_000
const read = new Map<string, Promise<unknown>>()

/** A file that was read stays; one that could not be read is asked for again. */
function texts<T>(name: string): Promise<T> {
  let reading = read.get(name)
  if (!reading) {
    reading = fetchTexts(name)
    read.set(name, reading)
    reading.catch(() => read.delete(name))
  }
  return reading as Promise<T>
}

async function fetchTexts(name: string): Promise<unknown> {
  try {
    const answer = await fetch(`./assets/liuren/${name}.json`, { signal: AbortSignal.timeout(PATIENCE) })
    if (!answer.ok) throw new Error(`The server answered ${answer.status}`)
    return await answer.json()
  } catch (error) {
    logger.warn(`The Liu Ren texts "${name}" could not be read`, error)
    throw new Error('参考文字加载失败，请检查网络后重试')
  }
}

export const dayTexts = ({ lesson }: LiurenChart) => texts<DayTexts>(`${pairIndex(lesson.day)}`)
export const generalTexts = () => texts<GeneralTexts>('images')
export const palaceTexts = () => texts<PalaceTexts>('palaces')
