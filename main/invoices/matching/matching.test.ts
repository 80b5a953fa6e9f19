import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { products } from '../../database/schema/catalog'
import { updateRow } from '../../database/write-row'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { allocateIncomingSku, createPurchaseInvoiceImportCode } from './codes'
import { assertIncomingDestination, findIncomingInvoiceProduct } from './product'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
  shop.db.exec(
    `INSERT INTO suppliers (id, name, created_at, updated_at) VALUES (7, 'Zumbá', '', ''), (8, 'Outro', '', '')`,
  )
})
afterEach(() => shop.close())

const gtin = '7890000000093'
const found = (line: object, supplierId = 7) => {
  const { product, variant, matchType } = findIncomingInvoiceProduct(line, { id: supplierId })
  return [matchType, product?.name, variant?.name]
}
const link = (productId: number, code: string) =>
  shop.db
    .prepare(
      `INSERT INTO supplier_products (supplier_id, product_id, supplier_code, created_at, updated_at) VALUES (7, ?, ?, '', '')`,
    )
    .run(productId, code)

test('a line finds its product by barcode, then by the supplier’s code, and by name only without one', () => {
  stockProduct({ name: 'Cerveja', barcode: gtin, active: 0 })
  link(stockProduct({ name: 'Guaraná' }), ' gua-350 ')
  stockProduct({ name: 'Suco', sku: '00123', supplier_id: 7 })
  stockProduct({ name: 'Pão de Queijo' })
  stockProduct({ name: 'Apagado', sku: 'OLD', supplier_id: 7, deleted_at: '2026-01-01' })
  const shirt = stockProduct({ name: 'Camiseta' })
  stockVariant({ product_id: shirt, name: 'Azul P', barcode: '7890000000109' })

  expect(found({ ean: `0${gtin}`, productCode: 'GUA-350' })).toEqual(['catalog_identity', 'Cerveja', undefined])
  expect(found({ ean: '7890000000109' })).toEqual(['variant_identity', 'Camiseta', 'Azul P'])
  expect(found({ ean: 'SEM GTIN', productCode: 'GUA-350' })).toEqual(['supplier_code', 'Guaraná', undefined])
  expect(found({ productCode: '00123' })).toEqual(['sku_same_supplier', 'Suco', undefined])
  expect(found({ description: 'PAO DE QUEIJO.' })).toEqual([
    'normalized_name_without_supplier_code',
    'Pão de Queijo',
    undefined,
  ])
  const unknown = ['', undefined, undefined]
  expect(found({ productCode: 'GUA-350' }, 8)).toEqual(unknown)
  expect(found({ productCode: 'X1', description: 'Pão de Queijo' })).toEqual(unknown)
  expect(found({ productCode: 'OLD', ean: '0000000000000' })).toEqual(unknown)
})

test('a barcode that nobody can be sure about stops the invoice', () => {
  const shirt = stockProduct({ name: 'Camiseta' })
  const small = stockVariant({ product_id: shirt, name: 'P', barcode: gtin, active: 0 })
  const line = { ean: gtin, itemNumber: 4, description: 'CAMISETA' }
  expect(() => found(line)).toThrow(
    `Item 4 — CAMISETA: o GTIN ${gtin} já pertence à variação inativa “P” de “Camiseta”. Reative ou corrija essa variação em Produtos antes de importar. Nenhuma entrada foi gravada.`,
  )
  // As an older version could leave it.
  shop.db.exec(`DROP TRIGGER IF EXISTS identity_product_insert422`)
  for (const trigger of shop.db
    .prepare("SELECT name FROM sqlite_master WHERE type = 'trigger' AND tbl_name = 'products' AND sql LIKE '%RAISE%'")
    .pluck()
    .all())
    shop.db.exec(`DROP TRIGGER ${trigger}`)
  const cap = stockProduct({ name: 'Boné', barcode: gtin })
  expect(() => found(line)).toThrow(`pertence a mais de um cadastro: Boné (produto ${cap}), P (variação ${small}).`)
})

test('goods with a barcode go to its owner alone, and to one who knows what his boxes hold', () => {
  const id = stockProduct({
    name: 'Cerveja',
    fraction_sale_enabled: 1,
    package_quantity: 12,
    sale_package_barcode: gtin,
  })
  const other = stockProduct({ name: 'Guaraná' })
  const row = (which: number) => shop.db.prepare('SELECT * FROM products WHERE id = ?').get(which) as never
  const line = { ean: gtin, itemNumber: 1, description: 'CERV', unit: 'UN' }
  const match = findIncomingInvoiceProduct(line, null)
  const enter =
    (which: number, more: object = {}) =>
    () =>
      assertIncomingDestination(match, row(which), null, { ...line, ...more })

  expect(match.presentationOnly).toBe(true)
  expect(enter(other)).toThrow(`Item 1 — CERV: GTIN ${gtin} já pertence a “Cerveja”. Selecione esse cadastro;`)
  expect(enter(id)).toThrow('identifica uma apresentação de “Cerveja”. Confira a unidade')
  expect(enter(id, { packageDecision: 'keep' })).not.toThrow()
  // Bottles under the bottle's own barcode need no decision.
  updateRow(shop.db, products, id, { sale_package_barcode: '', sale_unit_barcode: gtin })
  expect(enter(id)).not.toThrow()
})

test('new goods get a free code, and each entry one of its own', () => {
  stockProduct({ name: 'Um', sku: 'ABC-1' })
  stockProduct({ name: 'Dois', sku: '123' })
  expect(['ABC-2', 'abc-1', '000123', ''].map(code => allocateIncomingSku(code, 12))).toEqual([
    'ABC-2',
    'abc-1-F12-1',
    '000123-F12-1',
    'NF-F12-1',
  ])
  expect(allocateIncomingSku(`ABC-1${' '.repeat(3)}`, null)).toBe('ABC-1-FNF-1')

  const code = () => createPurchaseInvoiceImportCode(`${'3'.repeat(36)}90817263`, '15', '2026-12-23T23:30:00.000Z')
  expect(code()).toBe('NF-20261223-90817263')
  shop.db.exec(`INSERT INTO purchase_invoices (import_code, created_at, updated_at) VALUES ('${code()}', '', '')`)
  expect(code()).toBe('NF-20261223-90817263-2')
  expect(createPurchaseInvoiceImportCode('', 'nº 15/a', '2026-12-24T01:30:00.000Z')).toBe('NF-20261223-N15A')
})
