import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { configDefaults, defineConfig } from 'vitest/config'
import { browserTests } from './vitest.program.config.ts'

const folders = ['common', 'desktop', 'cloud', 'main', 'modules', 'ui', 'tests', 'tools']

/**
 * Tests that put something else in a module's place or read the program several times, and those that start it: from
 * then on it hears of every failure in its process.
 */
const needsOwnModules = /\bvi\.(mock|doMock|resetModules)\(|\b(startProgram|openCompany)\(/
const withOwnModules = folders
  .flatMap(folder => readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(file => join(folder, file)))
  .filter(file => /\.test\.tsx?$/.test(file) && needsOwnModules.test(readFileSync(file, 'utf8')))

/**
 * Most tests open a shop, which reads the whole program. Reading it takes far longer than the tests, so those that leave
 * its modules alone share them.
 */
export default defineConfig({
  test: {
    // What was read once is not compiled again: a single test starts three times as fast.
    experimental: { fsModuleCache: true },
    exclude: [...configDefaults.exclude, ...browserTests],
    testTimeout: 30_000,
    // Opening a company's computers is most of such a test.
    hookTimeout: 30_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'shared',
          include: [`{${folders}}/**/*.test.{ts,tsx}`],
          exclude: withOwnModules,
          isolate: false,
        },
      },
      { extends: true, test: { name: 'own', include: withOwnModules } },
    ],
  },
})
