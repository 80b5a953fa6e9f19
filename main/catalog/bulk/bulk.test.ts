/*
 * Exercises the bulk operations on products through the same channels that screens call: status,
 * boxes, mass edits and the selection of ids. Each test gets a shop of its own with an operator
 * logged in, puts products straight into the database, invokes a channel and reads the rows back.
 * Many cases mix a product that accepts the change with one that does not, to show whether the
 * latter is skipped or stops the whole batch.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import type { PayloadOf } from '../../program/channels'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { repairProducts } from '../product/repair'
import { productById } from '../product-rows'

let shop: Shop
beforeEach(async () => {
  // The fixed time matters to the selection test at the end, whose expiry dates lie just before
  // and shortly after this day.
  shop = await openShop({ login: ritaPin, at: '2026-07-31T15:00:00Z' })
})
afterEach(() => shop.close())

test('products go off sale and off the store together', async () => {
  const id = stockProduct({ name: 'Pão', storefront_published: 1 })
  const set = (ids: unknown, active: unknown) => shop.invoke('products:bulk-status', { ids, active })
  // The id as text, the same id as a number and a negative one come down to a single product, and
  // the text '0' means off.
  expect(await set([String(id), id, -1], '0')).toMatchObject({ count: 1, ids: [id], active: 0 })
  expect(productById(id)).toMatchObject({ active: 0, storefront_published: 0 })
  expect(shop.pushes.at(-1)!.payload).toMatchObject({ source: 'products-bulk-status', productIds: [id], active: 0 })
  // A single id is accepted without a list. Going back on sale does not publish the product again:
  // that flag stays at 0.
  await set(id, true)
  expect(productById(id)).toMatchObject({ active: 1, storefront_published: 0 })
  await expect(set([], true)).rejects.toThrow('Selecione ao menos um produto.')
})

test('boxes are set up for those that can be sold loose', async () => {
  // It was cheaper once, and nobody edits the loose price of what is not sold loose.
  const tea = stockProduct({ name: 'Chá', price: 4.99, sale_unit_price: 3 })
  const ham = stockProduct({ name: 'Presunto', product_type: 'weight' })
  const set = (options: object) => shop.invoke('products:bulk-fraction', { ids: [tea, ham], ...options })
  // The box price is derived from the current price, 12 × 4.99 = 59.88, and the old loose price of
  // 3 gives way to 4.99. The weighed ham is skipped and named while the tea goes through, and the
  // unit is stored in capitals.
  expect(await set({ packageQuantity: '12', packageUnit: 'un', salePackageUnit: 'cx' })).toMatchObject({
    ids: [tea],
    skipped: 1,
    skippedNames: ['Presunto'],
  })
  expect(productById(tea)).toMatchObject({ sale_unit_price: 4.99, sale_package_price: 59.88, sale_package_unit: 'CX' })
  await expect(set({ salePackageUnit: 'UN' })).rejects.toThrow('nome diferente da unidade do conteúdo')
  await expect(set({ packageQuantity: 'x' })).rejects.toThrow('Informe um conteúdo maior que zero')
  // Switching boxes off skips nobody: the ham that could not be set up is counted here too.
  expect(await set({ enabled: false })).toMatchObject({ count: 2, skipped: 0 })
})

test('three boxes are thirty-six bottles, each at its share of the price and the cost', async () => {
  const boxes = { unit: 'CX', price: 60, cost: 36, stock: 3, min_stock: 1, quantity_price_value: 55 }
  const juice = stockProduct({ name: 'Suco', ...boxes, quantity_price_enabled: 1, quantity_price_min: 3 })
  const part = stockProduct({ name: 'Refil', ...boxes })
  // The recipe takes one CX of the refill. That use is what keeps the refill from being converted
  // below.
  const recipe_items_json = [{ componentProductId: part, quantity: 1, unit: 'CX' }]
  await shop.invoke('products:save', { data: { name: 'Kit', price: 99, recipe_enabled: 1, recipe_items_json } })
  const set = { ids: [juice, part], packageQuantity: 12, packageUnit: 'UN', salePackageUnit: 'CX' }
  // What the kit takes of it would be a bottle from now on.
  expect(await shop.invoke('products:bulk-fraction', set)).toMatchObject({ ids: [juice], skippedNames: ['Refil'] })
  // The product was kept in CX, the very unit that now names the box, so its figures are
  // converted: stock 3 × 12 = 36, minimum 1 × 12 = 12, cost 36 / 12 = 3 and price 60 / 12 = 5. The
  // quantity price of 55 was for a whole box and moves to the package fields.
  expect(productById(juice)).toMatchObject({
    ...{ unit: 'UN', stock: 36, min_stock: 12, cost: 3, price: 5, sale_unit_price: 5, sale_package_price: 60 },
    ...{ quantity_price_enabled: 0, package_quantity_price_enabled: 1, package_quantity_price_value: 55 },
  })
  expect(productById(part)).toMatchObject({ unit: 'CX', stock: 3, price: 60 })
})

test('of packets that come in boxes, each goes on costing what it did', async () => {
  // Neither unit is the CX of the box, so unlike the juice above nothing is divided: the stock
  // stays 40 and the price 5. Only the box price is new, 24 × 5 = 120.
  const ids = ['PCT', 'KIT'].map(unit => stockProduct({ name: unit, unit, price: 5, cost: 3, stock: 40 }))
  const set = { ids, packageQuantity: 24, packageUnit: 'UN', salePackageUnit: 'CX' }
  await shop.invoke('products:bulk-fraction', set)
  for (const id of ids)
    expect(productById(id)).toMatchObject({ unit: 'UN', stock: 40, cost: 3, price: 5, sale_package_price: 120 })
})

test('many products take the same edit, each from its own figures', async () => {
  const tea = stockProduct({ name: 'Chá', price: 20, cost: 10, category: 'Bebidas', subcategory: 'Quentes' })
  const juice = stockProduct({ name: 'Suco', price: 10, cost: 5, category: 'frutas', subcategory: 'Polpas', stock: 4 })
  const edit = (changes: Record<string, unknown>, ids = [tea, juice]) =>
    shop.invoke('products:bulk-update', { ids, changes })
  // The percentage wins over the fixed price sent with it: 20 becomes 22 and 10 becomes 11. The
  // tea changes category and loses its subcategory; the juice only has its category's capital
  // corrected and keeps it. The id among the changes does not renumber anything.
  await edit({ price: 10, price_adjust_percent: '10', ncm: '2202.10.00', brand: '', category: 'Frutas', id: 9 })
  expect(productById(tea)).toMatchObject({ price: 22, ncm: '22021000', category: 'Frutas', subcategory: '' })
  expect(productById(juice)).toMatchObject({ price: 11, category: 'Frutas', subcategory: 'Polpas' })
  // The margin in turn wins over the percentage and is added to the cost: 10 plus 50% is 15,
  // whatever the price was. Asking for the fiscal defaults leaves the CFOP sent along empty.
  await edit({ price_adjust_percent: 10, target_margin_percent: 50, use_fiscal_defaults: '1', cfop: '5102' })
  expect(productById(tea)).toMatchObject({ price: 15, margin_percent: 50, cfop: '', cfop_mode: 'auto' })

  // An older adjustment, written straight to the table so that the juice's stock stays 4.
  shop.db.prepare("INSERT INTO stock_adjustments (product_id, quantity, created_at) VALUES (?, 1, '')").run(juice)
  // Setting a balance is recorded as the difference, 100 - 4 = 96. The older adjustment must end
  // up ineligible for sync as well, and the juice is marked to force its stock on the cloud.
  await edit({ stock: '100' })
  const counts = shop.db.prepare('SELECT product_id, quantity, sync_eligible FROM stock_adjustments').raw().all()
  expect(counts).toEqual([
    [juice, 1, 0],
    [juice, 96, 0],
  ])
  expect([tea, juice].map(id => productById(id)!.cloud_stock_force)).toEqual([0, 1])

  // With a variant the tea's stock is a sum, which the last of the refused edits below depends on.
  stockVariant({ product_id: tea, name: 'P', stock: 3 })
  for (const [changes, message] of [
    [{}, 'Informe ao menos uma alteração.'],
    [{ name: ' ' }, 'Informe ao menos uma alteração.'],
    [{ name: 'X' }, 'O nome é único por produto.'],
    [{ price_adjust_percent: -500 }, 'O novo preço precisa ser maior que zero.'],
    [{ stock: 'x' }, 'Informe um saldo de estoque válido.'],
    [{ stock: 7 }, 'Chá: o estoque é a soma das variações.'],
  ] as const)
    await expect(edit(changes)).rejects.toThrow(message)
  // Names are compared without regard to case. The edit goes to one product, since a name for
  // several is refused earlier for another reason.
  await expect(edit({ name: 'SUCO' }, [tea])).rejects.toThrow('já pertence ao produto “Suco”.')
  // The edit to 7 was refused because of the tea, and the juice in the same batch was not written
  // either.
  expect(productById(juice)!.stock).toBe(100)
})

test('weighed goods are counted from now on, and what is sold by the box or in sizes is never weighed', async () => {
  const measured = { unit: 'KG', package_unit: 'KG' }
  const cheese = stockProduct({ name: 'Queijo', product_type: 'weight', fiscal_item_type: 'service', ...measured })
  const feed = stockProduct({ name: 'Ração', fraction_sale_enabled: 1, package_quantity: 25, ...measured })
  const sellBy = (product_type: string) =>
    shop.invoke('products:bulk-update', { ids: [cheese, feed], changes: { product_type } })
  // The cheese turns into counted goods in UN. The feed is sold by the box with its content in KG,
  // so its units must survive the same edit.
  await sellBy('product')
  const sold = () => [cheese, feed].map(id => productById(id))
  const counted = [
    { product_type: 'product', fiscal_item_type: 'goods', unit: 'UN', package_unit: 'UN' },
    { product_type: 'product', package_quantity: 25, ...measured },
  ]
  expect(sold()).toMatchObject(counted)
  // The feed refuses, and the cheese, which was weighed before and could be again, must stay as it
  // is: the batch is all or nothing.
  await expect(sellBy('weight')).rejects.toThrow('Ração: ')
  expect(sold()).toMatchObject(counted)
})

test('what is sold by the box is no service, and a margin on no cost is told as no change', async () => {
  const juice = stockProduct({ name: 'Suco', price: 5, cost: 0, fraction_sale_enabled: 1, package_quantity: 12 })
  const tea = stockProduct({ name: 'Chá', price: 5, cost: 2 })
  const edit = (ids: number[], changes: Record<string, unknown>) =>
    shop.invoke('products:bulk-update', { ids, changes })
  // The tea comes first and has no objection of its own, so finding it unchanged shows that
  // nothing is written before every product has passed.
  await expect(edit([tea, juice], { product_type: 'service' })).rejects.toThrow(
    'Suco: produto com caixa e avulso não é',
  )
  expect(productById(tea)).toMatchObject({ product_type: 'product' })
  await expect(edit([juice], { target_margin_percent: 50 })).rejects.toThrow('Nenhum dos produtos tem custo')
  // The tea goes to 2 × 1.5 = 3. The juice has no cost, so it keeps its 5 and is reported apart;
  // only when no product has a cost does the edit fail, as just above.
  expect(await edit([tea, juice], { target_margin_percent: 50 })).toMatchObject({ count: 1, withoutCost: 1 })
  expect([tea, juice].map(id => productById(id)!.price)).toEqual([3, 5])
})

// The bottle is 1000 times the millilitre, so a tiny rounding shows up in it. In the second row
// 0.0125 becomes 0.01375, and 13.75 for the bottle; cut to cents first, it would come to 10.
test.each([
  [0.05, 50, 55],
  [0.0125, 12.5, 13.75],
])('ten percent more on a millilitre at %d are ten percent more on its bottle', async (price, bottle, dearer) => {
  const boxes = { fraction_sale_enabled: 1, package_quantity: 1000, unit: 'ML', package_unit: 'ML' }
  const id = stockProduct({ ...boxes, price, sale_unit_price: price, sale_package_price: bottle, cost: 0.01 })
  await shop.invoke('products:bulk-update', { ids: [id], changes: { price_adjust_percent: 10 } })
  expect(productById(id)!.sale_package_price).toBe(dearer)
})

test('a unit holds beyond the next start, and takes nobody’s recipe, sizes or boxes', async () => {
  const tea = stockProduct({ name: 'Chá', package_quantity: 12 })
  const ham = stockProduct({ name: 'Presunto', product_type: 'weight', unit: 'KG', package_unit: 'KG' })
  const feed = stockProduct({ name: 'Ração', fraction_sale_enabled: 1, package_unit: 'KG', unit: 'KG' })
  const recipe_items_json = JSON.stringify([{ componentProductId: tea, quantity: 2, unit: 'UN' }])
  const basket = stockProduct({ name: 'Cesta', recipe_enabled: 1, recipe_items_json })
  const shirt = stockProduct({ name: 'Camisa' })
  stockVariant({ product_id: shirt, name: 'P' })
  const edit = (ids: number[], unit: string) => shop.invoke('products:bulk-update', { ids, changes: { unit } })
  // The basket has a recipe and the shirt has a size, and neither may take a weighing or measuring
  // unit. The tea in both batches is free to change, as the edit after these shows.
  await expect(edit([tea, basket], 'KG')).rejects.toThrow('Cesta: ')
  await expect(edit([tea, shirt], 'M')).rejects.toThrow('Camisa: ')
  // KG makes the tea a weighed product and resets its package quantity from 12 to 1. UN turns the
  // ham into a counted one, while the feed sold by the box keeps KG.
  await edit([tea], 'KG')
  await edit([ham, feed], 'UN')
  const goods = () => [tea, ham, feed, basket].map(id => productById(id))
  const before = goods()
  expect(before).toMatchObject([
    { product_type: 'weight', unit: 'KG', package_unit: 'KG', package_quantity: 1 },
    { product_type: 'product', unit: 'UN', package_unit: 'UN' },
    { product_type: 'product', unit: 'KG', package_unit: 'KG' },
    { recipe_enabled: 1, recipe_items_json },
  ])
  // The repair must find nothing to correct in what the edits left. Whole rows are compared, so
  // any field it rewrote would fail the test.
  repairProducts(shop.db)
  expect(goods()).toEqual(before)
})

test('a new price is the price at the till, whatever is sold there', async () => {
  const shirt = stockProduct({ name: 'Camisa', price: 50, cost: 20 })
  stockVariant({ product_id: shirt, name: 'P', price: 50, cost: 20 })
  stockVariant({ product_id: shirt, name: 'G', price: 60, cost: 30 })
  const boxes = { fraction_sale_enabled: 1, sale_unit_price: 2, sale_package_price: 20 }
  // Twenty is the box's own price, not a multiple of the loose one, so the edits below must leave
  // it alone.
  const tea = stockProduct({ name: 'Chá', price: 2, cost: 0, ...boxes })
  // Its boxes have no price of their own.
  const juice = stockProduct({ name: 'Suco', price: 2, ...boxes, package_quantity: 12, sale_package_price: 24 })
  // Returns the shirt, its sizes in order of creation, then the tea's price, loose price and box
  // price. The calls build on one another, as each one edits what the last one left.
  const prices = async (changes: Record<string, unknown>) => {
    await shop.invoke('products:bulk-update', { ids: [shirt, tea, juice], changes })
    const sizes = shop.db.prepare('SELECT price FROM product_variants ORDER BY id').pluck().all()
    const { price, sale_unit_price, sale_package_price } = productById(tea)!
    return [productById(shirt)!.price, sizes, price, sale_unit_price, sale_package_price]
  }
  // Each size rises from its own price, 50 to 55 and 60 to 66. The tea's loose price follows its
  // price to 2.2.
  expect(await prices({ price_adjust_percent: 10 })).toEqual([55, [55, 66], 2.2, 2.2, 20])
  // Its box was exactly 12 × 2, so it is recalculated as 12 × 2.2 = 26.4.
  expect(productById(juice)).toMatchObject({ price: 2.2, sale_unit_price: 2.2, sale_package_price: 26.4 })
  // The tea has no cost that a margin could be added to.
  expect(await prices({ target_margin_percent: 100 })).toEqual([40, [40, 60], 2.2, 2.2, 20])
  // A fixed price overrides the differences between sizes, which all become 30.
  expect(await prices({ price: 30, cost: 9 })).toEqual([30, [30, 30], 30, 30, 20])
})

test('"all" selects what the list shows', async () => {
  const ids = (filter: PayloadOf<'products:list-ids'>) => shop.invoke('products:list-ids', filter)
  // The 10 stands in the name and the price is 5, while the tea costs 10: searching for 10 has to
  // find the name and not the price.
  const ten = stockProduct({ name: 'Água 10 litros', price: 5, stock: 3 })
  // Made of other products, it has no stock that could be low.
  const basket = stockProduct({ name: 'Cesta', stock: 0, recipe_enabled: 1 })
  const tea = stockProduct({ name: 'Chá', price: 10, expiration_date: '2026-07-30' })
  // Off sale, and with the same expiry date as the bread, so that only the bread counts as
  // expiring.
  const milk = stockProduct({ name: 'Leite', active: 0, expiration_date: '2026-08-10' })
  const bread = stockProduct({ name: 'Pão', expiration_date: '2026-08-10' })
  // The import time falls after midnight, so a range that ends on 2026-05-02 has to include that
  // whole day. Only the tea is linked to the invoice.
  shop.db.exec(`INSERT INTO purchases (id, entry_date, created_at, updated_at) VALUES (1, '', '', '');
    INSERT INTO purchase_invoices (id, import_code, imported_at, created_at, updated_at) VALUES (7, 'N1', '2026-05-02T10', '', '');
    INSERT INTO purchase_invoice_product_links (purchase_invoice_id, purchase_id, product_id, linked_at) VALUES (7, 1, ${tea}, '')`)
  const cases: [PayloadOf<'products:list-ids'>, number[]][] = [
    [{}, [ten, basket, tea, milk, bread]],
    [{ search: '10' }, [ten]],
    [{ active: '0' }, [milk]],
    [{ inventoryStatus: 'low' }, [ten]],
    [{ inventoryStatus: 'expired' }, [tea]],
    [{ inventoryStatus: 'EXPIRING' }, [bread]],
    [{ inventoryStatus: 'duplicates' }, []],
    [{ invoiceIds: ['7'], invoiceDateFrom: '2026-05-01', invoiceDateTo: '2026-05-02' }, [tea]],
    [{ invoiceDateFrom: '2026-05-03' }, []],
  ]
  // The order of the ids is compared too. The filter serves as the message, to tell which case
  // failed.
  for (const [filter, expected] of cases) expect(await ids(filter), JSON.stringify(filter)).toEqual(expected)
  // Words match in any order and without accents, so litros/agua finds Água 10 litros. A page size
  // of 500 is brought down to 100.
  expect(await shop.invoke('products:selection-list', { search: 'litros/agua', pageSize: 500 })).toMatchObject({
    rows: [{ id: ten }],
    complete: true,
    limit: 100,
  })
})
