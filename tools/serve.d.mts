import type { IncomingMessage } from 'node:http'

type Configuration = Readonly<Record<string, string>>

export function serve(options: {
  configuration?: Configuration | ((request: IncomingMessage) => Configuration)
  outDir?: string
  port?: number
  strictPort?: boolean
}): Promise<{ address: string; close(): Promise<void> }>
