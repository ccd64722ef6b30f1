/** The root of everything on the screen: the stack of pages over the route table. */
import { useEffect } from 'react'
import type { AtOnceKey } from '../local'
import { linkFromOutside, navigator, PageStack, useTheme } from '../ui'
import { SCREENS } from './routes'

export function TamsoApp() {
  const ground = useTheme().palette.pageBackgroundColor
  useEffect(() => {
    // The start page colours its first frame with it, so that a dark look does not begin with a white flash.
    localStorage.setItem('page-background' satisfies AtOnceKey, ground)
  }, [ground])
  return <PageStack screens={SCREENS} />
}

/** Begins with the path that the phone started the application for: "index.html#/article?id=3". */
export function openLaunchRoute(): void {
  const path = location.hash.slice(1)
  if (!path.startsWith('/')) return
  history.replaceState(history.state, '', location.pathname + location.search)
  const home = navigator.top
  navigator.go(linkFromOutside(path))
  navigator.remove(home.id)
}
