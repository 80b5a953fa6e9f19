import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{common,desktop,cloud,main,modules,ui,tests,tools}/**/*.test.{ts,tsx}'],
    exclude: ['tests/program/**'],
    testTimeout: 15_000,
  },
})
