/**
 * The base of the stand-in servers: routes over plain HTTP and WebSocket on loopback, records kept in a folder, and
 * faults that a test switches on. Not part of what a phone gets.
 */
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { WebSocketServer } from 'ws'
import { decodeJson, encodeJson } from '../../src/base/json'
import { type Fault, Faults } from './faults'
import { eventLine, isStream, type Line, sendPieces, socketLine, TOLD_TO_FAIL, workThrough } from './streams'

export interface StandInOptions {
  /** A free port when left out. */
  readonly port?: number
  /** Where the data survives a restart; in memory alone when left out. */
  readonly folder?: string
}

export interface Request {
  /** "SOCKET" for a WebSocket: its first message is the body, the answer goes out as frames. */
  readonly method: string
  readonly path: string
  readonly query: URLSearchParams
  readonly headers: IncomingMessage['headers']
  /** Parameters of the route's path: "/v1/items/:id". */
  readonly params: Readonly<Record<string, string>>
  /** A JSON body as it is (whole numbers beyond 2^53 as `bigint`), a form body as a record of its fields, else the text. */
  readonly body: unknown
  readonly bytes: Buffer
}

/** An answer with its own status or headers; any other returned value is sent as JSON with status 200. Bytes go as they are. */
export class Answer {
  readonly status: number
  readonly body: unknown
  readonly headers: Readonly<Record<string, string>>
  constructor(status: number, body: unknown, headers: Readonly<Record<string, string>> = {}) {
    this.status = status
    this.body = body
    this.headers = headers
  }
}

/** What it returns is the answer; an async generator answers piece by piece. */
export type Handler = (request: Request) => unknown

/** A request as a test finds it again. */
export interface SeenRequest extends Pick<Request, 'method' | 'path' | 'headers' | 'body'> {
  readonly query: string
}

