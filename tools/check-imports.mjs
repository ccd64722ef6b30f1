/**
 * Holds the house's rule of imports: they point down the list of folders, and reach another folder through its door.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import { root } from './setup.mjs'

const LAYERS = [
  ['platform'],
  ['base'],
  ['calendar'],
  ['engines'],
  ['kestrum'],
  ['local'],
  ['servers'],
  ['ui'],
  ['notes'],
  ['chat'],
  ['account'],
  ['island'],
  ['admin'],
  ['charts'],
  ['casting'],
  ['app'],
]
const layerOf = area => LAYERS.findIndex(layer => layer.includes(area))
/** The schools' folders have doors of their own; files beside those folders share one room. */
const roomOf = path => (path.length > 2 ? path[1] : undefined)

const src = join(root, 'src')
const faults = []
for (const file of readdirSync(src, { recursive: true })) {
  if (!/\.tsx?$/.test(file)) continue
  const text = readFileSync(join(src, file), 'utf8')
  for (const [, specifier] of text.matchAll(/(?:from|import|import\()\s*'(\.[^']*)'/g)) {
    const target = resolveModule(resolve(src, dirname(file), specifier.split('?')[0]))
    if (!target) continue
    const from = file.split(/[\\/]/)
    const to = relative(src, target).split(/[\\/]/)
    const isTest = /\.test\.tsx?$/.test(file)
    // Tests talk to the stand-in servers, which lie outside.
    if (isTest && to[0] === '..') continue
    if (from[0] === to[0] && (!['engines', 'charts'].includes(from[0]) || roomOf(from) === roomOf(to)))
      continue
    const isDoor = /^index\.tsx?$/.test(to.at(-1))
    if (!isDoor) faults.push(`${file} imports ${specifier}: not a door`)
    else if (from[0] !== to[0] && layerOf(to[0]) >= layerOf(from[0]) && !isTest) {
      faults.push(`${file} imports ${specifier}: ${to[0]} does not lie below ${from[0]}`)
    }
  }
}
if (faults.length > 0) {
  console.error(`Imports that break the rules of the house:\n  ${faults.join('\n  ')}`)
  process.exit(1)
}

function resolveModule(path) {
  const candidates = [path, `${path}.ts`, `${path}.tsx`, join(path, 'index.ts'), join(path, 'index.tsx')]
  return candidates.find(candidate => existsSync(candidate) && statSync(candidate).isFile())
}
