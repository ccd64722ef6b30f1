import { defineConfig } from 'vitest/config'

export default defineConfig({
  // Node cannot read the style sheets that the package's own entry brings along; its bundle has none.
  resolve: { alias: [{ find: /^antd-mobile$/, replacement: 'antd-mobile/bundle/antd-mobile.es.js' }] },
  test: {
    include: ['src/**/*.test.ts', 'tests/stand-ins/**/*.test.ts'],
    environment: 'node',
    testTimeout: 20_000,
  },
})
