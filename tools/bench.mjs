/** `npm run bench [-- name …]`: runs the measurements in bench/ and prints their figures. A slow one never fails. */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { findBrowser, installPackages, root } from './setup.mjs'

installPackages()
process.env.TAMSO_CHROMIUM = await findBrowser()
const { loadModule } = await import('./load.mjs')

const wanted = process.argv.slice(2)
const areas = readdirSync(join(root, 'bench'))
  .filter(file => file.endsWith('.ts'))
  .map(file => file.slice(0, -3))
  .filter(area => wanted.length === 0 || wanted.includes(area))

for (const area of areas) {
  console.log(`\n${area}`)
  try {
    const { run } = await loadModule(join(root, 'bench', `${area}.ts`))
    await run((name, value) => console.log(`  ${name.padEnd(64)} ${value}`))
  } catch (error) {
    console.log('  could not be measured:', error)
  }
}
process.exit(0)
