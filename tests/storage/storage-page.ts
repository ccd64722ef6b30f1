/** Lends the browser's device to the storage tests. */
import type { Device } from '../../src/platform'
import { openBrowserDevice } from '../../src/platform/browser'

declare global {
  interface Window {
    opened: Promise<Device>
  }
}

window.opened = openBrowserDevice().then(({ device }) => device)
