/**
 * The base of the stand-in servers: JSON routes over plain HTTP on loopback, records kept in a folder, and faults
 * that a test switches on. Not part of what a phone gets.
 */
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'

export interface StandInOptions {
  /** A free port when left out. */
  readonly port?: number
  /** Where the data survives a restart; in memory alone when left out. */
  readonly folder?: string
}

export interface Request {
  readonly method: string
  readonly path: string
  readonly query: URLSearchParams
  readonly headers: IncomingMessage['headers']
  /** Parameters of the route's path: "/v1/items/:id". */
  readonly params: Readonly<Record<string, string>>
  /** A JSON body as it is, a form body as a record of its fields, else the text. */
  readonly body: unknown
  readonly bytes: Buffer
  /** For answers that are not one JSON value, such as a stream of events: write to it and return nothing. */
  readonly response: ServerResponse
}

/** An answer with its own status or headers; any other returned value is sent as JSON with status 200. */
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

/**
 * `refuse` cuts the connection before the request is handled, `lose` after it: the server has done it, the client
 * never learns. `status` answers without handling, `nonsense` with a text that is not JSON, `hang` never answers.
 */
export interface Fault {
  readonly kind: 'refuse' | 'lose' | 'status' | 'nonsense' | 'hang'
  readonly status?: number
  /** Only requests whose path contains this text. */
  readonly path?: string
  /** How many matching requests it meets; 1 when left out. */
  readonly times?: number
  /** How many matching requests pass before it begins. */
  readonly after?: number
}

type Handler = (request: Request) => unknown

export class StandIn {
  address = ''
  /** Every answer waits this long. */
  delay = 0
  readonly requests: { method: string; path: string; query: string }[] = []
  readonly #routes: { method: string; parts: string[]; handle: Handler }[] = []
  readonly #folder: string | undefined
  readonly #port: number
  #faults: { fault: Fault; passed: number; met: number }[] = []
  readonly #server = createServer((incoming, response) => {
    this.#serve(incoming, response).catch(error => {
      console.error('A stand-in server failed:', error)
      if (!response.headersSent) this.#send(response, new Answer(500, { error: String(error) }))
    })
  })

  constructor(options: StandInOptions = {}) {
    this.#folder = options.folder
    this.#port = options.port ?? 0
  }

  /** Adds a route; the first one that fits a request handles it. The method "*" fits all. */
  on(method: string, path: string, handle: Handler): this {
    this.#routes.push({ method, parts: path.split('/'), handle })
    return this
  }

  fail(fault: Fault): void {
    this.#faults.push({ fault, passed: 0, met: 0 })
  }

  healAll(): void {
    this.#faults = []
  }

  /** The stored value of a name, or the given one when nothing has been stored. */
  load<T>(name: string, whenMissing: T): T {
    if (!this.#folder) return whenMissing
    try {
      return JSON.parse(readFileSync(join(this.#folder, `${name}.json`), 'utf8')) as T
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return whenMissing
      throw error
    }
  }

  save(name: string, value: unknown): void {
    if (!this.#folder) return
    mkdirSync(this.#folder, { recursive: true })
    const file = join(this.#folder, `${name}.json`)
    writeFileSync(`${file}.new`, JSON.stringify(value))
    renameSync(`${file}.new`, file)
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

  /** Stops answering; `start` brings it back at the same address. */
  async stop(): Promise<void> {
    this.#server.closeAllConnections()
    await new Promise(resolve => this.#server.close(resolve))
  }

  async #serve(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(incoming.url ?? '/', 'http://stand-in')
    const method = incoming.method ?? 'GET'
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Methods', '*')
    response.setHeader(
      'Access-Control-Allow-Headers',
      incoming.headers['access-control-request-headers'] ?? '*',
    )
    response.setHeader('Access-Control-Expose-Headers', '*')
    response.setHeader('Access-Control-Max-Age', '600')
    if (method === 'OPTIONS') {
      response.writeHead(204).end()
      return
    }
    const chunks: Buffer[] = []
    for await (const chunk of incoming) chunks.push(chunk as Buffer)
    const bytes = Buffer.concat(chunks)
    this.requests.push({ method, path: url.pathname, query: url.search })
    if (this.delay > 0) await new Promise(resolve => setTimeout(resolve, this.delay))

    const fault = this.#nextFault(url.pathname)
    if (fault?.kind === 'refuse') return void incoming.socket.destroy()
    if (fault?.kind === 'hang') return
    if (fault?.kind === 'status') {
      return this.#send(response, new Answer(fault.status ?? 500, { error: 'the stand-in was told to fail' }))
    }
    if (fault?.kind === 'nonsense') return void response.end('<html>not what you asked for</html>')

    const path = url.pathname
    for (const route of this.#routes) {
      const params = route.method === method || route.method === '*' ? match(route.parts, path) : undefined
      if (!params) continue
      const body = readBody(bytes, incoming.headers['content-type'] ?? '')
      const request: Request = {
        method,
        path,
        query: url.searchParams,
        headers: incoming.headers,
        params,
        body,
        bytes,
        response,
      }
      const result = await route.handle(request)
      if (fault?.kind === 'lose') return void incoming.socket.destroy()
      if (response.headersSent) return
      return this.#send(response, result instanceof Answer ? result : new Answer(200, result ?? {}))
    }
    this.#send(response, new Answer(404, { error: `the stand-in has no ${method} ${path}` }))
  }

  #nextFault(path: string): Fault | undefined {
    for (const entry of this.#faults) {
      const { fault } = entry
      if (fault.path && !path.includes(fault.path)) continue
      if (entry.met >= (fault.times ?? 1)) continue
      if (entry.passed < (fault.after ?? 0)) {
        entry.passed++
        continue
      }
      entry.met++
      return fault
    }
    return undefined
  }

  #send(response: ServerResponse, answer: Answer): void {
    const isText = typeof answer.body === 'string'
    response.writeHead(answer.status, {
      'Content-Type': isText ? 'text/plain; charset=utf-8' : 'application/json; charset=utf-8',
      ...answer.headers,
    })
    response.end(isText ? answer.body : JSON.stringify(answer.body))
  }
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

function readBody(bytes: Buffer, type: string): unknown {
  const text = bytes.toString('utf8')
  if (type.includes('json')) return text ? JSON.parse(text) : undefined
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
