/*
 * Runs the combo refresh against a real shop database, with one combo, Dose, made of 250 ml of
 * Rum. The tests change products by plain SQL and then look at which combos were recomputed and
 * with what figures. They also cover the product and recipe calls that show the same data, and the
 * differences on a terminal.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { previewRecipe, recipeBasis } from '../../common/catalog/recipe-cost'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { setSetting } from '../frame/settings'
import { stockProduct } from '../sale/sale-fixtures'
import { rebuildComboLinks, refreshLinkedCombos } from './combos'
import { productById } from './product-rows'

let shop: Shop
let rum: number
let combo: number
// Rum costs 8 a litre and 3 litres are in stock, so a Dose costs 0.25 x 8 = 2 and 3 / 0.25 = 12
// can be made. At a price of 10 the margin is 8 / 2 = 400 percent.
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
  rum = stockProduct({ name: 'Rum', cost: 8, stock: 3, unit: 'L', package_unit: 'L' })
  stockProduct({ name: 'Pão' })
  const recipe_items_json = JSON.stringify([{ componentProductId: rum, quantity: 250, unit: 'ML' }])
  combo = stockProduct({ name: 'Dose', recipe_enabled: 1, recipe_items_json, cost: 0, stock: 0 })
  // Creates the links and uses up the notes left by the inserts, so that later refreshes answer
  // only for what a test changes.
  refreshLinkedCombos()
})
afterEach(() => shop.close())

const change = (sql: string) => {
  shop.db.exec(`UPDATE products SET ${sql}`)
  return refreshLinkedCombos()
}

test('a combo follows its components, and nothing else wakes it', () => {
  expect(productById(combo)).toMatchObject({ cost: 2, recipe_cost: 2, stock: 12, margin_percent: 400 })
  expect(change(`cost = 12 WHERE id = ${rum}`)).toEqual([combo])
  expect(productById(combo)).toMatchObject({ cost: 3, stock: 12 })
  // The two empty answers have different reasons. The price of Rum is watched, so Dose is
  // recomputed but comes out the same; Pão is in no combo, so nothing is noted.
  expect([change(`price = 99 WHERE id = ${rum}`), change("stock = 1 WHERE name = 'Pão'")]).toEqual([[], []])

  // An inactive component makes the recipe throw; the message is stored and the stock drops from
  // 12 to 0, which counts as a change.
  expect(change(`active = 0 WHERE id = ${rum}`)).toEqual([combo])
  expect(productById(combo)!.stock).toBe(0)
  const errors = () => shop.db.prepare('SELECT message FROM combo_errors523').pluck().all()
  expect(errors()).toEqual(['O componente Rum do combo Dose está inativo.'])
  expect(change(`active = 1 WHERE id = ${rum}`)).toEqual([combo])
  expect(errors()).toEqual([])
  change(`recipe_enabled = 0 WHERE id = ${combo}`)
  // Switching the recipe off removed its links, so Rum no longer leads to any combo.
  expect(change(`cost = 1 WHERE id = ${rum}`)).toEqual([])
})

test('whoever buys a component sees the combos that it goes into, however their recipes were written', async () => {
  // An older way of writing an entry, with other field names and a small unit letter; the answer
  // must still come out as quantity 2 in L.
  const old = JSON.stringify([{ product_id: rum, qty: 2, unit: 'l' }])
  shop.db.prepare('UPDATE products SET recipe_items_json = ? WHERE id = ?').run(old, combo)
  const components = [{ name: 'Produto vinculado', quantity: 2, unit: 'L' }]
  const combos = [{ id: combo, name: 'Dose', price: 10, quantity: 2, unit: 'L', components }]
  expect(await shop.invoke('products:get', { id: rum, invoicePrices451: true })).toMatchObject({
    invoicePrices451: { combos },
  })
})

test('a terminal shows the new figures and leaves the cloud to the Host; an opening finds what it missed', () => {
  setSetting('device_role', 'terminal')
  // A filled hash makes it visible if the terminal were to blank it, as a write elsewhere does.
  shop.db.exec("UPDATE products SET cloud_payload_hash = 'h'")
  const before = productById(combo)!
  change(`cost = 12 WHERE id = ${rum}`)
  expect(productById(combo)).toMatchObject({ cost: 3, updated_at: before.updated_at, cloud_payload_hash: 'h' })
  // Wipes the note and the link that would have led to Dose. The rebuild must find it from the
  // recipe alone: 0.25 x 4 = 1.
  shop.db.exec(`UPDATE products SET cost = 4 WHERE id = ${rum}; DELETE FROM combo_dirty523; DELETE FROM combo_links523`)
  rebuildComboLinks(shop.db)
  expect(productById(combo)!.cost).toBe(1)
})

test('the editor offers what can be a component and tells the same figures as the sale', async () => {
  stockProduct({ name: 'Gelo', product_type: 'service' })
  stockProduct({ name: 'Limão', active: 0 })
  // The search matches nothing, yet the selected Rum is returned so that its row can be shown.
  // Dose is selected too but left out, being a combo itself.
  const options = await shop.invoke('products:recipe-options', { search: 'nada', selectedIds: [rum, combo], limit: 5 })
  expect(options).toMatchObject({ rows: [{ id: rum }], matchIds: [], hasMore: false, limit: 5 })
  const all = await shop.invoke('products:recipe-options', { excludeId: rum })
  expect(all.rows.map(({ name }) => name)).toEqual(['Pão'])

  const item = { componentProductId: rum, quantity: 250, unit: 'ML' }
  const preview = previewRecipe([item], options.rows)
  const sale = await shop.invoke('products:recipe-preview', { product: { recipe_items_json: [item] } })
  expect(preview).toMatchObject({ unitCost: sale.unitCost, maxBuildable: sale.maxBuildable, valid: true })
  expect([preview.unitCost, preview.maxBuildable]).toEqual([2, 12])
  const free = { id: 9, name: 'Água', recipeBasis542: recipeBasis({ unit: 'UN', stock: 2 }) }
  // One fault for each expected message, in order: Rum twice, KG for a product counted in UN, and
  // an id with no row among the options.
  const wrong = [item, item, { id: 9, quantity: 1, unit: 'KG' }, { id: 8 }]
  expect(previewRecipe(wrong, [...options.rows, free]).errors).toEqual([
    'Este componente já está na composição. Some as quantidades na mesma linha.',
    'Escolha uma unidade compatível com Água.',
    'Aguardando os dados atuais do componente.',
  ])
  // A component without a cost is named in missingCosts, so the total is not taken for complete.
  expect(previewRecipe([{ id: 9, quantity: 1 }], [free])).toMatchObject({ missingCosts: ['Água'], costComplete: false })
})
