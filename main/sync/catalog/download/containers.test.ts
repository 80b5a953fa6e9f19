/*
 * Checks that a computer which is no longer the Host charges for containers as the new Host has
 * set them. The setup saves two containers and a beer on the former Host, copies them to the other
 * computer through the cloud and then moves the role. The test edits on the new Host, lets both
 * exchange and sells on the former one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleResult } from '../../../../common/selling/sale'
import { type Company, type Computer, openCompany } from '../../../../tests/company'
import { ritaPin } from '../../../../tests/shop'
import type { ProductRow } from '../../../catalog/product-rows'

const modules = async () => ({
  ...(await import('../../../frame/settings')),
  ...(await import('../../../sale/sale-fixtures')),
})
type Till = Computer<Awaited<ReturnType<typeof modules>>>

let company: Company<Awaited<ReturnType<typeof modules>>>
let former: Till
let next: Till

const product = ({ db }: Till, name: string) =>
  db.prepare<[string], ProductRow>('SELECT * FROM products WHERE name = ?').get(name)!
/**
 * A name not found gives no id, so the same call creates a product or edits it.
 */
const save = (till: Till, name: string, data: object) =>
  till.invoke('products:save', { id: product(till, name)?.id, data: { name, ...data } })
/**
 * Takes the container's number on the till that saves, as numbers differ between computers. The
 * container must exist there already.
 */
const inContainer = (till: Till, container: string) => ({
  returnable_enabled: 1,
  return_product_id: product(till, container).id,
})
const settle = async () => {
  // The new Host goes first, so that its edits are in the cloud when the former one asks.
  for (const till of [next, former, next, former]) await till.exchange()
}

/** Beer is sold in returnable bottles, and the shop's Host has moved. */
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[former, next] = company.computers as [Till, Till]
  // Numbers of their own: a product is found by what it is.
  next.modules.stockProduct({ name: 'Sobra', price: 1 })
  for (const till of company.computers) till.login(ritaPin)
  await save(former, 'Vasilhame 600', { price: 2, stock: 50 })
  await save(former, 'Vasilhame 1L', { price: 5, stock: 50 })
  await save(former, 'Cerveja', { price: 10, stock: 50, ...inContainer(former, 'Vasilhame 600') })
  for (const till of [former, next]) await till.exchange({ forceFull: true })
  company.cloud.moveHost(company.account, next.modules.getSetting('cloud_device_id'))
  for (const till of [next, former]) await till.exchange({ forceFull: true })
  for (const till of company.computers) till.login(ritaPin)
})
afterEach(() => company.close())

test('after the Host has moved, it edits what is sold in containers, and the former one charges what it says', async () => {
  await save(next, 'Cerveja', { price: 11 })
  await save(next, 'Cerveja', inContainer(next, 'Vasilhame 1L'))
  await settle()
  former.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (99, 'Ana', '', '')")
  await former.invoke('cash:open', { openingAmount: 0 })
  const sale = (await former.invoke('sales:create', {
    customerId: 99,
    items: [{ id: product(former, 'Cerveja').id, quantity: 1 }],
    payments: [former.modules.cash(16)],
  })) as SaleResult
  // Beer at 11 and the larger bottle at 5. The old price would give 15, and the old bottle 13.
  expect(sale.total).toBe(16)
  expect(former.db.prepare('SELECT return_product_name FROM customer_returnables').pluck().all()).toEqual([
    'Vasilhame 1L',
  ])
})
