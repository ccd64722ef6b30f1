/** Screens read state machines through these hooks. */
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'

/** What the hook needs of a `Store`, which every state machine is. */
export interface StateSource<S> {
  readonly state: S
  subscribe(listener: (state: S) => void): () => void
}

/** The machine's state, or what `select` takes from it; the component is drawn again only when that changes. */
export function useBloc<S>(bloc: StateSource<S>): S
export function useBloc<S, R>(bloc: StateSource<S>, select: (state: S) => R): R
export function useBloc<S, R>(bloc: StateSource<S>, select?: (state: S) => R): S | R {
  const subscribe = useMemo(() => (listener: () => void) => bloc.subscribe(listener), [bloc])
  // A selector may build a new value at each call: one state gives one value.
  const read = useMemo(() => {
    let last: { readonly state: S; readonly value: S | R } | undefined
    return () => {
      if (last?.state !== bloc.state || !last) {
        last = { state: bloc.state, value: select ? select(bloc.state) : bloc.state }
      }
      return last.value
    }
  }, [bloc, select])
  return useSyncExternalStore(subscribe, read)
}

/** A machine that belongs to the calling page: made with it and closed with it. */
export function useOwnBloc<B extends { close(): void }>(create: () => B): B {
  const [bloc] = useState(create)
  const mounted = useRef(false)
  useEffect(() => {
    mounted.current = true
    return () => {
      mounted.current = false
      // React's strict mode takes a component away and puts it back at once.
      queueMicrotask(() => mounted.current || bloc.close())
    }
  }, [bloc])
  return bloc
}
