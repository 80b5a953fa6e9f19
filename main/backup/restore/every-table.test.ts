import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { fillEachTable } from '../../cleanup/cleanup-fixtures'
import { withLinkIndexes } from '../../cleanup/rows'
import { cleanupCustomers, cleanupEverything } from '../../cleanup/scopes'
import { openTill } from '../../sale/sale-fixtures'
import { createLocalBackup } from '../local-backup'
import { restoreGroups } from './records'
import { applySelectiveBackupRestore } from './selective'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  fillEachTable(shop.db)
})
afterEach(() => shop.close())

type Books = Record<string, Record<string, unknown>[]>
function books(): Books {
  const names = shop.db
    .prepare<[], string>(
      "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name",
    )
    .pluck()
    .all()
  return Object.fromEntries(names.map(name => [name, shop.db.prepare(`SELECT * FROM ${name}`).all() as Books[string]]))
}

/** What a wipe took and the copy's groups did not bring back. */
async function wipedAndRestored(wipe: () => unknown, groups: string[]) {
  const before = books()
  const { filePath } = await createLocalBackup('manual', false)
  shop.db.transaction(() => withLinkIndexes(wipe))()
  const wiped = books()
  await applySelectiveBackupRestore(filePath, groups, { id: 1 }, 'local:x')
  const after = books()
  expect(shop.db.pragma('foreign_key_check')).toEqual([])
  return { before, wiped, after }
}

test('all groups of a copy together bring back a row of each table that a shop can empty', async () => {
  const { before, after } = await wipedAndRestored(cleanupEverything, Object.keys(restoreGroups).slice(1))
  const gone = Object.keys(before).filter(table => before[table]!.length && !after[table]!.length)
  expect(gone).toEqual(
    [
      // Stock stays what all tills made of it: a movement that came back would travel a second time.
      ...['stock_adjustments', 'stock_counted_away', 'shelf_counts'],
      // On its way when the copy was made, or known to answer a repeated request.
      ...['online_order_outbox', 'online_order_ack_outbox', 'online_order_view_outbox', 'company_whatsapp_pending'],
      ...['returns_waiting', 'catalog_sync_conflicts', 'remote_commands_done', 'sheet_sales'],
      ...['customer_debt_receipts458', 'finance_payment_batches'],
      // The cloud knows them, and other companies and registers what is theirs.
      ...['online_order_inbox', 'storefront_customer_links', 'autoparts_catalog_sync', 'branch_maps514'],
      ...Object.keys(before).filter(table => /^host_(?!master)/.test(table)),
      // Nothing is ever written there.
      'service_availability',
    ].sort(),
  )
})

test('customers who were wiped are named again wherever they were', async () => {
  const { before, wiped, after } = await wipedAndRestored(cleanupCustomers, ['customers'])
  const nameless = Object.entries(before).flatMap(([table, [was]]) => {
    const [now] = after[table]!
    if (!was) return []
    if (!now) return [table]
    return Object.keys(was)
      .filter(column => now[column] !== was[column] && now[column] === wiped[table]![0]?.[column])
      .map(column => `${table}.${column}`)
  })
  // Copies of other registers' sales and of the store's orders say of nobody which customer that is.
  const ofTheCloud = /^(host|online_order)_/
  expect(nameless.filter(name => !ofTheCloud.test(name)).sort()).toEqual(
    [
      // Messages and answers of that moment, and what is worked out anew.
      ...['company_whatsapp_pending', 'credit_payments.allocation_json', 'customer_debt_receipts458'],
      ...['customers.updated_at', 'customers.credit_balance', 'finance_history_credit_payments.allocation_json'],
      // Guests, who have left.
      ...['preparation_tickets.customer_name', 'restaurant_tables.customer_name'],
      // The next look at the debt writes the name, and the next order the link.
      ...['reminders.title', 'storefront_customer_links'],
    ].sort(),
  )
})
