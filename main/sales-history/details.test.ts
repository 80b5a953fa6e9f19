/*
 * Checks what `saleDetails` puts together from the stored rows, and who may act on a sale
 * according to its origin marks. `sold` opens a till and sells two coffees for 20; the tests then
 * change the rows directly in the database, to reach states that a plain sale does not produce,
 * and read the sale again. The last tests leave the details aside and ask the access functions
 * themselves.
 */
import { afterEach, expect, test } from 'vitest'
import type { Shop, ShopOptions } from '../../tests/shop'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'
import { assertSaleLocalManage, saleAccessDescriptor } from './access'
import { saleDetails } from './details'

let shop: Shop
afterEach(() => shop?.close())

async function sold(options: ShopOptions = {}) {
  shop = await openTill(options)
  const coffee = stockProduct({ name: 'Café', stock: 10, ncm: '09012100' })
  const result = await shop.invoke('sales:create', { items: [{ id: coffee, quantity: 2 }], payments: [cash(20)] })
  const { id } = result as { id: number }
  // `set` takes raw SQL assignments and applies them to this one sale.
  return { id, coffee, set: (fields: string) => shop.db.exec(`UPDATE sales SET ${fields} WHERE id = ${id}`) }
}

test('a sale is told whole, with what its product is today', async () => {
  const { id, coffee } = await sold()
  shop.db.exec(`UPDATE products SET deleted_at = '2026-08-01' WHERE id = ${coffee}`)
  // The sale took 2 of the 10 in stock; the item query adds the item's quantity to the 8 left, so
  // 10 is expected again.
  const { items, payments, credit, access } = saleDetails(id)
  expect(items).toMatchObject([
    {
      description: 'Café',
      quantity: 2,
      ncm: '09012100',
      stock: 10,
      fiscal_item_type: 'goods',
      product_status_label: 'Produto excluído',
    },
  ])
  expect(payments).toMatchObject([{ method_code: 'cash', amount: 20, tef_nsu: null }])
  expect(credit).toBeNull()
  expect(access).toMatchObject({ canManage: true, actionMode: 'local' })
  expect(() => saleDetails(99)).toThrow('Venda não encontrada')
})

test('an address of the sale’s own stands alone; the rest is completed from the customer', async () => {
  const { id, set } = await sold()
  shop.db.exec(`INSERT INTO customers (id, name, document, phone, whatsapp, city, city_code, created_at, updated_at)
    VALUES (7, 'Ana', '52998224725', '1133334444', '11999998888', 'Santos', '3548500', '', '')`)
  // A NULL reference means that the sale has no address of its own, so the empty city is filled
  // with the customer's. The phone comes from `whatsapp`, which goes before `phone`.
  set(
    "customer_id = 7, customer_name = '', customer_document = '', customer_phone = '', customer_city = '', customer_reference = NULL",
  )
  expect(saleDetails(id).sale).toMatchObject({
    customer_name: 'Ana',
    customer_phone: '11999998888',
    customer_city: 'Santos',
    customer_taxpayer_indicator: 9,
  })
  // Any reference makes the address the sale's own: its empty city now stays empty, while the city
  // code, which is not among the address fields, is still completed.
  set("customer_reference = 'Portão azul'")
  expect(saleDetails(id).sale).toMatchObject({ customer_city: '', customer_city_code: '3548500' })
})

test('a sale on store credit alone shows its debt as a payment, until a payment row exists', async () => {
  const { id } = await sold()
  // The cancelled cash payment drops out of the payment query despite its capital letter, which
  // leaves no payment above zero, and the debt takes its place.
  shop.db.exec(`UPDATE sale_payments SET status = 'Cancelled';
    INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, principal, total_due, installments, first_due_date, created_at, updated_at)
      VALUES (3, ${id}, 7, 100, 100, 2, '2026-09-01', '', '');
    INSERT INTO credit_installments (credit_sale_id, installment_number, due_date, amount, paid_amount, status, created_at, updated_at)
      VALUES (3, 1, '2026-09-01', 50, 50, 'paid', '', ''), (3, 2, '2026-10-01', 50, 49.995, 'partial', '', '')`)
  // The installments have 50 + 49.995 paid, which is rounded to 100 and so covers the debt:
  // "approved", although the second one is still "partial". `receiptMethods` stays empty because
  // no row of `credit_payments` exists.
  expect(saleDetails(id)).toMatchObject({
    payments: [
      { id: 'credit-3', method_name: 'Fiado / convênio', amount: 100, status: 'approved', virtual_credit: true },
    ],
    credit: { installmentsList: [{ installment_number: 1 }, { installment_number: 2 }], receiptMethods: [] },
  })
})

const here = { cloud_device_id: 'caixa-1' }
// Columns: the case, the sale's origin marks, the settings of this computer, and whether changing
// the sale is allowed.
test.each([
  ['a sale without marks', {}, { device_role: 'terminal' }, true],
  ['a sale of this computer', { origin_device_id: 'caixa-1' }, { ...here, device_role: 'terminal' }, true],
  ['a sale of another one', { origin_device_id: 'caixa-2' }, { ...here, device_role: 'terminal' }, false],
  ['a sale of another one, at the Host', { origin_device_id: 'caixa-2' }, { ...here, device_role: 'host' }, true],
])('%s: who may change it', async (_, marks, settings, allowed) => {
  const { id, set } = await sold({ settings })
  const names = ['origin_device_id', 'origin_device_fingerprint', 'origin_hardware_hash']
  // Marks that the row does not name are emptied and the cash session is removed, so that nothing
  // left by the real sale here has a say in the outcome.
  set(
    `cash_session_id = NULL, ${names.map(name => `${name} = '${(marks as Record<string, string>)[name] ?? ''}'`).join(', ')}`,
  )
  const ask = () => assertSaleLocalManage(id, 'imprimir a venda')
  if (allowed) expect(ask().sale.id).toBe(id)
  else
    expect(ask).toThrow(
      'Esta venda pertence a outro caixa. Use o computador Host ou o caixa de origem para imprimir a venda.',
    )
})

test('a record from the cloud without marks is for the Host to command', async () => {
  await sold({ settings: { device_role: 'host' } })
  // The session number 1 could just as well be one of this computer's; in a remote record it must
  // not make the sale count as its own.
  expect(saleAccessDescriptor({ cash_session_id: 1 }, { remote: true, saleUuid: 'a' })).toMatchObject({
    isOriginDevice: false,
    canManage: true,
    actionMode: 'host_remote_command',
    saleUuid: 'a',
  })
})
