/** Pages that only tests open, each in a folder of its own beside this file: built and served like the application. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import react from '@vitejs/plugin-react'
import { build } from 'vite'
import { serve } from '../tools/serve.mjs'

export interface TestPage {
  readonly address: string
  close(): Promise<void>
}

export async function serveTestPage(folder: string): Promise<TestPage> {
  const outDir = mkdtempSync(join(tmpdir(), `tamso-${folder}-`))
  await build({
    // The measurements run from elsewhere, but are started in the same place.
    root: join(process.cwd(), 'tests', folder),
    base: './',
    configFile: false,
    logLevel: 'error',
    plugins: [react()],
    worker: { format: 'es' },
    build: { outDir, emptyOutDir: true },
  })
  const server = await serve({ outDir, port: 0, configuration: undefined })
  return {
    address: server.address,
    async close() {
      await server.close()
      rmSync(outDir, { recursive: true, force: true })
    },
  }
}
