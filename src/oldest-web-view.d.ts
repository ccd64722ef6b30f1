/**
 * The compiler knows the functions of ES2022 (tsconfig.json), and these, which the oldest web view has besides. Newer
 * functions of web pages are refused by a lint rule (tools/newer-functions.grit).
 */
interface ReadonlyArray<T> {
  findLast<S extends T>(predicate: (value: T, index: number, list: readonly T[]) => value is S): S | undefined
  findLast(predicate: (value: T, index: number, list: readonly T[]) => unknown): T | undefined
  findLastIndex(predicate: (value: T, index: number, list: readonly T[]) => unknown): number
}

interface Array<T> {
  findLast<S extends T>(predicate: (value: T, index: number, list: T[]) => value is S): S | undefined
  findLast(predicate: (value: T, index: number, list: T[]) => unknown): T | undefined
  findLastIndex(predicate: (value: T, index: number, list: T[]) => unknown): number
}
