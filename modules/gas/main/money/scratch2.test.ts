/*
 * Sends every kind of product the fixtures can build through a delivery order and compares the
 * order, the sale and the stock along the way. fullCart fills the catalog and returns cart lines,
 * atDoor turns them into an order, and leave and bring take it to its sale. Some tests check that
 * totals, lines and stock come back unchanged; others only print what happened, for reading in the
 * console. The depot in d is opened anew for each test, so fullCart must run inside one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { applyPackageSaleMode } from '../../../../common/pricing/fractions'
import { itemsSubtotal } from '../../../../common/pricing/totals'
import { decorateProductRow } from '../../../../main/catalog/decorate'
import { productById } from '../../../../main/catalog/product-rows'
import { cash, stockProduct, stockVariant } from '../../../../main/sale/sale-fixtures'
import { reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import { type Depot, home, openDepot } from '../delivery-fixtures'

let d: Depot
beforeEach(async () => {
  d = await openDepot()
})
afterEach(() => d.shop.close())
const show = (...x: unknown[]) => console.log(...x.map(v => (typeof v === 'string' ? v : JSON.stringify(v, null, 1))))

/**
 * Creates the products in the current depot and returns one cart line for each way of selling: by
 * weight, by length, by package and by unit, by variant, by recipe, as a kit and with a returnable
 * container. Calling it twice in one depot would fail, as the relations table is created without a
 * check for an existing one.
 */
function fullCart() {
  // Reads the product back after storing it, so the line carries the decorated row and not just
  // the fields given here.
  const at = (product: Parameters<typeof stockProduct>[0]) => decorateProductRow(productById(stockProduct(product))!)
  const { db } = d.shop
  const cheese = at({ name: 'Queijo', product_type: 'weight', unit: 'KG', price: 39.9 })
  const cloth = at({ name: 'Tecido', product_type: 'meter', unit: 'M', price: 12.35 })
  const juice = at({
    name: 'Suco',
    fraction_sale_enabled: 1,
    unit: 'UN',
    package_quantity: 12,
    sale_unit_price: 2.5,
    sale_package_price: 27,
  })
  // The shirt has no price of its own; the cart line takes the 59.9 of its variant.
  const shirt = stockProduct({ name: 'Camisa', price: 0, stock: 7 })
  const blue = stockVariant({ product_id: shirt, name: 'Azul M', price: 59.9, stock: 7 })
  const syrup = stockProduct({
    name: 'Xarope',
    fraction_sale_enabled: 1,
    unit: 'L',
    package_unit: 'L',
    package_quantity: 5,
  })
  const cup = stockVariant({ product_id: syrup, name: 'Copo 300 ml', price: 9 })
  // Three drinks at 250 each need 750, more than the 700 in use, so the order cannot be met from
  // the opened bottle alone.
  const vodka = stockProduct({ name: 'Vodca', unit: 'UN', package_unit: 'L', stock: 10, stock_in_use: 700, cost: 8 })
  const drink = at({
    name: 'Caipirosca',
    price: 18,
    recipe_enabled: 1,
    recipe_stock_mode: 'manual',
    recipe_items_json: JSON.stringify([{ componentProductId: vodka, quantity: 250, unit: 'ML' }]),
  })
  const basket = at({ name: 'Cesta', price: 80 })
  db.exec(
    `CREATE TABLE autoparts_product_relations (id INTEGER PRIMARY KEY, product_id, related_product_id, relation_type, quantity, active)`,
  )
  // The basket holds two of the same vodka that the drink uses, so both lines draw on one stock.
  db.prepare("INSERT INTO autoparts_product_relations VALUES (1, ?, ?, 'kit_component', 2, 1)").run(basket.id, vodka)
  // The cart charges this container on a line of its own: two at 5, next to the two colas that
  // need it.
  const bottle = stockProduct({ name: 'Vasilhame', price: 5 })
  const cola = at({ name: 'Cola', price: 8, returnable_enabled: 1, return_product_id: bottle, lot_control: 1 })
  const items = [
    { ...cheese, quantity: 0.333 },
    { ...cloth, quantity: 1.25 },
    { ...(applyPackageSaleMode(juice as never, 'package') as object), quantity: 2 },
    { ...(applyPackageSaleMode(juice as never, 'unit') as object), quantity: 3 },
    { ...decorateProductRow(productById(shirt)!), price: 59.9, variant_id: blue, variant_name: 'Azul M', quantity: 1 },
    { ...decorateProductRow(productById(syrup)!), price: 9, variant_id: cup, variant_name: 'Copo 300 ml', quantity: 2 },
    { ...drink, quantity: 3 },
    { ...basket, quantity: 1 },
    { ...cola, quantity: 2 },
    { id: bottle, price: 5, quantity: 2, line_key: 'returnable-charge:x', returnable_charge: 1 },
  ]
  return items as any[]
}
/**
 * Maps each name to its stock and the amount in use; variants have no such amount and get 0. Names
 * are the keys, so a name used twice would keep only one entry.
 */
const stocks = () =>
  Object.fromEntries(
    d.shop.db
      .prepare('SELECT name, stock, stock_in_use FROM products UNION ALL SELECT name, stock, 0 FROM product_variants')
      .raw()
      .all()
      .map((r: any) => [r[0], [r[1], r[2]]]),
  )

