/** The browser tests: whole roads through the built application, against the stand-in servers. */
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    root: new URL('..', import.meta.url).pathname,
    include: ['tests/**/*.test.ts'],
    exclude: ['tests/stand-ins/**'],
    globalSetup: ['tests/serve-build.ts'],
    environment: 'node',
    testTimeout: 120_000,
    hookTimeout: 60_000,
    maxWorkers: 4,
    // Where nobody looks on, a touch that a busy machine swallowed gets a second try; a real fault fails twice.
    retry: process.env.CI ? 1 : 0,
    // A busy machine may take its time; what never comes fails all the same.
    expect: { poll: { timeout: 20_000 } },
  },
})
