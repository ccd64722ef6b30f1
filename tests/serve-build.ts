/** Serves the production build once for all browser tests; a cookie of each phone holds its configuration. */
import type { IncomingMessage } from 'node:http'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  export interface ProvidedContext {
    application: string
  }
}

export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const { serve } = await import('../tools/serve.mjs')
  const server = await serve({ port: 0, outDir: process.env.TAMSO_DIST ?? 'dist', configuration })
  project.provide('application', server.address)
  return () => server.close()
}

function configuration({ headers }: IncomingMessage): Record<string, string> {
  const [, text] = /configuration=([^;]*)/.exec(headers.cookie ?? '') ?? []
  return JSON.parse(decodeURIComponent(text ?? '{}'))
}
