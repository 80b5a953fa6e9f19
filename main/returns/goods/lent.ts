import { randomUUID } from 'node:crypto'
import { decimals } from '../../../common/pricing/rounding'
import { productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { containersOwed } from '../containers/events'
import type { ReturnFinancialPlan } from '../money/types'
import type { CustomerReturnable, ProductReturn } from '../records'
import { isTakenIn } from './line'
import type { AskedLine, AskedReturn } from './request'

/*
 * Full bottles bring along the containers that were lent with them. No money is in these, so they are no lines of the
 * return that pays for the bottles, but a return of their own, stored and cancelled with it.
 */

const besideUuid = (syncUuid: string) => `containers:${syncUuid}`

/** The return of the containers that came with another return; none where nothing was lent. */
export const containersBeside = ({ sync_uuid }: Pick<ProductReturn, 'sync_uuid'>): ProductReturn | undefined =>
  statement<ProductReturn>(state.db, 'SELECT * FROM product_returns WHERE local_uuid = ?').get(besideUuid(sync_uuid))

/** The containers that come back with what is paid back; null where none do. */
export function lentWith({ lines, customer, sale }: ReturnFinancialPlan, syncUuid: string): AskedReturn | null {
  const lent = lines.flatMap(line => lentFor(line, customer.id))
  if (!lent.length) return null
  return {
    right: 'returns',
    localUuid: besideUuid(syncUuid),
    syncUuid: randomUUID(),
    type: 'returnable',
    customerId: customer.id,
    saleId: sale.id,
    reasonCode: 'returnable',
    notes: 'Vasilhame emprestado que voltou cheio, junto com a mercadoria.',
    withMoney: false,
    lines: lent,
  }
}

type Lent = CustomerReturnable & { id: number; sold: number }

/** Empty ones that came back before are not brought again. */
function lentFor({ saleItemId, quantity }: ReturnFinancialPlan['lines'][number], customerId: number): AskedLine[] {
  return statement<Lent>(
    state.db,
    `SELECT c.*, i.quantity AS sold FROM customer_returnables c JOIN sale_items i ON i.id = c.sale_item_id
     WHERE c.sale_item_id = ? AND c.customer_id = ? AND c.deposit_mode = 'unpaid' AND c.status IN ('pending', 'partial')`,
  )
    .all(saleItemId, customerId)
    .filter(owed => isTakenIn(productById(owed.return_product_id), true))
    .map(owed => ({
      productId: owed.return_product_id,
      variantId: null,
      quantity: decimals(Math.min(containersOwed(owed), (owed.quantity_expected * quantity) / owed.sold), 6),
      destination: 'restock' as const,
      origin: 'customer' as const,
      returnableId: owed.id,
      reasonCode: 'returnable',
      conditionCode: '',
    }))
    .filter(line => line.quantity > 0)
}
