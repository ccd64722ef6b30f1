/** What a screen can ask about the page that it stands on. */
import { createContext, useContext, useEffect, useRef, useSyncExternalStore } from 'react'
import { type BackGuard, navigator } from './navigator'

/** The page that a component stands on; the page stack provides it. */
export const PageIdContext = createContext<number | undefined>(undefined)

/**
 * Lets the page that calls it hold back when the user goes back: it stays when `ask` gives false. `isNeeded` tells whether
 * there is anything to ask; without it, the system's back leaves the application at its last page.
 */
export function useBackGuard(ask: BackGuard, isNeeded = true): void {
  const pageId = useContext(PageIdContext)
  const latest = useRef(ask)
  latest.current = ask
  useEffect(
    () =>
      pageId === undefined || !isNeeded ? undefined : navigator.addGuard(pageId, () => latest.current()),
    [pageId, isNeeded],
  )
}

/**
 * The same for a page with something that would be lost. Closing the application or loading it anew asks no page, and goes
 * past those on top: the browser asks then, in its own words.
 */
export function useLossGuard(ask: BackGuard, wouldLose: boolean): void {
  useBackGuard(ask, wouldLose)
  useEffect(() => {
    if (!wouldLose) return
    const hold = (event: BeforeUnloadEvent) => {
      event.preventDefault()
      // Older web views heed this alone.
      event.returnValue = true
    }
    window.addEventListener('beforeunload', hold)
    return () => window.removeEventListener('beforeunload', hold)
  }, [wouldLose])
}

/** Whether the calling page is the one on top, for work that pauses while it is covered. */
export function useIsTopPage(): boolean {
  const pageId = useContext(PageIdContext)
  return useSyncExternalStore(navigator.subscribe, () => navigator.top.id === pageId)
}

/** Tells, after a request, whether the user still looks at the calling page: only then may it lead on. */
export function useIsShown(): () => boolean {
  const pageId = useContext(PageIdContext)
  return () => navigator.top.id === pageId
}

/** Closes the calling page when its work is done; one that was left meanwhile takes no other page with it. */
export function useClose(): (value?: unknown) => void {
  const isShown = useIsShown()
  return value => {
    if (!isShown()) return
    if (navigator.canPop) navigator.pop(value)
    else navigator.go('/')
  }
}

/** Whether the calling page has a way back: to the page below, or home when a link has opened it alone. */
export function useCanGoBack(): boolean {
  const pageId = useContext(PageIdContext)
  return useSyncExternalStore(navigator.subscribe, () => {
    const [root] = navigator.getPages()
    return root?.id !== pageId || root?.path !== '/'
  })
}

/** What the arrow of the app bar does. The system's back leaves the application at its last page; the arrow does not. */
export async function goBackOrHome(): Promise<void> {
  if (!(await navigator.back())) navigator.go('/')
}
