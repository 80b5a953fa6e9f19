import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { companyRoutes, openRoutes } from '../cloud/routes/all'

/** The first column of each table. † marks what the program asks for and the stand-in does not serve. */
const named = readFileSync('cloud/ROUTES.md', 'utf8')
  .split('\n')
  .filter(line => line.startsWith('| `'))
  .flatMap(line => [...line.split(' | ')[0]!.matchAll(/`([A-Z]+ [^`]+)`(?! †)/g)])
  .map(([, route]) => route)

test('cloud/ROUTES.md names each route of the stand-in once, and no other one', () => {
  expect(named.sort()).toEqual(Object.keys({ ...openRoutes, ...companyRoutes }).sort())
})
