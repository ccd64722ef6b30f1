/** Answers that arrive piece by piece: as server-sent events, or as the frames of a WebSocket. */
import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import { encodeJson } from '../../src/base/json'
import type { Fault } from './faults'

export type Pieces = AsyncIterable<unknown>

export const isStream = (value: unknown): value is Pieces =>
  typeof value === 'object' && value !== null && Symbol.asyncIterator in value

/** The way to one client. */
export interface Line {
  /** A text goes out as it is, anything else as JSON. Resolves when it has left. */
  send(piece: unknown): Promise<void>
  end(): void
  endWithError(status: number, message: string): void
  cut(): void | Promise<void>
  /** Tells that the client has gone, or that the server stops. */
  readonly gone: AbortSignal
}

/**
 * Sends the pieces and ends the line. When the client leaves, the generator of the pieces is ended where it stands, so
 * that its `finally` can keep what has come so far.
 */
export async function sendPieces(pieces: Pieces, line: Line, fault?: Fault): Promise<void> {
  const pause = fault?.milliseconds ?? 0
  const faultAt = fault && !['delay', 'twice'].includes(fault.kind) ? (fault.pieces ?? 0) : Infinity
  let sent = 0
  let isLost = false

  /** Tells whether the stream goes on. */
  const meetFault = async (): Promise<boolean> => {
    if (sent !== faultAt || isLost) return true
    if (fault?.kind === 'nonsense') await line.send('<html>not what you asked for</html>\n\n')
    if (fault?.kind === 'lose') {
      isLost = true
      await line.cut()
    }
    if (fault?.kind === 'hang') await untilGone(line.gone)
    if (fault?.kind === 'status') line.endWithError(fault.status ?? 500, TOLD_TO_FAIL)
    return fault?.kind === 'nonsense' || fault?.kind === 'lose'
  }

  if (!(await meetFault())) return
  for await (const piece of pieces) {
    if (isLost) continue
    if (pause > 0) await wait(pause, undefined, { signal: line.gone }).catch(() => undefined)
    if (line.gone.aborted) return
    await line.send(piece)
    sent++
    if (!(await meetFault())) return
  }
  if (!isLost) line.end()
}

export const TOLD_TO_FAIL = 'the stand-in was told to fail'

/** Lets the work behind an answer be done without sending it. */
export async function workThrough(answer: unknown): Promise<void> {
  if (!isStream(answer)) return
  const pieces = answer[Symbol.asyncIterator]()
  while (!(await pieces.next()).done);
}

/** As chat services do it: one event for each piece, the last one "[DONE]"; an error is a bare line of JSON. */
export function eventLine(response: ServerResponse): Line {
  response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8', 'Cache-Control': 'no-store' })
  response.flushHeaders()
  return {
    send: piece =>
      new Promise(resolve => {
        const text = typeof piece === 'string' ? piece : `data: ${encodeJson(piece)}\n\n`
        response.write(text, () => resolve())
      }),
    end: () => response.end('data: [DONE]\n\n'),
    endWithError: (code, message) => response.end(`${JSON.stringify({ error: { code, message } })}\n\n`),
    cut: async () => {
      await untilRead()
      response.destroy()
    },
    gone: signalOf(listener => response.once('close', listener)),
  }
}

/** One frame for each piece; an error is a frame with its code. */
export function socketLine(socket: WebSocket): Line {
  const send = (piece: unknown) =>
    new Promise<void>(resolve => {
      socket.send(typeof piece === 'string' ? piece : encodeJson(piece), () => resolve())
    })
  return {
    send,
    end: () => socket.close(1000),
    endWithError(code, error) {
      void send({ code, error })
      socket.close(1000)
    },
    cut: async () => {
      await untilRead()
      socket.terminate()
    },
    gone: signalOf(listener => socket.once('close', listener)),
  }
}

/**
 * A client loses what it has not yet read when the line breaks. Several short waits let one in this process read even
 * when the machine had stopped both for a while.
 */
async function untilRead(): Promise<void> {
  for (let turn = 0; turn < 5; turn++) await wait(10)
}

function signalOf(listen: (listener: () => void) => void): AbortSignal {
  const controller = new AbortController()
  listen(() => controller.abort())
  return controller.signal
}

const untilGone = (gone: AbortSignal): Promise<void> =>
  new Promise(resolve => {
    if (gone.aborted) resolve()
    else gone.addEventListener('abort', () => resolve(), { once: true })
  })
