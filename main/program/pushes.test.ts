/*
 * Searches the sources with `grep` for names that are pushed and names that are listened to, and
 * compares the two sets. It reads text, so only names written out in the call are found.
 */
import { execFileSync } from 'node:child_process'
import { expect, test } from 'vitest'

/** Told already, heard by the screens of subsystems to come. */
const later = ['business-profile:changed', 'data:cleanup-completed', 'storefront:catalog-synced']

const namesIn = (folders: string[], before: string): Set<string> => {
  const found = execFileSync(
    'grep',
    [
      '-rhoE',
      `(${before})\\((channel, )?'[a-z-]+:[a-z-]+'`,
      ...folders,
      '--include=*.ts',
      '--include=*.tsx',
      '--exclude=*.test.*',
    ],
    { encoding: 'utf8' },
  )
  return new Set([...found.matchAll(/'([^']+)'/g)].map(match => match[1]!))
}

test('whatever the main process tells, some screen hears', () => {
  const told = namesIn(['main', 'modules'], '[^.]push|window\\.send')
  const heard = namesIn(['ui', 'modules'], 'usePush|rendererApi\\.on')
  // Keeps the comparison from passing merely because the pattern has stopped finding calls.
  expect(told.size).toBeGreaterThan(15)
  // Equality works both ways: a name in `later` also fails once a screen hears it, and must then
  // leave that list.
  expect([...told].filter(name => !heard.has(name)).sort()).toEqual(later)
})
