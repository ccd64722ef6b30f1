/** Movements that the application makes itself; those of style sheets are ended by theme.css. */

/** The user has the phone's "remove animations" on. */
export const isStill = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/** How long a movement takes that is to last so many milliseconds. */
export const motionTime = (duration: number): number => (isStill() ? 0 : duration)

/**
 * For an overlay that has closed. Without its movement it waits as long as that would last: the second touch of a hurried
 * finger must not reach what lies below.
 */
export function afterMotion(action: () => void): void {
  if (isStill()) setTimeout(action, 300)
  else action()
}
