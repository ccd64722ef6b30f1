/** What the machine of the rooms says of one room, or of the room in which a conversation began. */
import { useCallback, useEffect, useState } from 'react'
import { provided } from '../../base'
import { RoomBloc, RoomLoadEvent, type RoomLoaded, useUserChanges } from '../engine'

export interface RoomHandle {
  /** At first the room is a placeholder without a name. */
  readonly loaded: RoomLoaded | undefined
  readonly reload: () => void
}

export function useRoom(roomId: number, chatHistoryId?: string): RoomHandle {
  const rooms = provided(RoomBloc)
  const user = useUserChanges()
  const [answer, setAnswer] = useState<{ readonly user: number; readonly loaded: RoomLoaded }>()
  const reload = useCallback(
    () => void rooms.add(new RoomLoadEvent(roomId, chatHistoryId)),
    [rooms, roomId, chatHistoryId],
  )
  useEffect(() => {
    const stop = rooms.subscribe(state => {
      if (state.kind !== 'roomLoaded' || state.roomId !== roomId || state.chatHistoryId !== chatHistoryId)
        return
      setAnswer({ user, loaded: state })
    })
    reload()
    return stop
  }, [rooms, roomId, chatHistoryId, reload, user])
  return { loaded: answer?.user === user ? answer.loaded : undefined, reload }
}
