import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { stockProduct } from '../../sale/sale-fixtures'
import { returnCustomerKey } from '../keys'
import { announceOldContainers } from './announce-old'
import { reconcileDeletedProductReturnables } from './deleted'
import { cancelOpenSaleReturnables, createSaleReturnableObligation } from './of-sale'

let shop: Shop
let owed: NonNullable<ReturnType<typeof createSaleReturnableObligation>>
const ana = { id: 1, name: 'Ana', document: '529.982.247-25', phone: '(11) 98765-4321' }
const stamp = '2026-03-01T12:00:00.000Z'

const events = () =>
  shop.db
    .prepare<[], { action: string; payload_json: string; return_sync_uuid: string }>(
      'SELECT * FROM product_return_outbox ORDER BY id',
    )
    .all()
    .map(({ action, payload_json, return_sync_uuid }) => ({
      action,
      of: return_sync_uuid,
      ...JSON.parse(payload_json),
    }))

beforeEach(async () => {
  shop = await openShop()
  const crate = stockProduct({ name: 'Engradado', price: 25 })
  const beer = stockProduct({ name: 'Cerveja', returnable_enabled: 1, return_product_id: crate, return_quantity: 0.5 })
  shop.db.exec(`
    INSERT INTO customers (id, name, document, created_at, updated_at) VALUES (1, 'Ana', '52998224725', '', '');
    INSERT INTO sales (id, number, sync_uuid, subtotal, total, payment_method, created_at) VALUES (7, 'V7', 'uuid-7', 0, 0, '', '');
    INSERT INTO sale_items (id, sale_id, product_id, description, quantity, unit_price, cost, total) VALUES (9, 7, ${beer}, '', 4, 0, 0, 0)`)
  owed = createSaleReturnableObligation({
    sale: { id: 7, number: 'V7' },
    saleItemId: 9,
    item: { ...shop.db.prepare<[number], object>('SELECT * FROM products WHERE id = ?').get(beer), quantity: 4 },
    customer: ana,
    cashSession: null,
    depositMode: 'unpaid',
    stamp,
  })!
})
afterEach(() => shop.close())

test('the other computers hear what a customer owes, and that the sale was cancelled', () => {
  cancelOpenSaleReturnables(7, { id: 1, name: 'Rita' }, stamp)
  const of = owed.sync_uuid
  expect(events()).toMatchObject([
    {
      action: 'obligation.upsert',
      of,
      obligationId: of,
      customerKey: returnCustomerKey(ana),
      saleUuid: 'uuid-7',
      saleNumber: 'V7',
      quantityIssued: 2,
      depositMode: 'unpaid',
      inventoryIssued: true,
      issuedAt: stamp,
      returnProductCatalogKey: expect.stringMatching(/^[0-9a-f]{64}$/),
    },
    { action: 'obligation.cancel', of, obligationId: of, quantity: 2, cancelledBy: 'Rita', cancelledAt: stamp },
  ])
})

test('a deleted crate is owed no more, everywhere', () => {
  shop.db.exec(`UPDATE products SET deleted_at = 'x' WHERE name = 'Engradado'`)
  expect([reconcileDeletedProductReturnables({ stamp }), reconcileDeletedProductReturnables()]).toEqual([
    { closed: 1 },
    { closed: 0 },
  ])
  expect(events().slice(1)).toMatchObject([
    { action: 'obligation.discard', reasonCode: 'linked_product_deleted', cancelledBy: 'Sistema' },
  ])
})

test('containers that were sold before are told once', () => {
  const { db } = shop
  db.exec("DELETE FROM product_return_outbox; UPDATE customer_returnables SET customer_key = '', sale_sync_uuid = ''")
  for (let time = 0; time < 2; time++) announceOldContainers(db)
  expect(events()).toMatchObject([
    { action: 'obligation.upsert', of: owed.sync_uuid, customerKey: owed.customer_key, saleUuid: 'uuid-7' },
  ])
})

test.each([
  ['a code', { ...ana, external_code: ' C-1 ' }, { id: 2, external_code: 'c-1' }],
  ['a document', ana, { id: 2, name: 'Ana Maria', customer_document: '52998224725' }],
  ['a phone', { id: 1, whatsapp: '11 98765-4321' }, { id: 2, phone: '11987654321' }],
  ['a name alone, in any spelling', { id: 1, name: 'José  da-Silva' }, { id: 1, name: 'jose da silva' }],
])('%s is the same customer on every computer', (_, here, there) => {
  expect(returnCustomerKey(here)).toBe(returnCustomerKey(there))
})
