/**
 * The entry. It is small: the storage opens and the configuration comes while the first screen's code is still being
 * read.
 */
import { openBrowserDevice } from '../platform/browser'

/** Without an answer by then, the configuration last read serves. */
const PATIENCE = 10_000

const configuration = fetch('./configuration.json', { signal: AbortSignal.timeout(PATIENCE) })
const application = import('./application')
const firstScreen = Promise.all([application, import('./index-page')])
const device = openBrowserDevice(firstScreen)
// Whatever fails is told by the application, once that is there.
for (const result of [configuration, firstScreen, device]) result.catch(() => undefined)

void application.then(({ startApplication }) => startApplication(device, configuration))
