/** Lets long loops give the event loop a turn every few milliseconds, so that the screen stays alive. */
const WORK_MILLISECONDS = 4

let lastPause = 0
let pausing: Promise<void> | undefined

/** A pause to await when one is due, else nothing: `const pause = cooperate(); if (pause) await pause`. */
export function cooperate(): Promise<void> | undefined {
  if (!pausing && performance.now() - lastPause > WORK_MILLISECONDS) {
    pausing = nextTurn().then(() => {
      lastPause = performance.now()
      pausing = undefined
    })
  }
  return pausing
}

/** Completes in the event loop's next turn. Browsers hold timers back for 4 ms, but not messages. */
function nextTurn(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}
