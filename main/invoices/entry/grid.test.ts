import { afterEach, beforeEach, expect, test } from 'vitest'
import type { InvoiceLineOverride } from '../../../common/purchasing/import'
import type { InvoicedLine } from '../../../tests/invoice-files'
import { ritaPin, type Shop } from '../../../tests/shop'
import { productById, variantsByProduct } from '../../catalog/product-rows'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { enterInvoice } from './entry-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
})
afterEach(() => shop.close())

let number = 0
const shirts = (override: InvoiceLineOverride, line: Partial<InvoicedLine> = {}) =>
  enterInvoice(
    shop,
    { number: String(++number), lines: [{ code: 'CAM', name: 'CAMISETA', quantity: 5, price: 20, ...line }] },
    { itemOverrides: [override] },
  )
const sizes = (productId: number) => variantsByProduct([productId]).get(productId)!
const gtins = ['7890000000093', '7890000000109']

test('a garment comes into the catalog in its size and colour, and later ones find their place', async () => {
  const small = { fashionSize: 'P', fashionColor: 'Azul Céu' }
  const ean = gtins[0]!
  const { applied } = await shirts({ ...small, salePrice: 50, creditPrice: 55 }, { ean, code: ean })
  expect(applied).toMatchObject({ createdProducts: 1, createdVariants: 1 })
  expect(applied.adjustedInternalCodes).toEqual([{ supplierCode: ean, sku: `${ean}-P`, name: 'CAMISETA' }])
  const shirt = shop.db.prepare('SELECT max(id) FROM products').pluck().get() as number
  const first = { name: 'Azul Céu / P', barcode: ean, sku: `${ean}-P-AZUL-CEU-P`, price: 50, cost: 20, stock: 5 }
  expect(sizes(shirt)).toMatchObject([
    { ...first, attributes_json: '{"size":"P","color":"Azul Céu","credit_price":55}' },
  ])
  expect(productById(shirt)).toMatchObject({ barcode: null, stock: 5, price: 50, cost: 20, cloud_stock_force: 0 })

  await shirts({ productId: shirt, fashionSize: 'p', fashionColor: 'AZUL CÉU' }, { quantity: 2 })
  // Without a price of its own, a new colour is sold for what the others are.
  await shirts({ productId: shirt, newFashionVariant: true, fashionColor: 'Preta' }, { quantity: 3, price: 30 })
  expect(sizes(shirt)).toMatchObject([
    { ...first, stock: 7 },
    { name: 'Preta', stock: 3, price: 50, cost: 30 },
  ])
  expect(productById(shirt)).toMatchObject({ stock: 10, price: 50, cost: 23, cloud_stock_force: 0 })
  expect(shop.db.prepare('SELECT quantity, previous_stock, new_stock FROM stock_adjustments').raw().all()).toEqual([
    [5, 0, 5],
    [2, 5, 7],
    [3, 0, 3],
  ])
  expect(shop.db.prepare('SELECT stock_before, stock_after FROM purchase_items').raw().all()).toEqual([
    [0, 5],
    [5, 7],
    [0, 3],
  ])
})

test('goods find the size that their barcode names, or the only one there is', async () => {
  const shirt = stockProduct({ name: 'Camisa', price: 50, cost: 10, stock: 4 })
  stockVariant({ product_id: shirt, name: 'P', price: 50, cost: 10, stock: 4, barcode: gtins[0] })
  await shirts({ productId: shirt })
  stockVariant({ product_id: shirt, name: 'M', price: 50, cost: 10, stock: 0 })
  await shirts({}, { ean: gtins[0], price: 25 })
  expect(sizes(shirt)).toMatchObject([
    { name: 'M', stock: 0, cost: 10 },
    { name: 'P', stock: 14, cost: 25 },
  ])
  // What is not to be counted needs no size.
  await shirts({ productId: shirt, updateStock: false, unitCost: 0 })
  expect(productById(shirt)!.stock).toBe(14)
})

test.each<[string, (shirt: number) => InvoiceLineOverride, string, string?]>([
  ['goods in several sizes without one', () => ({}), 'Escolha a variação correta de Camisa antes de lançar o estoque.'],
  [
    'a size that is out of use',
    shirt => {
      return { variantId: stockVariant({ product_id: shirt, name: 'G', active: 0 }) }
    },
    'A variação escolhida para CAMISETA não está mais ativa.',
  ],
  [
    'a new size that is there',
    () => ({ newFashionVariant: true, fashionSize: 'p' }),
    'A opção P já existe em Camisa. Selecione a variação existente na nota.',
  ],
  [
    'a new size without a name',
    () => ({ newFashionVariant: true }),
    'Informe tamanho ou cor da nova variação de CAMISETA.',
  ],
  [
    'a size for goods that have a stock without any',
    () => ({ productId: stockProduct({ name: 'Meia', stock: 3 }), fashionSize: 'P' }),
    'Distribua o estoque atual de Meia nas variações no cadastro da peça antes de importar a nota.',
  ],
  [
    'another size than the one that has the barcode',
    () => ({ newFashionVariant: true, fashionSize: 'XG' }),
    'já pertence a “Camisa” / P.',
    gtins[1]!,
  ],
])('refuses %s', async (_, override, refusal, ean) => {
  const productId = stockProduct({ name: 'Camisa', stock: 0 })
  const place = (size: string) => JSON.stringify({ size })
  stockVariant({ product_id: productId, name: 'P', attributes_json: place('P'), stock: 0, barcode: gtins[1] })
  stockVariant({ product_id: productId, name: 'M', attributes_json: place('M'), stock: 0 })
  const asked = override(productId)
  await expect(shirts({ productId, ...asked }, ean ? { ean } : {})).rejects.toThrow(refusal)
  expect(shop.db.prepare('SELECT count(*) FROM purchases').pluck().get()).toBe(0)
})
