/**
 * Delivers the licences of all that others have written. Vite lists the packages whose code it bundles; here come those that
 * it does not see in the application's own bundle: the font, the storage worker's SQLite, and the service worker's tools.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'
import application from '../package.json' with { type: 'json' }

/** Web servers deliver no folder like ".vite", and show a text of this kind. */
const FILE = 'licenses.txt'

/** All packages of Workbox share one licence; its lists of what is kept are held with idb. */
const SERVICE_WORKER = ['workbox-core', 'idb']

export function deliverLicenses(): Plugin {
  return {
    name: 'tamso-licenses',
    config: () => ({ build: { license: { fileName: FILE } } }),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const file = bundle[FILE]
        if (file?.type !== 'asset') throw new Error(`${FILE} was not written.`)
        const listed = String(file.source)
        const packages = [...Object.keys(application.dependencies), ...SERVICE_WORKER]
        const others = packages.filter(name => !listed.includes(`\n## ${name} - `))
        file.source = listed + others.map(licensesOf).join('')
      },
    },
  }
}

function licensesOf(name: string): string {
  const folder = join('node_modules', name)
  const files = readdirSync(folder).filter(file => /^(licen[cs]e|ofl)/i.test(file))
  if (files.length === 0) throw new Error(`${name} has no licence.`)
  return `\n## ${name}\n${files.map(file => `\n${readFileSync(join(folder, file), 'utf8').trim()}\n`).join('')}`
}
