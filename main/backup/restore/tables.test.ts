/*
 * Checks what the tables owe after a day was put back and its sales were fetched from a later
 * copy. The setup makes yesterday's copy with three open tables and a quote, then lets a day of
 * payments and new orders follow. The tests go back and forth between that copy, the one a restore
 * makes beforehand and one made before a cleanup, and compare what remains to be paid at each
 * table.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../cleanup/scopes')),
  ...(await import('../local-backup')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
let host: (typeof company.computers)[number]
let yesterday: string
beforeEach(async () => {
  company = await openCompany({ computers: 1, modules })
  host = company.computers[0]!
  host.offline(true)
  host.login(ritaPin)
  for (const [name, price] of Object.entries({ Prato: 60, Suco: 8 })) host.modules.stockProduct({ name, price })
  await host.invoke('cash:open', { openingAmount: 100 })
  await host.invoke('delivery:tables:create-batch', { quantity: 3 })
  // Each table gets one Prato, so yesterday's copy has 60 open at all three.
  for (const table of [1, 2, 3]) await serve(table, [1])
  await host.invoke('quotes:save', {
    customerName: 'Ana',
    items: [{ id: 'a', productId: 1, description: 'Prato', quantity: 1, unitPrice: 60 }],
  } as never)
  yesterday = (await host.modules.createLocalBackup(host.modules.beforeCostRepair, false)).fileName

  // The first guests pay and others come, the second ones order more and pay some of it, the third ones only stay.
  await pay(1, 10)
  // 10 was paid ahead, so 50 in cash closes the bill of 60. The Suco served next belongs to new
  // guests.
  await host.invoke('sales:create', { tableId: 1, items: [], payments: [host.modules.cash(50)] } as never)
  await serve(1, [2])
  await serve(2, [1, 2])
  await pay(2, 65)
  await host.invoke('sales:create', {
    quoteId: 1,
    items: [{ id: 1, price: 60, quantity: 1, quote_item_id: 'a' }],
    payments: [host.modules.cash(60)],
  } as never)
})
afterEach(() => company.close())

const rows = (sql: string) => host.db.prepare(sql).all()
/** Puts the whole tab on a table: what stands there already, and more. */
async function serve(tableId: number, dishes: number[]) {
  // The tab is sent as a whole, so what stands there goes along, and a dish already on it is not
  // added twice: serve(2, [1, 2]) only adds the Suco.
  const { items } = await host.invoke('delivery:table:detail', { id: tableId })
  const more = dishes.filter(id => !items.some(({ product_id }) => product_id === id)).map(productId => ({ productId }))
  await host.invoke('delivery:table:send-preparation', { tableId, items: [...items, ...more] } as never)
}
const pay = (tableId: number, amount: number) =>
  host.invoke('delivery:table:partial-pay', { tableId, amount, methodId: 1 })
const due = async () =>
  Promise.all([1, 2, 3].map(async id => (await host.invoke('delivery:table:detail', { id })).remaining))
const documents = () =>
  ['restaurant_tables', 'restaurant_table_items', 'table_partial_payments', 'service_quotes'].map(name =>
    rows(`SELECT * FROM ${name} ORDER BY id`),
  )

async function restore(backupId: string, ...groups: string[]) {
  await host.invoke('backup:restore', { pin: ritaPin, backupId, groups })
  await host.kill()
  host.login(ritaPin)
}
/**
 * The copy that a restore makes of the database before changing it. After going back to yesterday,
 * this is where today's sales are.
 */
const preventive = () => host.modules.localBackupRows().find(({ id }) => id.includes(host.modules.beforeRestore))!.id

test('whoever paid today owes nothing once a day was put back and today’s sales fetched', async () => {
  const today = documents()
  // Table 1 has only the new Suco at 8, table 2 has 68 less the 65 paid ahead, and table 3 has its
  // Prato at 60.
  expect(await due()).toEqual([8, 3, 60])
  await restore(yesterday, 'full')
  expect(await due()).toEqual([60, 60, 60])
  await restore(preventive(), 'sales')
  expect(await due()).toEqual([8, 3, 60])
  // Whole rows are compared, quote included, so status, links and times must also be as they were
  // before the day was put back.
  expect(documents()).toEqual(today)
})

test('who sat down since the day was put back owes what they ordered', async () => {
  await restore(yesterday, 'full')
  const today = preventive()
  // Both tables now stand at 68. The fetched sales pay for the Prato on table 1 and 65 on table 2,
  // while the Suco ordered since stays open.
  for (const table of [1, 2]) await serve(table, [2])
  await restore(today, 'sales')
  expect(await due()).toEqual([8, 3, 60])
})

test('a month that was deleted and comes back opens no table again', async () => {
  const file = (await host.modules.createLocalBackup(host.modules.beforeCleanup, false)).fileName
  host.db.transaction(() => host.modules.cleanupSalesBetween('2000-01-01', '2100-01-01'))()
  // What they had paid ahead is gone with the sales, so they pay the whole.
  await host.invoke('sales:create', { tableId: 2, items: [], payments: [host.modules.cash(68)] } as never)
  await serve(2, [2])
  await restore(file, 'sales')
  // Table 2 owes 8 for the new Suco. The 65 that comes back belonged to guests who have left and
  // must not be taken off this bill, nor may their dishes open again.
  expect(await due()).toEqual([8, 8, 60])
})
