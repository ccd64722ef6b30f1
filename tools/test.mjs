/** `npm test`: set-up, then types, style, import rules, unit tests, the production build and the browser tests. */
import { findBrowser, installPackages, run } from './setup.mjs'

installPackages()
process.env.TAMSO_CHROMIUM = await findBrowser()
run('npx', 'tsc')
run('npx', 'tsc', '--project', 'tsconfig.vite.json')
run('npx', 'biome', 'ci', '--reporter=summary')
run(process.execPath, 'tools/check-imports.mjs')
run('npx', 'vitest', 'run')
run('npx', 'vitest', 'run', '--config', 'tests/vitest.config.ts')
