/** The words of the classic. They weigh more than the engine, so that a screen loads them when it shows them. */
import type { Table } from '../../calendar'

export interface HexagramTexts {
  /** By the NAME of the hexagram. */
  readonly judgements: Table
  /** By the symbol of the hexagram, the text of the lowest line first. */
  readonly lines: Table<readonly string[]>
}

let loaded: HexagramTexts | undefined

/** Completes when judgements and line texts can be read. */
export async function loadHexagramTexts(): Promise<void> {
  if (loaded) return
  const { default: hexagrams } = await import('./zhouyi.json')
  loaded = {
    judgements: Object.fromEntries(hexagrams.map(({ name, judgement }) => [name, judgement])),
    lines: Object.fromEntries(hexagrams.map(({ symbol, lines }) => [symbol, lines])),
  }
}

export function hexagramTexts(): HexagramTexts {
  if (!loaded) throw new Error('The hexagram texts are not loaded yet: await loadHexagramTexts() first.')
  return loaded
}
