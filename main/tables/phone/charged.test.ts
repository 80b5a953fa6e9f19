import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleResult } from '../../../common/selling/sale'
import { obey } from '../../../tests/commands'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill } from '../../sale/sale-fixtures'
import { serve } from '../fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ cloud: true, login: ritaPin })
  shop.db.exec(
    "INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (3, '3', 'Mesa 3', '', '')",
  )
  serve(shop, 3, { Prato: [2, 34] })
})
afterEach(() => shop.close())

const keyOf = (name: string) => shop.db.prepare('SELECT barcode FROM products WHERE name = ?').pluck().get(name)

/** A waiter's phone charges what it knows of the table. */
const onPhone = (dishes: Record<string, [quantity: number, price: number]>, more = {}) => {
  const items = Object.entries(dishes).map(([name, [quantity, unitPrice]]) => ({
    ...{ name, barcode: keyOf(name), quantity, unitPrice, total: quantity * unitPrice },
  }))
  const total = items.reduce((sum, item) => sum + item.total, 0)
  return obey(shop, 'mobile.sale.import', {
    ...{ syncUuid: 'a', number: 'CEL-1', createdAt: new Date().toISOString(), items, total, printReceipt: false },
    ...{ payments: [{ kind: 'pix', amount: total }], tableCheckout: true, tableCode: '3', ...more },
  })
}

test('a till had charged the table already, with a beer of which the phone had not heard', async () => {
  serve(shop, 3, { Cerveja: [1, 12] })
  const { number } = (await shop.invoke('sales:create', {
    ...{ tableId: 3, items: [], payments: [cash(80)] },
  })) as SaleResult
  expect(await onPhone({ Prato: [2, 34] })).toMatchObject({
    paidTwice: `A conta de Mesa 3 já estava paga pela venda ${number}.`,
  })
})

test('a table that a phone has charged leaves the board at once', async () => {
  await onPhone({ Prato: [2, 34] })
  expect(shop.pushes).toContainEqual(
    expect.objectContaining({
      channel: 'sync:data-updated',
      payload: expect.objectContaining({ scopes: expect.arrayContaining(['tables']) }),
    }),
  )
})