export class StandIn {
  address = ''
  /** Every answer waits this long. */
  delay = 0
  readonly requests: SeenRequest[] = []
  readonly #routes: { method: string; parts: string[]; handle: Handler }[] = []
  readonly #folder: string | undefined
  readonly #port: number
  readonly #faults = new Faults()
  readonly #kept = new Map<string, unknown>()
  readonly #sockets = new WebSocketServer({ noServer: true })
  readonly #server = createServer((incoming, response) => {
    this.#serve(incoming, response).catch(error => {
      console.error('A stand-in server failed:', error)
      if (response.headersSent) response.destroy()
      else send(response, new Answer(500, { error: String(error) }))
    })
  })

  constructor(options: StandInOptions = {}) {
    this.#folder = options.folder
    this.#port = options.port ?? 0
    this.#server.on('upgrade', (incoming, connection, head) => this.#openSocket(incoming, connection, head))
  }

  /** Adds a route; the first one that fits a request handles it. The method "*" fits all but "SOCKET". */
  on(method: string, path: string, handle: Handler): this {
    this.#routes.push({ method, parts: path.split('/'), handle })
    return this
  }

  fail(fault: Fault): void {
    this.#faults.add(fault)
  }

  healAll(): void {
    this.#faults.clear()
  }

  /** The stored value of a name, or the given one when nothing has been stored. */
  load<T>(name: string, whenMissing: T): T {
    if (!this.#folder) return whenMissing
    try {
      return decodeJson(readFileSync(join(this.#folder, `${name}.json`), 'utf8')) as T
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return whenMissing
      throw error
    }
  }

  save(name: string, value: unknown): void {
    if (!this.#folder) return
    mkdirSync(this.#folder, { recursive: true })
    const file = join(this.#folder, `${name}.json`)
    writeFileSync(`${file}.new`, encodeJson(value))
    renameSync(`${file}.new`, file)
  }

  /**
   * The living list or record of a name, the same one for every route and test that asks. Change it in place: it is
   * stored after each request that may have done so.
   */
  kept<T extends object>(name: string, whenMissing: T): T {
    if (!this.#kept.has(name)) this.#kept.set(name, this.load(name, whenMissing))
    return this.#kept.get(name) as T
  }

  async start(): Promise<this> {
    const port = this.address ? Number(new URL(this.address).port) : this.#port
    await new Promise<void>((resolve, reject) => {
      this.#server.once('error', reject)
      this.#server.listen(port, '127.0.0.1', resolve)
    })
    this.address = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`
    return this
  }

  /** Stops answering and ends what is open; `start` brings it back at the same address. */
  async stop(): Promise<void> {
    for (const socket of this.#sockets.clients) socket.terminate()
    this.#server.closeAllConnections()
    await new Promise(resolve => this.#server.close(resolve))
  }

  /** Stands for the global `fetch` where a test makes too many requests for a network. Streams are not for it. */
  readonly fetch = async (address: string, options: RequestInit): Promise<Response> => {
    const { method = 'GET', body } = options
    const type = 'application/x-www-form-urlencoded'
    const headers = { 'content-type': type, ...Object.fromEntries(new Headers(options.headers)) }
    const request = readRequest({ url: address, headers }, method, Buffer.from(body ? String(body) : ''))
    const result = await this.#answer(request, this.#faults.next(method, request.path))
    if (result === 'silence') return new Promise<never>(() => undefined)
    if (result === 'cut') throw new TypeError('fetch failed')
    return typeof result.body === 'string'
      ? new Response(result.body, { status: result.status })
      : new Response(encodeJson(result.body), { status: result.status, headers: JSON_TYPE })
  }

  /** Gives what stands for the global `WebSocket` where `fetch` stands for the global one. */
  socketClass() {
    const server = this
    return class {
      onopen?: () => void
      onmessage?: (frame: { data: string }) => void
      onclose?: (end: { code: number; wasClean: boolean }) => void
      readonly #gone = new AbortController()
      readonly #address: string
      readonly #fault: Fault | undefined

      constructor(address: string) {
        this.#address = address
        this.#fault = server.#faults.next('SOCKET', new URL(address).pathname)
        setImmediate(() => (this.#fault?.kind === 'refuse' ? this.#end(1006) : this.onopen?.()))
      }

      send(text: string): void {
        const request = readRequest({ url: this.#address, headers: {} }, 'SOCKET', Buffer.from(text))
        const send = async (piece: unknown) => {
          await new Promise(setImmediate)
          this.onmessage?.({ data: typeof piece === 'string' ? piece : encodeJson(piece) })
        }
        const line: Line = {
          send,
          end: () => this.#end(1000),
          endWithError: (code, error) => void send({ code, error }).then(() => this.#end(1000)),
          cut: () => this.#end(1006),
          gone: this.#gone.signal,
        }
        void server.#talk(line, request, this.#fault)
      }

      close(): void {
        this.#gone.abort()
      }

      #end(code: number): void {
        this.onclose?.({ code, wasClean: code === 1000 })
      }
    }
  }

  /** For a server that turns some requests away before it looks for their route. */
  protected refusal(_request: Omit<Request, 'params'>): Answer | undefined {
    return undefined
  }

  /** For a server that adds something to each of its answers. */
  protected extraHeaders(): Readonly<Record<string, string>> {
    return {}
  }

  async #serve(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    allowAllOrigins(incoming, response)
    if (incoming.method === 'OPTIONS') return void response.writeHead(204).end()
    const chunks: Buffer[] = []
    for await (const chunk of incoming) chunks.push(chunk as Buffer)
    const request = readRequest(incoming, incoming.method ?? 'GET', Buffer.concat(chunks))
    const fault = this.#faults.next(request.method, request.path)
    const result = await this.#answer(request, fault)
    if (result === 'cut') return void incoming.socket.destroy()
    if (result === 'silence') return
    for (const [name, value] of Object.entries({ ...this.extraHeaders(), ...result.headers })) {
      response.setHeader(name, value)
    }
    if (!isStream(result.body)) return send(response, result)
    await sendPieces(result.body, eventLine(response), fault)
    this.#storeKept()
  }

  #openSocket(incoming: IncomingMessage, connection: Duplex, head: Buffer): void {
    const opening = readRequest(incoming, 'SOCKET', Buffer.alloc(0))
    const refusal = this.refusal(opening) ?? (this.#routeOf(opening) ? undefined : new Answer(404, {}))
    if (refusal) return void connection.end(`HTTP/1.1 ${refusal.status} Refused\r\nConnection: close\r\n\r\n`)
    const fault = this.#faults.next(opening.method, opening.path)
    if (fault?.kind === 'refuse') return void connection.destroy()
    this.#sockets.handleUpgrade(incoming, connection, head, socket => {
      socket.once('message', data => {
        const question = readRequest(incoming, 'SOCKET', data as Buffer)
        this.#talk(socketLine(socket), question, fault).catch(error => {
          console.error('A stand-in server failed:', error)
          socket.terminate()
        })
      })
    })
  }

  async #talk(line: Line, request: Omit<Request, 'params'>, fault: Fault | undefined): Promise<void> {
    const result = await this.#answer(request, fault)
    if (result === 'cut') return line.cut()
    if (result === 'silence') return
    if (result.status >= 300) {
      return line.endWithError(result.status, (result.body as { error?: string }).error ?? '')
    }
    if (isStream(result.body)) {
      await sendPieces(result.body, line, fault)
      return this.#storeKept()
    }
    await line.send(result.body)
    line.end()
  }

  /** Has the request handled, unless a fault or a refusal comes first. */
  async #answer(
    request: Omit<Request, 'params'>,
    fault: Fault | undefined,
  ): Promise<Answer | 'cut' | 'silence'> {
    const { method, path, query, headers, body } = request
    this.requests.push({ method, path, query: query.size > 0 ? `?${query}` : '', headers, body })
    const pause = this.delay + (fault?.pieces === undefined ? (fault?.milliseconds ?? 0) : 0)
    if (pause > 0) await wait(pause)
    if (fault?.kind === 'refuse') return 'cut'
    if (fault?.pieces === undefined) {
      if (fault?.kind === 'hang') return 'silence'
      if (fault?.kind === 'status')
        return new Answer(fault.status ?? 500, fault.body ?? { error: TOLD_TO_FAIL })
      if (fault?.kind === 'nonsense') return new Answer(200, '<html>not what you asked for</html>')
    }
    const refusal = this.refusal(request)
    if (refusal) return refusal
    const route = this.#routeOf(request)
    if (!route) return new Answer(404, { error: `the stand-in has no ${method} ${path}` })

    const handle = async () => {
      const result = await route.handle({ ...request, params: route.params })
      return result instanceof Answer ? result : new Answer(200, result ?? {})
    }
    if (fault?.kind === 'twice') await workThrough((await handle()).body)
    const answer = await handle()
    if (method !== 'GET') this.#storeKept()
    // With `pieces`, a part of the stream still arrives.
    if (fault?.kind !== 'lose' || (isStream(answer.body) && fault.pieces !== undefined)) return answer
    await workThrough(answer.body)
    return fault.status ? new Answer(fault.status, { error: TOLD_TO_FAIL }) : 'cut'
  }

  #routeOf({ method, path }: { method: string; path: string }) {
    for (const { method: wanted, parts, handle } of this.#routes) {
      const fits = wanted === method || (wanted === '*' && method !== 'SOCKET')
      const params = fits ? match(parts, path) : undefined
      if (params) return { params, handle }
    }
    return undefined
  }

  #storeKept(): void {
    for (const [name, value] of this.#kept) this.save(name, value)
  }
}

const JSON_TYPE = { 'Content-Type': 'application/json; charset=utf-8' }

function allowAllOrigins({ headers }: IncomingMessage, response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Allow-Methods', '*')
  response.setHeader('Access-Control-Allow-Headers', headers['access-control-request-headers'] ?? '*')
  response.setHeader('Access-Control-Expose-Headers', '*')
  response.setHeader('Access-Control-Max-Age', '600')
}

function send(response: ServerResponse, { status, body, headers }: Answer): void {
  if (Buffer.isBuffer(body)) return void response.writeHead(status, { ...headers }).end(body)
  const isText = typeof body === 'string'
  response.writeHead(status, {
    ...(isText ? { 'Content-Type': 'text/plain; charset=utf-8' } : JSON_TYPE),
    ...headers,
  })
  response.end(isText ? body : encodeJson(body))
}

function match(parts: readonly string[], path: string): Record<string, string> | undefined {
  const given = path.split('/')
  if (given.length !== parts.length) return undefined
  const params: Record<string, string> = {}
  for (const [index, part] of parts.entries()) {
    if (part.startsWith(':')) params[part.slice(1)] = decodeURIComponent(given[index])
    else if (part !== given[index]) return undefined
  }
  return params
}

function readRequest(
  incoming: Pick<IncomingMessage, 'url' | 'headers'>,
  method: string,
  bytes: Buffer,
): Omit<Request, 'params'> {
  const { pathname, searchParams } = new URL(incoming.url ?? '/', 'http://stand-in')
  const type = method === 'SOCKET' ? 'json' : (incoming.headers['content-type'] ?? '')
  const body = readBody(bytes, type)
  return { method, path: pathname, query: searchParams, headers: incoming.headers, body, bytes }
}

function readBody(bytes: Buffer, type: string): unknown {
  const text = bytes.toString('utf8')
  if (type.includes('json')) return text ? decodeJson(text) : undefined
  if (type.includes('urlencoded')) return Object.fromEntries(new URLSearchParams(text))
  if (type.includes('multipart/form-data')) return readMultipart(bytes, type)
  return text
}

/** The text fields of a multipart form; files are left to those who read `bytes`. */
function readMultipart(bytes: Buffer, type: string): Record<string, string> {
  const boundary = /boundary="?([^";]+)/.exec(type)?.[1]
  const fields: Record<string, string> = {}
  if (!boundary) return fields
  for (const part of bytes.toString('utf8').split(`--${boundary}`)) {
    const [head, ...rest] = part.split('\r\n\r\n')
    const name = /name="([^"]*)"/.exec(head)?.[1]
    if (name && !/filename=/.test(head)) fields[name] = rest.join('\r\n\r\n').replace(/\r\n$/, '')
  }
  return fields
}
