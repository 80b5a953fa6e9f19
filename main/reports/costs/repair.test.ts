/*
 * Runs the cost repair through its two channels against a real shop with a database and backup
 * folder. One test sells the same cart before and after the costs change and expects the repaired
 * sale to equal the later one. A table then tries how a single line finds its product, or why it
 * doesn't. The last table makes the repair fail at different points and expects the stored rows to
 * stay as they were.
 */
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { costRepairWord } from '../../../common/reports/cost-repair'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { PdvDatabase } from '../../database/connection'
import { saleItems, sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { sell } from '../../returns/money/money-fixtures'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'

let shop: Shop
// A fresh shop for each test, so ids start again and no backup is left from another test.
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

/**
 * The day has to lie within the period that a preview without dates looks at, or the line would
 * not be counted.
 */
const sale = {
  number: '1',
  subtotal: 20,
  total: 20,
  payment_method: 'cash',
  created_at: '2026-07-30T12:00:00.000Z',
} satisfies Partial<RowOf<typeof sales>>

const apply = () => shop.invoke('reports:cost-repair-apply', { confirm: costRepairWord })
const preview = () => shop.invoke('reports:cost-repair-preview', {})
const rows = (sql: string, ...values: unknown[]) => shop.db.prepare(sql).all(...values)
/**
 * Leaves out the ids, so that the lines of two sales can be compared.
 */
const lines = (saleId: number) => rows('SELECT description, quantity, cost FROM sale_items WHERE sale_id = ?', saleId)
const result = (saleId: number) =>
  rows('SELECT product_cost_total, additional_cost_total, net_revenue, net_profit FROM sales WHERE id = ?', saleId)
/**
 * No folder means no copy yet. Copies are looked for in subfolders, too.
 */
const backups = () => {
  const folder = join(shop.desktop.folder('userData'), 'backups')
  return existsSync(folder) ? readdirSync(folder, { recursive: true }).filter(name => String(name).endsWith('.db')) : []
}

/** A box, loose pieces, a size, a combo and a service, all with costs that will turn out wrong. */
function cart() {
  const juice = stockProduct({
    name: 'Suco',
    fraction_sale_enabled: 1,
    package_quantity: 12,
    sale_unit_price: 5,
    sale_package_price: 48,
    fraction_options_json: '[{"id":"seis","label":"Meia caixa","quantity":6,"unit":"UN","price":25}]',
  })
  const shirt = stockProduct({ name: 'Camiseta', extra_costs_json: '[{"label":"Embalagem","type":"fixed","value":2}]' })
  const small = stockVariant({ product_id: shirt, name: 'P', price: 50, cost: 20 })
  const rum = stockProduct({ name: 'Rum', package_unit: 'ML', package_quantity: 1000, cost: 40 })
  // Takes 250 of the 1000 ML in a package of rum: at a cost of 40 that makes 10, at 60 it makes
  // 15.
  const drink = stockProduct({
    name: 'Drinque',
    price: 18,
    recipe_enabled: 1,
    recipe_stock_mode: 'manual',
    recipe_items_json: JSON.stringify([{ componentProductId: rum, quantity: 250, unit: 'ML' }]),
  })
  const repair = stockProduct({ name: 'Conserto', product_type: 'service', unit: 'SERV', price: 30, cost: 1 })
  const items = [
    { id: juice, quantity: 1, fraction_mode: 'package' },
    { id: juice, quantity: 3, fraction_mode: 'unit' },
    { id: juice, quantity: 1, fraction_mode: 'preset', fraction_preset_id: 'seis' },
    { id: shirt, quantity: 1, variant_id: small },
    { id: drink, quantity: 2 },
    { id: repair, quantity: 1 },
  ]
  // In the order of the items: three loose juices at 5 make 15, two drinks at 18 make 36, and the
  // whole comes to 204.
  return { items, total: 48 + 15 + 25 + 50 + 36 + 30 }
}

test('old sales get what the same sale would cost today, and a copy of the shop lies there before', async () => {
  const { items, total } = cart()
  const old = await sell(shop, { items }, total)
  // Only costs change, no prices, so the two sales may differ in nothing else. The shirt's own 99
  // must not show up, as its size has a cost of 27.5. The mark in synced_at lets the test see it
  // being cleared.
  shop.db.exec(`UPDATE sales SET synced_at = 'sim';
    UPDATE products SET cost = 3.25 WHERE name = 'Suco'; UPDATE products SET cost = 99 WHERE name = 'Camiseta';
    UPDATE product_variants SET cost = 27.5; UPDATE products SET cost = 60 WHERE name = 'Rum';
    UPDATE products SET cost = 8 WHERE name = 'Conserto'`)
  const today = await sell(shop, { items }, total)
  shop.login(ritaPin)

  const before = await preview()
  // Two sales of six lines each are counted, but only the older one differs from today's costs.
  expect(before).toMatchObject({ saleCount: 2, itemCount: 12, changedItems: 6, affectedSales: 1, unmatchedItems: 0 })
  expect(before.changes).toHaveLength(6)
  // Two drinks at 5 more each cost 10 more, the largest impact, so they come first.
  expect(before.changes[0]).toMatchObject({ name: 'Drinque', currentUnitCost: 10, nextUnitCost: 15, impact: -10 })
  const done = await apply()
  // The later sale is the yardstick: the sale itself wrote its costs and profit, not the repair.
  expect(lines(old.id)).toEqual(lines(today.id))
  expect(result(old.id)).toEqual(result(today.id))
  expect(done).toMatchObject({ changedItems: 6, affectedSales: 1, backup: {}, preview: { canApply: false } })
  // The profit foretold by the plan has to equal what the rewritten sales add up to.
  expect(done.preview.currentProfit).toBe(before.proposedProfit)
  expect(backups()).toEqual([expect.stringContaining(done.backup!.fileName)])
  expect(rows('SELECT synced_at FROM sales ORDER BY id')).toEqual([{ synced_at: null }, { synced_at: null }])
  expect(
    rows("SELECT user_id, details ->> 'previousProfit' AS profit FROM audit_logs WHERE action LIKE 'rep%'"),
  ).toEqual([{ user_id: state.currentOperator!.id, profit: before.currentProfit }])
  // A second run finds nothing to change and ends before the copy, which is why there is still
  // just one.
  expect(await apply()).toMatchObject({ changedItems: 0, affectedSales: 0 })
  expect(backups()).toHaveLength(1)
})

/**
 * Two pieces at a stored cost of 4; each case below overrides only what it is about.
 */
const item = { description: 'Arroz', quantity: 2, unit_price: 10, total: 20, cost: 4, stock_quantity: 2 }

// A number is the new unit cost, a text is part of the reason for finding none, and "unchanged"
// stands for a line in neither list.
test.each<[string, object, string | number]>([
  ['its name, however it was written', { description: 'ARRÓZ' }, 6],
  ['another name', { description: 'Arroz integral' }, 'Produto atual não encontrado pelo nome.'],
  ['a name that two products have', { description: 'Feijão' }, 'Mais de um produto possui este nome.'],
  ['the same, and the product itself', { description: 'Feijão', product_id: 2 }, 7],
  ['a product that was deleted', { description: 'Sal', product_id: 4 }, 'Produto atual não encontrado pelo nome.'],
  ['a box that is not sold any more', { unit: 'CX', stock_quantity: 24 }, 'O produto não é mais vendido nesta unidade'],
  ['a sale from before the stock was noted', { stock_quantity: 0 }, 6],
  ['a size', { description: 'Camiseta • P', variant_id: 1, variant_name: 'P' }, 9],
  ['a size that is gone', { description: 'Camiseta • G', variant_id: 2, variant_name: 'G' }, 'O tamanho ou a cor'],
  ['a combo that lacks a part', { description: 'Cesta' }, 'O combo Cesta não possui componentes'],
  ['half a cent less than the tolerance', { cost: 5.996 }, 'unchanged'],
])('a line is known by %s', async (_, sold, expected) => {
  // The order matters, as the cases refer to ids: Feijão is product 2 and Sal is product 4. The
  // two spellings of Feijão share one name key.
  stockProduct({ name: 'Arroz', cost: 6 })
  stockProduct({ name: 'Feijão', cost: 7 })
  stockProduct({ name: 'feijao', cost: 8 })
  stockProduct({ name: 'Sal', deleted_at: '2026-01-01' })
  stockVariant({ product_id: stockProduct({ name: 'Camiseta' }), name: 'P', cost: 9 })
  // Its recipe is switched on but has no parts, so working out its cost throws, and the message
  // becomes the reason.
  stockProduct({ name: 'Cesta', recipe_enabled: 1 })
  insertRow(shop.db, sales, sale)
  insertRow(shop.db, saleItems, { sale_id: 1, ...item, ...sold })
  shop.login(ritaPin)
  const { changes, unmatched, itemCount } = await preview()
  // There is a single line, so the first entry of either list must be the one in question.
  const known = changes[0]?.nextUnitCost ?? unmatched[0]?.reason ?? 'unchanged'
  expect(itemCount).toBe(1)
  expect(known).toEqual(typeof expected === 'number' ? expected : expect.stringContaining(expected))
})

// Each step runs after a login that may repair costs. The trigger fails the audit entry, which is
// written after the new costs, so that case shows them being rolled back.
test.each<[string, () => unknown, string]>([
  ['a cashier', () => shop.login(julianaPin), 'Somente administrador ou gerente pode recalcular os custos históricos.'],
  ['another company meanwhile', () => companyChangesDuringCopy(), 'A empresa foi trocada'],
  [
    'a failure on the way',
    () => shop.db.exec("CREATE TRIGGER broken BEFORE INSERT ON audit_logs BEGIN SELECT RAISE(ABORT, 'disco'); END"),
    'disco',
  ],
])('%s changes no sale', async (_, prepare, message) => {
  // The cost must differ from the line's 4: with nothing to change, the repair would end early
  // instead of reaching the copy or the audit entry.
  stockProduct({ name: 'Arroz', cost: 6 })
  insertRow(shop.db, sales, sale)
  insertRow(shop.db, saleItems, { sale_id: 1, ...item })
  shop.login(ritaPin)
  prepare()
  const stored = () => [rows('SELECT * FROM sales'), rows('SELECT * FROM sale_items')]
  const before = stored()
  await expect(apply()).rejects.toThrow(message)
  // A wrong confirmation has to be refused as well.
  await expect(shop.invoke('reports:cost-repair-apply', { confirm: 'recalcular_custos' })).rejects.toThrow()
  expect(stored()).toEqual(before)
})

/** As if somebody had opened the other shop while the copy was written. */
function companyChangesDuringCopy() {
  // Taken before the spy replaces it, so that the real copy is still written.
  const { backup } = PdvDatabase.prototype
  vi.spyOn(PdvDatabase.prototype, 'backup').mockImplementationOnce(async function (this: PdvDatabase, ...file) {
    const done = await backup.apply(this, file)
    // Raised only when the copy is done: the check after the plan still passes, and the one after
    // the copy has to stop the repair.
    state.tenantRuntimeEpoch += 1
    return done
  })
}
