/** The list of the rooms as it was read last, and what has failed since. */
import { useEffect, useState } from 'react'
import { provided } from '../../base'
import { RoomBloc, RoomsLoadEvent, type RoomsLoaded, useUserChanges } from '../engine'

export function useRooms() {
  const rooms = provided(RoomBloc)
  const user = useUserChanges()
  const [list, setList] = useState<RoomsLoaded>()
  const [load] = useState(
    () =>
      (forceRefresh = false) =>
        rooms.add(new RoomsLoadEvent(forceRefresh)),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: each user has other rooms
  useEffect(() => {
    setList(undefined)
    const stop = rooms.subscribe(state => {
      if (state.kind !== 'roomsLoaded') return
      const { error } = state
      // Until another list has come, this one stays where its reader has left it.
      setList(before => (error === undefined || !before ? state : { ...before, error }))
    })
    void load()
    return stop
  }, [rooms, load, user])
  return { list, load }
}
