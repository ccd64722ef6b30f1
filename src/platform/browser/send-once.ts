/**
 * Sends an order so that the server gets it once. When a kept connection is cut before any answer, Chromium repeats even
 * a POST by itself, and nothing in the request forbids it. Here the body is a file that is removed as soon as it has gone
 * out: the repetition finds nothing to send, and the request fails. Only in its first 100 ms or so the browser does not
 * yet tell that it has sent.
 */
import type { Device } from '../device'
import { logger } from '../logger'
import { makePassingFile } from './passing-file'
import type { SendingMessage } from './sending-worker'

/** Started ahead, so that only the first order waits for one. */
let nextWorker: Worker | undefined

const startWorker = () => new Worker(new URL('./sending-worker.ts', import.meta.url), { type: 'module' })

function prepareNext(): void {
  nextWorker ??= startWorker()
  nextWorker.onerror = () => {
    nextWorker = undefined
  }
}

/** Each order has a worker of its own: the worker's end closes the line. */
export const sendOnce: NonNullable<Device['sendOnce']> = ({ body: content, ...order }, signal) =>
  new Promise((resolve, reject) => {
    const worker = nextWorker ?? startWorker()
    nextWorker = undefined
    const making = makePassingFile(content)
    const removeFile = () => making.then(({ remove }) => remove()).catch(() => undefined)
    const end = () => {
      worker.terminate()
      void removeFile()
      prepareNext()
    }
    let pieces!: ReadableStreamDefaultController<Uint8Array<ArrayBuffer>>
    const body = new ReadableStream<Uint8Array<ArrayBuffer>>({
      start(controller) {
        pieces = controller
      },
      cancel: end,
    })
    const fail = () => {
      end()
      const failure = new TypeError('Failed to send')
      pieces.error(failure)
      reject(failure)
    }
    const leaveUnsent = (reason: unknown) => {
      end()
      logger.warn('The browser may repeat an order', reason)
      resolve(undefined)
    }
    signal.addEventListener('abort', fail)
    worker.onmessage = ({ data }: MessageEvent<SendingMessage>) => {
      if (data instanceof Uint8Array) pieces.enqueue(data)
      else if (data === 'sent') void removeFile()
      else if (data === 'failed') fail()
      else if (data === 'end') {
        end()
        pieces.close()
      } else resolve({ ...data, headers: new Headers(data.headers), body })
    }
    // Only a worker that could not be loaded has surely sent nothing.
    worker.onerror = event => (event instanceof ErrorEvent ? fail() : leaveUnsent(event))
    making.then(({ file }) => worker.postMessage({ ...order, file }), leaveUnsent)
  })
