/*
 * Sends requests of wrong shape or with huge amounts to the program's channels and compares the
 * database before and after. One test walks through the channels with four shapes each and gathers
 * what went wrong; the other expects a refusal for each listed amount. Both rest on a text
 * snapshot of the tables, which is taken anew only when SQLite has counted a change.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { forgetPinGuesses } from '../frame/pin-attempts'
import { state } from '../frame/state'
import { type ChannelName, channelGroups, unguardedChannelGroups } from './channels'

let shop: Shop
beforeEach(async () => {
  // A new shop is a new database with its own count of changes, which could happen to equal the
  // last one. No count is −1, so the first snapshot is always read.
  last = { changes: -1, rows: '' }
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

const tables = () => shop.db.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all() as string[]

/** Every column's name, also as requests write it, and what they call their lists and records. */
function fieldNames(): string[] {
  const columns = tables().flatMap(table => shop.db.pragma(`table_info(${table})`) as { name: string }[])
  const names = columns.map(({ name }) => name)
  const request = ['ids', 'items', 'payments', 'data', 'changes', 'patch', 'expected', 'variants', 'goal', 'shortcuts']
  // Adds the camel-case form of each column: credit_limit also gives creditLimit.
  return [...names, ...names.map(name => name.replace(/_(\w)/g, (_, letter) => letter.toUpperCase())), ...request]
}

let last = { changes: -1, rows: '' }

/** How the download of a catalog went; it notes that whenever it ends, beside later requests. */
const notes = 'autoparts_catalog_sync'

/** All that the shop knows. Read again only after something was written. */
function stored(): string {
  const changes = Number(shop.db.prepare('SELECT total_changes()').pluck().get())
  const known = tables().filter(table => table !== notes)
  // A write to the table left out above moves the count too, but the rows read again give the same
  // text.
  if (changes !== last.changes)
    last = { changes, rows: JSON.stringify(known.map(table => shop.db.prepare(`SELECT * FROM ${table}`).all())) }
  return last.rows
}

/** What the language, the database or the system says. */
const foreign =
  /\b(undefined|null|NaN|object|function|iterable|Cannot|Invalid|SQLITE|constraint|column|datatype|ENOENT)\b/

test('a request of a wrong shape is answered in the operator’s language and leaves nothing half stored', async () => {
  const nulls = Object.fromEntries(fieldNames().map(name => [name, null]))
  const channels = [...channelGroups, ...unguardedChannelGroups].flatMap(group => Object.keys(group) as ChannelName[])
  // Gathered rather than asserted one by one, so that a single run names all the channels at
  // fault.
  const wrong: string[] = []
  let before = stored()
  // Quitting would end the program under the remaining channels.
  for (const channel of channels.filter(name => name !== 'app:quit'))
    for (const [shape, request] of Object.entries({ null: null, list: [null], text: 'texto', nulls })) {
      forgetPinGuesses()
      if (!state.currentOperator) {
        shop.login(ritaPin)
        // A request may have ended the operator's session. Logging in again can write rows, which
        // must not be blamed on the next request.
        before = stored()
      }
      const answer = shop.desktop.request(channel, request)
      const refusal = await answer.then(
        () => '',
        error => String(error.message).replace(/^.*?': (\w*Error: )?/, ''),
      )
      if (foreign.test(refusal)) wrong.push(`${channel}, ${shape}: ${refusal}`)
      const after = stored()
      // An accepted request may store something, so the comparison counts for refused ones and the
      // snapshot moves on after each.
      if (refusal && after !== before) wrong.push(`${channel}, ${shape}: stored something`)
      before = after
    }
  expect(wrong).toEqual([])
})

const tooMuch = 1_000_000_000
const line = { description: 'Pão', quantity: 1, unitPrice: tooMuch }
// The first case writes the same billion as text, with points for thousands and a comma for cents.
test.each<[ChannelName, object]>([
  ['products:save', { data: { name: 'Pão', price: '1.000.000.000,00' } }],
  ['products:save', { data: { name: 'Pão', price: 1, promotion_price: tooMuch } }],
  ['products:save', { data: { name: 'Pão', price: 1, variants: [{ name: 'P', stock: tooMuch }] } }],
  ['db:insert', { table: 'customers', data: { name: 'Ana', whatsapp: '11987654321', credit_limit: tooMuch } }],
  ['quotes:save', { customerName: 'Ana', items: [line] }],
  ['vertical:service:save', { name: 'Corte', price: tooMuch }],
  ['cash:open', { openingAmount: tooMuch }],
])('%s stores no amount that no shop has: %j', async (channel, request) => {
  const before = stored()
  await expect(shop.desktop.request(channel, request)).rejects.toThrow(/Confira os? valor/)
  expect(stored()).toBe(before)
})
