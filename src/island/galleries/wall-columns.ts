/** Which column each card of a wall stands in. */

/**
 * A new card comes under the shortest column; one that has its place keeps it, so that nothing jumps when the wall grows
 * or loses a card. The height of a card that was not drawn yet is taken for that of the average one.
 */
export function placeInColumns(
  ids: readonly number[],
  count: number,
  before: ReadonlyMap<number, number>,
  heightOf: (id: number) => number | undefined,
): Map<number, number> {
  const measured = ids.map(heightOf).filter(height => height !== undefined)
  const average = measured.reduce((sum, height) => sum + height, 0) / measured.length || 1
  const bottoms = new Array<number>(count).fill(0)
  const places = new Map<number, number>()
  const stand = (id: number, column: number) => {
    places.set(id, column)
    bottoms[column]! += heightOf(id) ?? average
  }
  for (const id of ids) if (before.has(id)) stand(id, before.get(id)!)
  for (const id of ids) if (!places.has(id)) stand(id, bottoms.indexOf(Math.min(...bottoms)))
  return places
}
