/*
 * Checks that paying back and exchanging draw on the same remainder of each sold line, so that no
 * piece comes back twice. Each test starts with a new shop, ten shirts and a known customer. Some
 * rows are then changed directly in the database, to set up prices, box contents and links that
 * the sale itself does not produce.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../tests/shop'
import { openTill, stockProduct } from '../sale/sale-fixtures'
import { cancelReturn, knownCustomer, sell, takeBack } from './money/money-fixtures'
import { saleReturnDetail } from './money/sale-detail'
import { hasActiveReturn } from './of-sale'

let shop: Shop
let shirt: number
let customerId: number
beforeEach(async () => {
  shop = await openTill({ settings: { subscription_cache: JSON.stringify({ businessModule: 'fashion' }) } })
  shirt = stockProduct({ name: 'Camisa', price: 50, stock: 10 })
  customerId = knownCustomer('Ana')
})
afterEach(() => shop.close())

/** What is left of each line, as each of the two ways back offers it. */
async function left(saleId: number) {
  const { items } = await shop.invoke('fashion:exchange:detail', { saleId, pin: ritaPin })
  const forMoney = saleReturnDetail(saleId).items.map(({ remaining }) => remaining)
  // Reading the remainder is a check too: each use of this helper fails if exchange and money
  // return disagree.
  expect(items.map(({ remaining }) => remaining)).toEqual(forMoney)
  return forMoney
}

test('of two equal shirts at different prices each is paid back or exchanged, never both', async () => {
  // Different line keys for the same product, so that the sale has two lines.
  const items = ['a', 'b'].map(line_key => ({ id: shirt, quantity: 1, line_key }))
  const { id: saleId } = await sell(shop, { items, customerId }, 100)
  // At 40 against 50 the amount paid back tells which shirt was meant: 4000 cents can only be the
  // second.
  shop.db.exec('UPDATE sale_items SET total = 40 WHERE id = 2; UPDATE sales SET total = 90')
  const back = await takeBack(shop, saleId, { items: [{ saleItemId: 2, quantity: 1 }] })
  expect([back.amount_cents, await left(saleId)]).toEqual([4000, [1, 0]])

  const exchange = async (saleItemId: number) => {
    const asked = { saleId, pin: ritaPin, reason: 'Tamanho' }
    const pieces = {
      returns: [{ saleItemId, quantity: 1, restock: true }],
      replacements: [{ productId: shirt, quantity: 1 }],
    }
    // The exchange has to repeat the quoted pieces together with the hash of that quote.
    const { quoteHash } = await shop.invoke('fashion:exchange:quote', { ...asked, ...pieces })
    const confirmed = { quoteHash, requestId: `troca-00000${saleItemId}`, paymentConfirmed: true }
    return shop.invoke('fashion:exchange:create', { ...asked, ...pieces, ...confirmed })
  }
  // The second shirt is already paid back. Once that return is cancelled, the same exchange goes
  // through.
  await expect(exchange(2)).rejects.toThrow('há peça que já foi trocada')
  await cancelReturn(shop, back.return_id)
  await exchange(2)
  expect(await left(saleId)).toEqual([1, 0])
  // Now the other way round: an exchanged shirt cannot be paid back, while the first one still
  // can.
  await expect(takeBack(shop, saleId, { items: [{ saleItemId: 2, quantity: 1 }] })).rejects.toThrow('mesmo item duas')
  await takeBack(shop, saleId, { items: [{ saleItemId: 1, quantity: 1 }] })
  expect(await left(saleId)).toEqual([0, 0])
})

test('goods alone count by what is in a closed box, also when another register took them', async () => {
  const { id: saleId } = await sell(shop, { items: [{ id: shirt, quantity: 2 }], customerId }, 100)
  // Two boxes sold with 24 pieces in stock terms make 12 to a box, so the 12 pieces returned below
  // use up one box and leave 1.
  shop.db.exec('UPDATE sale_items SET stock_quantity = 24')
  await shop.invoke('returns:create', { saleId, customerId, items: [{ productId: shirt, quantity: 12 }], pin: ritaPin })
  expect(await left(saleId)).toEqual([1])
  // Without its sale_id the return must still be found for this sale, both in what is left and by
  // hasActiveReturn.
  shop.db.exec('UPDATE product_returns SET sale_id = NULL')
  expect([await left(saleId), hasActiveReturn(saleId)]).toEqual([[1], true])
})
