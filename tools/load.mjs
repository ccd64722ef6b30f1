/** Loads a TypeScript module of the project into this Node process, bundled as it would be for a phone. */
import { join, relative } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'
import { root } from './setup.mjs'

export async function loadModule(file) {
  const name = relative(root, file).replace(/[^a-zA-Z0-9]+/g, '-')
  const outDir = join(root, 'node_modules/.cache/tamso', `${name}-${process.pid}`)
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      ssr: file,
      outDir,
      emptyOutDir: true,
      target: 'node20',
      minify: false,
      rolldownOptions: { output: { entryFileNames: 'main.mjs', chunkFileNames: '[name]-[hash].mjs' } },
    },
  })
  return import(pathToFileURL(join(outDir, 'main.mjs')).href)
}
