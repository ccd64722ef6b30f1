/** Plays random histories, each of which a seed repeats, and finds those that end wrong. */

interface History {
  /** What has happened, line by line. */
  readonly story: readonly string[]
  /** Gives what is wrong in the end. */
  run(): Promise<readonly string[]>
}

/**
 * Tries the seeds from 1 to `usual`, or those that `HISTORIES` names in the environment: "1000-3000", or "1005-1005" for a
 * single one, which tells its story when it ends wrong.
 */
export async function wrongHistories(usual: number, begin: (seed: number) => History): Promise<string[]> {
  const [first = 1, last = usual] = process.env.HISTORIES?.split('-').map(Number) ?? []
  const wrong: string[] = []
  for (let seed = first; seed <= last; seed++) {
    const history = begin(seed)
    const faults = await history.run()
    if (faults.length === 0) continue
    wrong.push(`history ${seed}: ${faults.join('\n')}`)
    if (first === last) console.info(history.story.join('\n'))
  }
  return wrong
}
