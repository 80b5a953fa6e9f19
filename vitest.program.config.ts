import { defineConfig } from 'vitest/config'

/** The built program in a real browser, along the roads that a shop lives on. */
export default defineConfig({
  test: {
    include: ['tests/program/**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    passWithNoTests: true,
  },
})
