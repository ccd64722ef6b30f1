/** Prepares the look before the first screen is drawn. */
import { reduceMotion, unstableSetRender } from 'antd-mobile'
import type { ReactNode } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { BackgroundManager } from './backgrounds'
import { isStill } from './motion'
import { MyTheme, type ThemeSettings } from './theme'
import { showTheme } from './theme-variables'

const roots = new WeakMap<Element | DocumentFragment, Root>()

/** To be called once, after the preferences are there and before the first screen. */
export function startUi(settings?: ThemeSettings): void {
  // The imperative calls of antd-mobile know the roots of older React versions only.
  unstableSetRender((node: ReactNode, container) => {
    const root = roots.get(container) ?? createRoot(container)
    roots.set(container, root)
    root.render(node)
    return async () => {
      await Promise.resolve()
      root.unmount()
      roots.delete(container)
    }
  })
  if (isStill()) reduceMotion()
  MyTheme.instance.start(settings)
  BackgroundManager.instance.start()
  showTheme()
  followKeyboard()
}

/** Browsers lay the keyboard over the page: sheets and footers keep above it. */
function followKeyboard(): void {
  const { visualViewport } = window
  if (!visualViewport) return
  const measure = () => {
    const covered = window.innerHeight - visualViewport.height - visualViewport.offsetTop
    document.documentElement.style.setProperty('--window-keyboard', `${Math.max(0, Math.round(covered))}px`)
  }
  visualViewport.addEventListener('resize', measure)
  visualViewport.addEventListener('scroll', measure)
}
