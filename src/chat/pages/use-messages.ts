/** The messages of a conversation as they were read last; what failed meanwhile is shown as it happens. */
import { useEffect, useState } from 'react'
import { showErrorMessageEnhanced } from '../../ui'
import { type ChatMessageBloc, type ChatMessageState, ChatMessagesLoaded } from '../engine'

export function useMessages(bloc: ChatMessageBloc): ChatMessagesLoaded | undefined {
  const [last, setLast] = useState<{ readonly bloc: ChatMessageBloc; readonly loaded: ChatMessagesLoaded }>()
  useEffect(() => {
    const take = (state: ChatMessageState) => {
      if (state instanceof ChatMessagesLoaded) setLast({ bloc, loaded: state })
    }
    take(bloc.state)
    return bloc.subscribe(state => {
      take(state)
      if (state instanceof ChatMessagesLoaded && state.error) showErrorMessageEnhanced(state.error)
    })
  }, [bloc])
  return last?.bloc === bloc ? last.loaded : undefined
}
