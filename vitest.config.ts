import { configDefaults, defineConfig } from 'vitest/config'
import { browserTests } from './vitest.program.config'

export default defineConfig({
  test: {
    include: ['{common,desktop,cloud,main,modules,ui,tests,tools}/**/*.test.{ts,tsx}'],
    exclude: [...configDefaults.exclude, ...browserTests],
    testTimeout: 30_000,
  },
})
