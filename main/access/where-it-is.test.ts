/*
 * Checks what a computer may still change after it has turned from Host into terminal. Records
 * made before the switch can be carried on, while new ones, or ones it does not have, are refused
 * with the name of the Host.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { setSettings } from '../frame/settings'
import { stockProduct } from '../sale/sale-fixtures'

let shop: Shop
afterEach(() => shop.close())

test('a former Host ends the orders, claims and lots that only it has, and begins no others', async () => {
  shop = await openShop({ login: ritaPin })
  const productId = stockProduct({ name: 'Pastilha', stock: 5 })
  const order = { customerName: 'Ana', reportedIssue: 'Freio' }
  const claim = { productId, defectDescription: 'Gasta', quantity: 1 }
  const ask = (channel: string, payload: object) =>
    shop.invoke(channel as never, payload as never) as Promise<unknown> as Promise<Record<string, { id: number }>>
  const { id: orderId } = (await ask('autoparts:work-orders:save', order)).order!
  const { id: claimId } = (await ask('autoparts:warranties:save', claim)).warranty!
  const { id: lotId } = await shop.invoke('product:batches:receive', { productId, quantity: 3, lotCode: 'L1' })

  // The three records must exist before this line: once the role is terminal, the same save calls
  // without an id are refused.
  setSettings({ device_role: 'terminal', host_device_name: 'Escritório' })
  await ask('autoparts:work-orders:save', { id: orderId, status: 'delivered' })
  await ask('autoparts:warranties:save', { id: claimId, status: 'approved' })
  await ask('product:batches:update', { id: lotId, lotCode: 'L2' })
  // No WHERE is needed, because this shop holds one row in each table.
  const stored = `SELECT (SELECT status FROM autoparts_work_orders) AS car, (SELECT status FROM autoparts_warranties) AS claim,
    (SELECT lot_code FROM product_batches) AS lot`
  expect(shop.db.prepare(stored).get()).toEqual({ car: 'delivered', claim: 'approved', lot: 'L2' })
  // The first two payloads carry no id and so would begin something new; lot 99 was never received
  // here.
  for (const [channel, payload] of [
    ['autoparts:work-orders:save', order],
    ['autoparts:warranties:save', claim],
    ['product:batches:update', { id: 99, lotCode: 'L3' }],
  ] as const)
    await expect(ask(channel, payload)).rejects.toThrow('gerenciados pelo computador Host (Escritório)')
})
