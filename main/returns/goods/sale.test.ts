/*
 * Checks that the refusal shown beside a sold line is the one the financial quote gives, and that
 * the quote refuses cash the drawer cannot pay. The tests sell through the shop's own channels
 * and, where they need a state that arises later, change the database directly after the sale.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { knownCustomer, sell, takeBack } from '../money/money-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

test('a sale says of each line whether it can come back, before anybody asks for it', async () => {
  const items = [
    { productId: stockProduct({ name: 'Arroz', price: 30 }), quantity: 1 },
    { productId: stockProduct({ name: 'Entrega', price: 6, product_type: 'service' }), quantity: 1 },
  ]
  const customerId = knownCustomer('Ana')
  const { id: saleId } = await sell(shop, { items, customerId }, 36)
  const detail = await shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })
  // Relies on the detail listing its lines in the order in which they were sold.
  const [rice, delivery] = detail.items
  expect([rice!.refusal, delivery!.refusal]).toEqual(['', expect.stringContaining('Este item é um serviço.')])
  // The text read from the detail serves as the expected error, so the two places cannot drift
  // apart unnoticed.
  const asked = [{ saleItemId: delivery!.id!, quantity: 1 }]
  await expect(
    shop.invoke('returns:financial-quote', { saleId, customerId, items: asked, pin: ritaPin }),
  ).rejects.toThrow(delivery!.refusal)
})

// Each row holds the end of the test's name, the change made after the sale, and the refusal
// expected for the shirt. An empty refusal means that the detail still offers the line.
test.each([
  ['is no longer sold', 'UPDATE products SET active = 0 WHERE id = @shirt', 'Este produto foi desativado'],
  ['was deleted', "UPDATE products SET deleted_at = 'x' WHERE id = @shirt", 'Este produto foi desativado ou excluído'],
  ['has lost its size', 'UPDATE product_variants SET active = 0', 'Esta variação foi desativada'],
  ['is a fee', 'UPDATE sale_items SET product_id = NULL WHERE product_id = @shirt', 'Este item não é mercadoria'],
  // Broken, it can come back all the same.
  ['has got sizes', 'UPDATE sale_items SET variant_id = NULL', ''],
])('a line that %s is named before its money is, and the rest comes back', async (_, change, reason) => {
  const shirt = stockProduct({ name: 'Camisa', price: 60 })
  const medium = stockVariant({ product_id: shirt, name: 'M', price: 60, stock: 5 })
  const items = [
    { productId: shirt, variantId: medium, quantity: 1 },
    { productId: stockProduct({ name: 'Meia', price: 10 }), quantity: 1 },
  ]
  const customerId = knownCustomer('Ana')
  const { id: saleId } = await sell(shop, { items, customerId }, 70)
  shop.db.prepare(change).run(change.includes('@') ? { shirt } : {})

  const detail = await shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })
  expect(detail.items.map(({ refusal }) => refusal)).toEqual([expect.stringContaining(reason), ''])
  const [refused, socks] = detail.items.map(({ id }) => ({ saleItemId: id!, quantity: 1 }))
  // Starts from the shirt's line and lets a case override parts of it, such as the destination.
  const quote = (asked: object) =>
    shop.invoke('returns:financial-quote', { saleId, customerId, pin: ritaPin, items: [{ ...refused!, ...asked }] })
  // In the row without a reason the pattern asks only for the product's name and a colon: the
  // quote still refuses to put the shirt back on sale.
  await expect(quote({})).rejects.toThrow(new RegExp(`^Camisa.*: .*${reason}`))
  // That same shirt is accepted as a loss, which is why its detail shows no refusal.
  if (!reason) await quote({ destination: 'loss' })
  // The socks cost 10, so 1000 cents come back although the shirt beside them was changed.
  expect(await takeBack(shop, saleId, { items: [socks!] })).toMatchObject({ amount_cents: 1000 })
})

test('money that the drawer lacks is not named as if it could be handed over', async () => {
  const items = [{ productId: stockProduct({ price: 30 }), quantity: 1 }]
  const customerId = knownCustomer('Ana')
  const { id: saleId } = await sell(shop, { items, customerId }, 30)
  const [line] = (await shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })).items
  const quote = (creditDisposition: 'cash' | 'credit') =>
    shop.invoke('returns:financial-quote', {
      ...{ saleId, customerId, pin: ritaPin, creditDisposition },
      items: [{ saleItemId: line!.id!, quantity: 1 }],
    })
  // The sale's own 30 are in the drawer, so this first quote succeeds and shows that the later
  // refusals come from the changes.
  await quote('cash')
  // Rewritten as PIX, the 30 no longer count as cash, and a refund of 30 cannot be met.
  shop.db.exec("UPDATE sale_payments SET method_code = 'pix', method_name = 'PIX', payment_method_id = NULL")
  await expect(quote('cash')).rejects.toThrow('Dinheiro insuficiente na gaveta')
  shop.db.exec("UPDATE cash_sessions SET status = 'closed', closed_at = opened_at")
  await expect(quote('cash')).rejects.toThrow('Abra o caixa')
  // Asked last, with the till closed and the cash gone: credit depends on neither.
  await quote('credit')
})
