/*
 * Checks which id is chosen from the registry views and the protected copy, with both replaced by
 * plain functions.
 */
import { expect, test, vi } from 'vitest'
import { hardwareHash, readWindowsHardware } from './hardware'

const a = '0a1b2c3d-0000-4000-8000-00000000000a'
const b = '0a1b2c3d-0000-4000-8000-00000000000b'
/**
 * Upper case and Windows line ends make the reader trim and lower the id before it matches.
 */
const printed = (guid: string) =>
  `\r\nHKEY_LOCAL_MACHINE\\...\r\n    MachineGuid    REG_SZ    ${guid.toUpperCase()}\r\n`
const cache = { version: 1, guid: a, alternateGuids: [b], hash: hardwareHash(a) }

// In the last case the hash does not fit the id, so the copy is ignored and its ids do not become
// alternates.
test.each([
  ['the 64-bit view', { 64: printed(a), 32: printed(a) }, null, { guid: a, alternateGuids: [], source: 'registry64' }],
  ['two views that differ', { 64: printed(a), 32: printed(b) }, null, { guid: a, alternateGuids: [b] }],
  ['the 32-bit view alone', { 32: printed(b) }, null, { guid: b, alternateGuids: [], source: 'registry32-or-native' }],
  ['an unreadable registry', {}, cache, { guid: a, alternateGuids: [b], source: 'protected-cache' }],
  ['a copy of another computer', { 32: printed(b) }, { ...cache, hash: 'x' }, { guid: b, alternateGuids: [] }],
])('the identity from %s', (_, views: Record<string, string>, cached, expected) => {
  const query = (view: string) => {
    if (!views[view]) throw new Error('no registry')
    return views[view]
  }
  // Saving the copy fails in every case, and the identity must be returned all the same.
  const writeProtected = vi.fn(() => {
    throw new Error('disk full')
  })
  expect(readWindowsHardware({ query, readProtected: () => cached, writeProtected })).toMatchObject(expected)
})

test('no identity is made up', () => {
  // Zeros have the right shape, but an id needs at least one other digit.
  const zeros = () => printed('00000000-0000-0000-0000-000000000000')
  const read = () => readWindowsHardware({ query: zeros, readProtected: () => null, writeProtected: () => {} })
  expect(read).toThrow('Não foi possível ler a identificação deste Windows.')
})
