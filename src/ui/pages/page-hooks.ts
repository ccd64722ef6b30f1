/** What a screen can ask about the page that it stands on. */
import { createContext, useContext, useEffect, useRef, useSyncExternalStore } from 'react'
import { type BackGuard, navigator } from './navigator'

/** The page that a component stands on; the page stack provides it. */
export const PageIdContext = createContext<number | undefined>(undefined)

/** Lets the page that calls it hold back when the user goes back: it stays when `ask` gives false. */
export function useBackGuard(ask: BackGuard): void {
  const pageId = useContext(PageIdContext)
  const latest = useRef(ask)
  latest.current = ask
  useEffect(
    () => (pageId === undefined ? undefined : navigator.addGuard(pageId, () => latest.current())),
    [pageId],
  )
}

/** Whether the calling page is the one on top, for work that pauses while it is covered. */
export function useIsTopPage(): boolean {
  const pageId = useContext(PageIdContext)
  return useSyncExternalStore(navigator.subscribe, () => navigator.top.id === pageId)
}

/** Whether the calling page lies on another one, so that it has a way back. */
export function useCanGoBack(): boolean {
  const pageId = useContext(PageIdContext)
  return useSyncExternalStore(navigator.subscribe, () => navigator.getPages()[0]?.id !== pageId)
}
