import { ritaPin, type Shop } from '../../../tests/shop'
import { accounts } from '../../database/schema/finance'
import { insertRow } from '../../database/write-row'
import { openTill } from '../../sale/sale-fixtures'
import { sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'

const stamp = '2026-07-31T12:00:00.000Z'

/**
 * On 31 July Ana owes 80 for each of two purchases, the second in a booklet, each in two installments due on 30 August and
 * 29 September. Somebody typed an old note of 25 by hand, due on 30 August, too.
 */
export async function openDebts(): Promise<Shop> {
  const shop = await openTill({ login: ritaPin })
  await sellOnCredit(shop)
  await sellOnCredit(shop, { customerId: 1 })
  shop.db.exec("UPDATE credit_sales SET booklet_enabled = 1, booklet_code = 'CARNE-7' WHERE id = 2")
  noteByHand(shop)
  return shop
}

export const noteByHand = (shop: Shop, more: object = {}) =>
  insertRow(shop.db, accounts, {
    type: 'receivable',
    description: 'Caderno antigo',
    amount: 25,
    due_date: '2026-08-30',
    installment: '2/3',
    customer_id: 1,
    created_at: stamp,
    updated_at: stamp,
    ...more,
  })
