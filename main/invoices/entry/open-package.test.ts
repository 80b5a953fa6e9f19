import { afterEach, beforeEach, expect, test } from 'vitest'
import type { InvoiceLineOverride } from '../../../common/purchasing/import'
import type { InvoicedLine } from '../../../tests/invoice-files'
import { ritaPin, type Shop } from '../../../tests/shop'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { cash, openTill, putIntoKit, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { enterInvoice } from './entry-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
})
afterEach(() => shop.close())

const boxes: InvoicedLine = { code: 'G6', name: 'GUARANA', unit: 'CX6', quantity: 4, price: 30 }
const enter = (override: InvoiceLineOverride, line: Partial<InvoicedLine> = {}) =>
  enterInvoice(shop, { number: '9', lines: [{ ...boxes, ...line }] }, { itemOverrides: [override] })
const moved = () => shop.db.prepare('SELECT quantity, previous_stock, new_stock FROM stock_adjustments').raw().all()
const bothWays = {
  fraction_sale_enabled: 1,
  unit: 'UN',
  package_quantity: 12,
  sale_package_unit: 'CX',
  sale_unit_price: 6,
  sale_package_price: 60,
  price: 6,
}

type Case = [
  what: string,
  product: Partial<ProductRow>,
  override: InvoiceLineOverride,
  stored: Partial<ProductRow>,
  movements: number[][],
]

test.each<Case>([
  [
    'boxes that were counted as such are opened with the new ones',
    { unit: 'CX', stock: 3, min_stock: 2, price: 60, cost: 28 },
    { packageDecision: 'convert' },
    { unit: 'UN', stock: 42, min_stock: 12, price: 10, sale_unit_price: 10, sale_package_price: 60, cost: 5 },
    [
      [15, 3, 18],
      [24, 18, 42],
    ],
  ],
  [
    'boxes that were a present leave the cost of what is in them',
    { unit: 'CX', stock: 0, price: 60, cost: 30 },
    { packageDecision: 'convert', unitCost: 0, unit: 'UN' },
    { unit: 'UN', stock: 24, price: 10, cost: 5 },
    [[24, 0, 24]],
  ],
  [
    'closed boxes of goods that are counted loose',
    { ...bothWays, stock: 5, package_quantity: 6 },
    { packageDecision: 'keep', salePrice: 0 },
    { ...bothWays, stock: 29, package_quantity: 6, cost: 5 },
    [[24, 5, 29]],
  ],
  [
    'goods without a price are sold at their cost, in cents',
    { price: 0, stock: 0 },
    { packageDecision: 'convert', conversionFactor: 7 },
    { price: 4.29, sale_unit_price: 4.29, cost: 4.285714 },
    [[28, 0, 28]],
  ],
  [
    'a typed price is that of the loose unit',
    { ...bothWays, stock: 0 },
    { packageDecision: 'keep', salePrice: 7, conversionFactor: 6 },
    { ...bothWays, stock: 24, price: 7, sale_unit_price: 7 },
    [[24, 0, 24]],
  ],
  [
    'bottles that a supplier counts in another word',
    { ...bothWays, stock: 1 },
    { packageDecision: 'not_applicable', unit: 'UND', quantity: 4, unitCost: 5 },
    { ...bothWays, stock: 5 },
    [[4, 1, 5]],
  ],
])('%s', async (_, product, override, stored, movements) => {
  const unit = override.unit === 'UND' ? { unit: 'UND' } : {}
  const productId = stockProduct(product)
  await enter({ productId, ...override }, unit)
  expect(productById(productId)).toMatchObject({ ...stored, cloud_stock_force: 0 })
  expect(moved()).toEqual(movements)
  expect(shop.db.prepare('SELECT stock_before, stock_after FROM purchase_items').raw().get()).toEqual(
    movements.at(-1)!.slice(1),
  )
})

test('what several boxes cost less says nothing about bottles', async () => {
  const rule = {
    quantity_price_enabled: 1,
    quantity_price_min: 3,
    quantity_price_mode: 'discount',
    quantity_price_value: 2,
  }
  const productId = stockProduct({ unit: 'CX', stock: 3, price: 60, cost: 28, ...rule })
  await enter({ productId, packageDecision: 'convert' })
  const sell = (fraction_mode: 'unit' | 'package', price: number) =>
    shop.invoke('sales:create', {
      requestId: fraction_mode,
      items: [{ id: productId, quantity: 3, fraction_mode }],
      payments: [cash(price)],
    })
  expect(await sell('unit', 30)).toMatchObject({ total: 30 })
  expect(await sell('package', 174)).toMatchObject({ total: 174 })
})

test('a closed box becomes a combo of the bottles in it', async () => {
  const productId = stockProduct({
    ...bothWays,
    name: 'Guaraná',
    stock: 10,
    stock_in_use: 2,
    sku: '7',
    category: 'Bebidas',
  })
  const combo: InvoiceLineOverride = {
    productId,
    packageDecision: 'convert',
    packageSaleMode: 'combo',
    comboName: 'Guaraná caixa',
  }
  const { applied, adjustedInternalCodes } = await enter({ ...combo, preservePackagePrice: true })
  expect([applied.createdProducts, adjustedInternalCodes]).toEqual([1, undefined])
  expect(productById(productId)).toMatchObject({ fraction_sale_enabled: 0, stock: 32, stock_in_use: 0, price: 6 })
  expect(moved()).toEqual([
    [-2, 10, 8],
    [24, 8, 32],
  ])
  const box = shop.db.prepare("SELECT * FROM products WHERE name = 'Guaraná caixa'").get() as ProductRow
  expect(box).toMatchObject({ price: 36, cost: 30, stock: 5, recipe_enabled: 1, category: 'Bebidas' })
  await shop.invoke('sales:create', { requestId: 'a', items: [{ id: box.id, quantity: 1 }], payments: [cash(36)] })
  expect(productById(productId)!.stock).toBe(26)

  const again = (override: InvoiceLineOverride) =>
    enterInvoice(shop, { number: '10', lines: [boxes] }, { itemOverrides: [{ ...combo, ...override }] })
  await expect(again({ conversionFactor: 12 })).rejects.toThrow(
    'Já existe “Guaraná caixa” com outro cadastro ou composição. Escolha outro nome para o combo.',
  )
  expect((await again({ salePackagePrice: 33 })).applied.createdProducts).toBe(0)
  expect(productById(box.id)).toMatchObject({ price: 33, cost: 30, stock: 8 })
})

