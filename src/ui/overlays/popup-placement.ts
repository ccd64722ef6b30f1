/** Where a panel opens: under its anchor, or above it when there is more room. */

export interface Area {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

export interface Surroundings {
  readonly height: number
  /** What the system's bars take at the top and the bottom. */
  readonly insetTop: number
  readonly insetBottom: number
}

export interface Placement {
  /** The panel's upper edge, or its lower edge when it opens upwards. */
  readonly edge: number
  readonly upwards: boolean
  readonly maxHeight: number
}

const TOOLBAR = 56

/** `shift` moves the panel down from the anchor's lower edge; a negative one lays it over the anchor. */
export function placePopup(anchor: Area, shift: number, around: Surroundings): Placement {
  const top = anchor.top + anchor.height + shift
  const above = top - anchor.height - around.insetTop - TOOLBAR
  const below = around.height - top - around.insetBottom
  const upwards = above > below
  return { edge: upwards ? top - anchor.height : top, upwards, maxHeight: Math.max(0, above, below) }
}
