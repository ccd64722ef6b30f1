/**
 * Sends one request and hands on its answer. `fetch` does not tell when a body has gone out, and each look at the text of
 * an XMLHttpRequest copies all of it, which would hold up the page.
 */
import type { Order } from '../device'

export type FileOrder = Omit<Order, 'body'> & { readonly file: Blob }

/** The head of the answer is followed by the pieces of its body. */
export type SendingMessage = 'sent' | AnswerHead | Uint8Array<ArrayBuffer> | 'end' | 'failed'

interface AnswerHead {
  readonly status: number
  readonly statusText: string
  readonly headers: [name: string, value: string][]
}

const tell = (message: SendingMessage) => postMessage(message)

/** The browser itself tells of new text only 20 times a second: an answer would grow by jerks. */
const FRAME = 16

self.onmessage = ({ data: { method, url, headers, file } }: MessageEvent<FileOrder>) => {
  const request = new XMLHttpRequest()
  request.open(method, url)
  for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
  const encoder = new TextEncoder()
  let length = 0
  let restsUntil = 0
  const look = () => {
    const start = performance.now()
    if (start < restsUntil && request.readyState !== XMLHttpRequest.DONE) return
    const text = request.responseText
    if (text.length > length) tell(encoder.encode(text.slice(length)))
    length = text.length
    const end = performance.now()
    restsUntil = end + (end - start)
  }
  request.upload.onload = () => tell('sent')
  request.onreadystatechange = () => {
    if (request.readyState !== XMLHttpRequest.HEADERS_RECEIVED) return
    const { status, statusText } = request
    tell({ status, statusText, headers: headersOf(request) })
    setInterval(look, FRAME)
  }
  // When the line breaks, text that nobody has looked at is gone.
  request.onprogress = look
  request.onload = () => {
    look()
    tell('end')
  }
  request.onerror = () => tell('failed')
  request.send(file)
}

function headersOf(request: XMLHttpRequest): AnswerHead['headers'] {
  const lines = request.getAllResponseHeaders().matchAll(/^([^:\s]+): (.*)$/gm)
  return [...lines].map(([, name, value]) => [name!, value!])
}
