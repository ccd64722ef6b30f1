/** Follows one order to the machine of the rooms to its end. */
import { provided } from '../../base'
import { RoomBloc } from './room-bloc'
import type { RoomEvent, RoomState } from './room-states'

/** The first state that the order led to and that `isOutcome` takes for its outcome; nothing when there was none. */
export async function outcomeOf<S extends RoomState>(
  event: RoomEvent,
  isOutcome: (state: RoomState) => state is S,
): Promise<S | undefined> {
  const rooms = provided(RoomBloc)
  let outcome: S | undefined
  const stop = rooms.subscribe(state => {
    if (isOutcome(state)) outcome ??= state
  })
  try {
    await rooms.add(event)
  } finally {
    stop()
  }
  return outcome
}