test('all kinds', async () => {
  // Gives cash a discount that the order is made with, while the driver later brings Pix.
  d.shop.db.exec("UPDATE payment_methods SET discount_percent = 5 WHERE code = 'cash'")
  const items = fullCart()
  const sub = itemsSubtotal(items)
  // Five percent in whole cents, surcharge included: a subtotal of 93 plus 7 gives 500, divided by
  // 100 a discount of 5.
  const discount = Math.round((sub + 7) * 5) / 100
  const total = Math.round((sub + 7 - discount) * 100) / 100
  // Taken after fullCart has stored its products and before the order exists, so it is the state
  // that cancelling has to restore.
  const before = stocks()
  const made = await d.atDoor(items, total, { checkout: { surchargeMode: 'fixed', surchargeValue: 7, discount } })
  show(
    made.items.map(i => [i.name, i.variant_name, i.quantity, i.unit, i.price_cents, i.total_cents]),
    [sub, total, made.total_cents, made.discount_cents],
  )
  show(
    d.shop.db
      .prepare(
        'SELECT p.name, r.variant_id, r.quantity FROM gas_stock_reservations524 r JOIN products p ON p.id = r.product_id',
      )
      .raw()
      .all(),
  )
  await d.leave(made)
  // Changes prices and withdraws the cheese while the order is on the road. The sale printed below
  // shows whether it follows the order or the catalog.
  d.shop.db.exec(
    `UPDATE products SET price = price * 2, sale_unit_price = 9, sale_package_price = 99; UPDATE product_variants SET price = 1; UPDATE products SET active = 0 WHERE name = 'Queijo'`,
  )
  // A failure is printed and becomes null, so the stock can still be compared; the cancelling
  // below is then skipped.
  const done = await d.bring(made, { methodCode: 'pix_manual' }).catch(e => {
    show('FAIL', String(e))
    return null
  })
  show(
    d.shop.db.prepare('SELECT total, discount, surcharge_amount, subtotal FROM sales').all(),
    d.shop.db
      .prepare('SELECT description, quantity, unit, unit_price, total, stock_quantity FROM sale_items')
      .raw()
      .all(),
  )
  const after = stocks()
  show(Object.entries(after).map(([n, v]) => [n, (before as any)[n], v]))
  // same by the counter
  if (done)
    await d.shop.invoke('sales:cancel', { saleId: done.sale_id!, reason: 'O cliente devolveu tudo', pin: ritaPin })
  // Covers both amounts for each name, so the opened bottle has to be as full as before, too.
  expect(stocks()).toEqual(before)
})

test('edit of all kinds', async () => {
  const items = fullCart()
  const made = await d.atDoor(items, itemsSubtotal(items))
  // The request carries no prices, and the container is left out of its items.
  const edited = await d.ask('save', {
    id: made.id,
    version: made.version,
    requestId: 'e',
    customer: { id: d.ana, ...home },
    methodCode: 'cash',
    deliveryFee: 0,
    items: made.items
      .filter(i => i.name !== 'Vasilhame')
      .map(i => ({ id: i.id, productId: i.product_id, variantId: i.variant_id, quantity: i.quantity })),
  })
  // An edit that changes nothing must not change the total.
  expect(edited.total_cents).toBe(made.total_cents)
  // Line ids may differ after saving, so they are left out. All lines of the first order are
  // expected again, a container line included, though the request did not name it.
  expect(edited.items.map(({ id, ...i }) => i)).toEqual(made.items.map(({ id, ...i }) => i))
})

test('opened bottle', async () => {
  // No closed bottle is left, only the 700 in use. The two drinks ordered first take 500, and the
  // one sold at the till next would need 250 of the remaining 200.
  const vodka = stockProduct({ name: 'Vodca', unit: 'UN', package_unit: 'L', stock: 0, stock_in_use: 700, cost: 8 })
  const drink = stockProduct({
    name: 'Caipirosca',
    price: 18,
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([{ componentProductId: vodka, quantity: 250, unit: 'ML' }]),
  })
  await d.atDoor([{ id: drink, quantity: 2 }], 36).then(
    () => show('ok'),
    e => show('FAIL', String(e)),
  )
  await d.shop.invoke('sales:create', { items: [{ id: drink, quantity: 1 }], payments: [cash(18)] } as never).then(
    () => show('ok'),
    e => show('FAIL', String(e)),
  )
})
test('agreed, customer deleted', async () => {
  const p = {
    requestId: 'k',
    items: [{ id: d.gas, quantity: 1 }],
    payments: [{ methodCode: 'pix_manual', amount: 110, externalPaymentId: 'x1' }],
    deliveryCheckout524: { customer: { id: d.ana, ...home } },
  }
  // The seal is obtained while the customer still exists and is handed in after the customer is
  // gone.
  const { seal } = (await d.shop.invoke('sales:agree', p as never)) as any
  d.shop.db.exec("UPDATE customers SET active = 0, deleted_at = 'x'")
  // Sends the same payload and requestId that were agreed on, with only the seal added.
  const s = (await d.shop.invoke('sales:create', { ...p, agreement: seal } as never)) as any
  const { rows } = await d.ask<any>('overview')
  // Shows whether an order was made and whether it points to the sale just created.
  show(rows.length, rows[0]?.sale_id, s.id)
  // in waiting order with deleted customer: cancel
  await d.ask('cancel', { id: rows[0].id, version: rows[0].version, reason: 'Desistiu', pin: ritaPin }).then(
    o => show(o.status, o.events),
    e => show('FAIL', String(e)),
  )
})
