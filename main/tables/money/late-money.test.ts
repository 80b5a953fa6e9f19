/*
 * Tests what the till tells when a PIX arrives after the bill it was meant for has changed. The
 * first group agrees on a sale, changes the table's bill or its parts, then charges under the old
 * seal and reads paidTwice. The last test lets another sale close the same dishes first and
 * follows the notification until that sale is cancelled.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { serve } from '../fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  shop.db.exec("INSERT INTO restaurant_tables (id, name, created_at, updated_at) VALUES (7, 'Mesa 7', '', '')")
  // The bill is 2 × 30 + 12 = 72, and the amounts in the tests below build on it.
  serve(shop, 7, { Prato: [2, 30], Cerveja: [1, 12] })
})
afterEach(() => shop.close())

const charge = (payload: Partial<SalePayload>) =>
  shop.invoke('sales:create', { tableId: 7, items: [], ...payload } as SalePayload) as Promise<SaleResult>

/** The guests have the code for the PIX; called, their money arrives. */
async function slowPix(amount: number) {
  const pix = { methodCode: 'pix_manual', amount, provider: 'manual' }
  const asked = { tableId: 7, items: [], requestId: 'slow', payments: [pix] } as Partial<SalePayload>
  // The seal is taken before the bill changes. The returned function sends the same request id and
  // amount with it, so the charge still refers to the bill as it was agreed.
  const { seal } = (await shop.invoke('sales:agree', asked as SalePayload)) as SaleAgreement
  return () => charge({ ...asked, payments: [{ ...pix, externalPaymentId: 'e2e' }], agreement: seal })
}

const payAhead = (amount: number) =>
  shop.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount }) as Promise<{ id: number }>
const correct = (partialId: number, how: Fields) =>
  shop.invoke('delivery:table:partial-admin', {
    ...{ tableId: 7, partialId, reason: 'Engano', adminPin: ritaPin, ...how },
  } as never)
const takeOff = (item: string) => shop.db.exec(`DELETE FROM restaurant_table_items WHERE item_name = '${item}'`)

test.each<[string, () => unknown, string | undefined]>([
  [
    'a guest got his part back',
    () => correct(1, { mode: 'cancel' }),
    'Faltam R$\u00a022,00: um pagamento parcial de Mesa 7',
  ],
  [
    'a part was less than written down',
    () => correct(1, { mode: 'edit', amount: 20 }),
    'Faltam R$\u00a02,00: um pagamento',
  ],
  ['a dish was taken off', () => takeOff('Cerveja'), 'Devolva R$\u00a012,00: a conta de Mesa 7 ficou menor'],
  ['another guest paid, too', () => payAhead(10), 'Devolva R$\u00a010,00: outros clientes de Mesa 7 pagaram'],
  ['another dish came, which the next bill has', () => serve(shop, 7, { Café: [1, 5] }), undefined],
])('the PIX for the rest of a bill is on its way, and %s', async (_, happens, says) => {
  // 22 ahead and 50 by PIX make exactly 72. With the first part cancelled, 22 are missing; edited
  // to 20, 2 are. Without the beer the bill is 60, so 12 go back.
  await payAhead(22)
  const arrives = await slowPix(50)
  await happens()
  const { paidTwice } = await arrives()
  if (says) expect(paidTwice).toContain(says)
  else expect(paidTwice).toBeUndefined()
})

test('a late PIX names the sale that closed these dishes, not the next guests’, until one of both goes back', async () => {
  const arrives = await slowPix(72)
  const first = await charge({ payments: [cash(72)] })
  serve(shop, 7, { Prato: [1, 30] })
  const next = await charge({ payments: [cash(30)] })
  await arrives()
  const waiting = async () =>
    (await shop.invoke('notifications:important')).rows.filter(({ id }) => id.startsWith('paid-twice'))
  expect(await waiting()).toMatchObject([{ message: expect.stringContaining(`paga pela venda ${first.number}.`) }])
  await cancel(shop, next.id)
  // Cancelling the next guests' sale leaves the warning, because their dishes were not in the
  // agreed bill.
  expect(await waiting()).toHaveLength(1)
  await cancel(shop, first.id)
  expect(await waiting()).toEqual([])
})
