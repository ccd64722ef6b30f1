/** How a chart view closes after it has changed what the page below shows. */
import { navigator } from './navigator'

/** Takes the focus from the text field that has it, and with it the keyboard. */
export function leaveTextField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

export const NavigatorUtils = {
  /** Takes the keyboard away and closes the page with "refresh", which the one who pushed it receives. */
  goBackWithParams(): void {
    leaveTextField()
    navigator.pop('refresh')
  },
}
