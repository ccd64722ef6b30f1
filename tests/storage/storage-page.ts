/** Lends the browser's device to the storage tests. */
import type { Device } from '../../src/platform'
import { openBrowserDevice } from '../../src/platform/browser'

declare global {
  interface Window {
    opened: Promise<Device>
    timesCleared: number
  }
}

window.timesCleared = 0
window.opened = openBrowserDevice().then(opened => {
  opened.onCleared = () => {
    window.timesCleared += 1
  }
  return opened.device
})
