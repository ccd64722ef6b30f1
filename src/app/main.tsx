/**
 * The entry. It is small: the storage opens and the configuration comes while the first screen's code is still being
 * read.
 */
import { logToConsole } from '../platform'
import { openBrowserDevice } from '../platform/browser'

declare global {
  interface Window {
    /** Of the start page, which needs no other file for it. */
    offerAnotherTry(): void
  }
}

/** Without an answer by then, the configuration last read serves. */
const PATIENCE = 10_000

logToConsole()
/** The one that gave this page its code. Another may take over before the rest of that has been read. */
const worker = navigator.serviceWorker?.controller ?? null
const signal = AbortSignal.timeout(PATIENCE)
const askForConfiguration = () => fetch('./configuration.json', { signal })
// At a first visit there is no earlier one, and without it no server is found until the next start.
const configuration = askForConfiguration().catch(askForConfiguration)
const application = import('./application')
const firstScreen = Promise.all([application, import('./index-page')])
const device = openBrowserDevice(firstScreen)
// Whatever fails is told by the application, once that is there.
for (const result of [configuration, firstScreen, device]) result.catch(() => undefined)

application.then(
  ({ startApplication }) => startApplication(device, configuration, worker),
  // There is no code that could draw a screen.
  () => window.offerAnotherTry(),
)
