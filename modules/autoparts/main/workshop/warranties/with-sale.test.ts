/*
 * Checks that a sold part returns to the shelf once, whichever of claim, return, cancellation or
 * correction brings it. Each test opens a till of its own, sells, saves approved claims and reads
 * the stock after each step. The expected numbers depend on all the steps before them, so an
 * inserted sale or claim shifts those that follow.
 */
import { afterEach, expect, test } from 'vitest'
import { cancelReturn, knownCustomer, sell, takeBack } from '../../../../../main/returns/money/money-fixtures'
import { saleReturnDetail } from '../../../../../main/returns/money/sale-detail'
import { openTill, putIntoKit, stockProduct } from '../../../../../main/sale/sale-fixtures'
import { cancel } from '../../../../../main/sales-history/cancel/cancel-fixtures'
import { ritaPin, type Shop } from '../../../../../tests/shop'

let shop: Shop
afterEach(() => shop.close())

test('a part that its warranty has put back comes back once, whatever becomes of its sale', async () => {
  shop = await openTill({ login: ritaPin })
  const part = stockProduct({ name: 'Filtro', price: 10, stock: 9 })
  const kit = stockProduct({ name: 'Kit', price: 20, stock: 0 })
  // One kit holds two of the part. The stock that is read is the part's, also where the kit is
  // sold.
  putIntoKit(kit, part, 2)
  const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(part)
  const customerId = knownCustomer('Ana')
  const claim = (productId: number, saleNumber: string) =>
    shop.invoke('autoparts:warranties:save', {
      ...{ productId, saleNumber, defectDescription: 'Vaza', status: 'approved', returnToStock: true },
    })

  const sale = await sell(shop, { items: [{ id: part, quantity: 2 }], customerId }, 20)
  const saleItemId = saleReturnDetail(sale.id).items[0]!.id!
  const back = () => takeBack(shop, sale.id, { items: [{ saleItemId, quantity: 1 }] })
  await claim(part, sale.number)
  // 9 less 2 sold is 7, and the claim, which names no quantity, brings back 1.
  expect(stock()).toBe(8)
  const one = await back()
  expect(stock()).toBe(9)
  // Both sold parts have now come back by returns. The claim's one has to leave again, or the
  // stock would be 10.
  const other = await back()
  expect(stock()).toBe(9)
  // The return takes its part away and the claim's counts once more, so the sum is unchanged.
  await cancelReturn(shop, other.return_id)
  expect(stock()).toBe(9)
  // With no return left only the claim's part is back: 7 and 1.
  await cancelReturn(shop, one.return_id)
  expect(stock()).toBe(8)
  // The cancellation brings back both, and the claim gives up its one: 7 + 2, not 8 + 2.
  await cancel(shop, sale.id)
  expect(stock()).toBe(9)

  // Of a kit the parts lie there. This one was cancelled before anybody approved the claim.
  const ofKit = await sell(shop, { items: [{ id: kit, quantity: 1 }], customerId }, 20)
  await cancel(shop, ofKit.id)
  // The cancelled kit has already returned its two parts, so what the claim adds is taken off at
  // once.
  await claim(kit, ofKit.number)
  expect(stock()).toBe(9)
})

test('claims put back no more than was sold, however many there are, what they say and how they are changed', async () => {
  shop = await openTill({ login: ritaPin })
  const part = stockProduct({ name: 'Sensor', price: 10, stock: 10 })
  const kit = stockProduct({ name: 'Kit', price: 20, stock: 0 })
  putIntoKit(kit, part, 2)
  const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(part)
  // The defaults go along with an id as well, so a later save repeats the product and the approval
  // unless the caller says otherwise.
  const save = async (claim: object): Promise<number> => {
    const said = { productId: part, defectDescription: 'Falha', status: 'approved', returnToStock: true }
    const { warranty } = (await shop.invoke('autoparts:warranties:save', { ...said, ...claim })) as {
      warranty: { id: number }
    }
    return warranty.id
  }
  const customerId = knownCustomer('Ana')

  const one = await sell(shop, { items: [{ id: part, quantity: 1 }], customerId }, 10)
  // Only 1 was sold. Of the 100 claimed 99 are taken off again, which gives 9 + 1.
  const first = await save({ saleNumber: one.number, quantity: 100 })
  expect(stock()).toBe(10)
  await save({ saleNumber: one.number })
  expect(stock()).toBe(10)
  // The part was put back long before this save, so the new quantity moves nothing.
  await save({ id: first, quantity: 3 })
  await cancel(shop, one.id)
  expect(stock()).toBe(10)

  // The number was another receipt's: the part that belongs to this one comes back there.
  const wrong = await sell(shop, { items: [{ id: part, quantity: 1 }], customerId }, 10)
  const right = await sell(shop, { items: [{ id: kit, quantity: 1 }], customerId }, 20)
  // Saved in this order, the first claim is the older one and holds the only part that was sold;
  // the second gets nothing. The stock is 10 - 1 - 2 + 1 = 8.
  const [moved] = [await save({ saleNumber: wrong.number }), await save({ saleNumber: wrong.number })]
  expect(stock()).toBe(8)
  // The first claim keeps its part under the kit's receipt, where two were sold. That makes room
  // on the wrong receipt for the second claim, whose part now counts: 9.
  await save({ id: moved, saleNumber: right.number })
  expect(stock()).toBe(9)
  // Two parts come back with the kit and the moved claim gives up its one: 9 + 2 - 1.
  await cancel(shop, right.id)
  expect(stock()).toBe(10)
})

test('a part that its claim has put back is not put back once more by whoever takes it off the receipt', async () => {
  shop = await openTill({ login: ritaPin })
  const [filter, oil] = ['Filtro', 'Óleo'].map(name => stockProduct({ name, price: 10, stock: 9 })) as [number, number]
  const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(filter)
  const sale = await sell(shop, { items: [filter, oil].map(id => ({ id, quantity: 1 })) }, 20)
  await shop.invoke('autoparts:warranties:save', {
    ...{
      productId: filter,
      saleNumber: sale.number,
      defectDescription: 'Vaza',
      status: 'approved',
      returnToStock: true,
    },
  })
  expect(stock()).toBe(9)
  // Replaces the goods of the receipt with exactly those that are named.
  const correct = (...goods: number[]) =>
    shop.invoke('sales:update-items', {
      items: goods.map(productId => ({ productId, quantity: 1, unitPrice: 10 })),
      ...{ saleId: sale.id, reason: 'Produto trocado', pin: ritaPin },
    })
  // Taking the filter off the receipt returns it, so the claim's filter has to go: 9 and not 10.
  await correct(oil)
  expect(stock()).toBe(9)
  // Back on the receipt, the filter counts as sold again, and so does the claim that returned it.
  await correct(filter, oil)
  expect(stock()).toBe(9)
})
