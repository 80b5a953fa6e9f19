/*
 * Checks the parser from both sides: wrapped links must still yield their token, and texts without
 * a usable link must yield an empty string.
 */
import { expect, test } from 'vitest'
import { maintenanceLinkFromArgs, normalizeMaintenanceLink } from './link'

const token = 'abcdefghijklmnopqrstuvwxyz'
const link = `quorvoonline://maintenance?token=${token}`

test.each([
  ['as it is', link],
  ['in capitals, with a slash', `QuorvoOnline://Maintenance/?token=${token}`],
  ['as an argument in quotes', `--url="${link}"`],
  ['encoded', encodeURIComponent(link)],
  ['encoded twice', encodeURIComponent(encodeURIComponent(link))],
  ['within a text', ` Abra <${link}> agora `],
])('a link is found %s', (_, text) => {
  expect(new URL(normalizeMaintenanceLink(text)).searchParams.get('token')).toBe(token)
})

// A lone percent sign cannot be decoded and is kept as it was. After maintenance only an optional
// slash may precede the question mark, which rules out the longer host.
test.each([
  '',
  undefined,
  '%',
  'https://maintenance?token=1',
  'quorvoonline://other?token=1',
  'quorvoonline://maintenance.example.test?token=1',
  'quorvoonline://maintenance',
])('%s is none', text => expect(normalizeMaintenanceLink(text)).toBe(''))

test('of a start’s arguments the first link counts', () => {
  expect(maintenanceLinkFromArgs(['node', 'main.js', link, `${link}2`])).toBe(link)
  expect(maintenanceLinkFromArgs(['node', '--no-sandbox'])).toBe('')
})
