import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

/** What opens a real browser. Everything else runs without one, many at a time. */
export const browserTests = [
  'tests/program/**/*.test.ts',
  'desktop/browser/*.test.ts',
  '{main,modules}/**/*.browser.test.ts',
  'main/program/page-crash.test.ts',
]

/** With `QUORVO_SLOWER=6` the pages of tests/program are that much slower, and so everything takes longer. */
const slower = Math.max(1, Number(process.env.QUORVO_SLOWER ?? 1))

/** The built program, and the desktop layer beneath it, in a real browser, along the roads that a shop lives on. */
export default defineConfig({
  test: {
    include: browserTests,
    // A browser is a dozen processes: more of them at a time only make each other late.
    maxWorkers: Math.max(2, Math.floor(availableParallelism() / 3)),
    // A slow computer gets through all the same; what hangs is told by the step that waits for it.
    testTimeout: 120_000 * slower,
    hookTimeout: 60_000 * slower,
    expect: { poll: { timeout: 30_000 } },
  },
})
