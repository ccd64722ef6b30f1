/** How a chart view closes after it has changed what the page below shows. */
import { navigator } from './navigator'

export const NavigatorUtils = {
  /** Takes the keyboard away and closes the page with "refresh", which the one who pushed it receives. */
  goBackWithParams(): void {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    navigator.pop('refresh')
  },
}
