/** The list of the rooms as it was read last. */
import { useEffect, useState } from 'react'
import { provided } from '../../base'
import { RoomBloc, RoomsLoadEvent, type RoomsLoaded, type RoomsLoading, useUserChanges } from '../engine'

type ListState = RoomsLoaded | RoomsLoading

export function useRooms() {
  const rooms = provided(RoomBloc)
  const user = useUserChanges()
  const [list, setList] = useState<ListState>()
  const [load] = useState(
    () =>
      (forceRefresh = false) =>
        rooms.add(new RoomsLoadEvent(forceRefresh)),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: each user has other rooms
  useEffect(() => {
    setList(undefined)
    const stop = rooms.subscribe(state => {
      if (state.kind === 'roomsLoaded' || state.kind === 'roomsLoading') setList(state)
    })
    void load()
    return stop
  }, [rooms, load, user])
  return { list: list?.kind === 'roomsLoaded' ? list : undefined, load }
}