test.each(['KG', 'M'])('a package that holds 50 %s goes on holding them when its product is edited', async unit => {
  const override = {
    packageDecision: 'convert' as const,
    conversionFactor: 50,
    unit,
    salePackageUnit: 'PCT',
    salePrice: 4,
  }
  await enter(override, { unit: 'PCT', quantity: 2, price: 100 })
  const { id } = shop.db.prepare('SELECT id FROM products').get() as ProductRow
  const packed = { unit, package_quantity: 50, stock: 100, cost: 2, price: 4, sale_package_price: 200 }
  expect(productById(id)).toMatchObject(packed)
  await shop.invoke('products:save', { id, data: { notes: 'Prateleira 3' } })
  expect(productById(id)).toMatchObject(packed)
})

test('the code of a crate sells the crate, and takes no bottle’s own code away', async () => {
  const crate = '17890000000090'
  const bottle = '7890000000109'
  await enter({ packageDecision: 'convert', salePrice: 6 }, { ean: crate })
  const created = shop.db.prepare('SELECT * FROM products').get() as ProductRow
  expect(created).toMatchObject({ barcode: null, sale_package_barcode: crate, sale_package_price: 36 })

  const productId = stockProduct({ ...bothWays, name: 'Suco', barcode: bottle })
  const lines = [{ ...boxes, code: 'S6', name: 'SUCO', ean: '7890000000093' }]
  await enterInvoice(shop, { number: '2', lines }, { itemOverrides: [{ productId, packageDecision: 'keep' }] })
  expect(productById(productId)).toMatchObject({ barcode: bottle, sale_package_barcode: '' })

  // Closed packages hold six from now on, and the code was that of twelve.
  const mate = stockProduct({ ...bothWays, name: 'Mate', sale_package_barcode: '7890000000123' })
  const open = { productId: mate, packageDecision: 'convert' as const }
  await enterInvoice(shop, { number: '4', lines: [{ ...boxes, code: 'M6' }] }, { itemOverrides: [open] })
  expect(productById(mate)).toMatchObject({ package_quantity: 6, sale_package_barcode: '' })

  const cola = stockProduct({ name: 'Cola', barcode: '7890000000116' })
  const crates = [{ ...boxes, code: 'C6', name: 'COLA', ean: '17890000000113', taxedEan: '7890000000116' }]
  await enterInvoice(shop, { number: '3', lines: crates }, { itemOverrides: [{ productId: cola }] })
  expect(productById(cola)).toMatchObject({ barcode: '7890000000116' })
})

test.each<[string, () => number, InvoiceLineOverride, string]>([
  [
    'boxes nobody decided about, for goods that are sold both ways',
    () => stockProduct(bothWays),
    {},
    'Escolha se o item 1 (CX6) será fracionado ou mantido como uma embalagem.',
  ],
  [
    'a combo',
    () => stockProduct({ name: 'Kit', stock: 0, recipe_enabled: 1 }),
    { packageDecision: 'keep' },
    'Kit: confira o produto',
  ],
  [
    'a kit that is sold from its parts',
    () => {
      const id = stockProduct({ name: 'Troca de óleo', stock: 0 })
      putIntoKit(id, stockProduct({ name: 'Filtro' }))
      return id
    },
    { packageDecision: 'keep' },
    'Troca de óleo: confira o produto',
  ],
  [
    'goods in sizes',
    () => {
      const id = stockProduct({ name: 'Meia', stock: 0 })
      stockVariant({ product_id: id, name: 'P' })
      return id
    },
    { packageDecision: 'convert' },
    '“Meia” usa receita, grade, balança, metro ou serviço.',
  ],
  [
    'goods of which a drink takes so many millilitres',
    () => {
      const id = stockProduct({ name: 'Vodca', package_unit: 'ML', package_quantity: 1000 })
      const recipe_items_json = JSON.stringify([{ componentProductId: id, quantity: 50, unit: 'ML' }])
      stockProduct({ name: 'Dose', recipe_enabled: 1, recipe_items_json })
      return id
    },
    { packageDecision: 'convert' },
    '“Vodca” usa receita',
  ],
  [
    'a box by the name of what is in it',
    () => stockProduct({ name: 'Guaraná' }),
    { packageDecision: 'convert', salePackageUnit: 'UN' },
    'Em “Guaraná”, a embalagem fechada precisa ter nome diferente da medida fracionada.',
  ],
])('refuses %s', async (_, product, override, refusal) => {
  const productId = product()
  const before = productById(productId)
  await expect(enter({ productId, ...override })).rejects.toThrow(refusal)
  expect([productById(productId), moved()]).toEqual([before, []])
})
