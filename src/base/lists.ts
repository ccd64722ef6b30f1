/** The list with another item in this place. */
export function replacedAt<T>(list: readonly T[], place: number, item: T): T[] {
  return list.map((old, index) => (index === place ? item : old))
}
