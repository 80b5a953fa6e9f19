import { idOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { orderOfSale, paidByParts } from '../../sale/parts'
import type { SaleRow } from '../../sale/store/store-sale'
import { assertSaleLocalManage } from '../../sales-history/access'
import { depositsOf } from '../containers/deposits'
import { returnedOf, type SoldItem, soldItems } from '../returned'
import type { ReturnableSaleLine, SaleReturnDetail } from './types'

/** A sale with what is left of each line to bring back, and what it is worth. */
export function saleReturnDetail(saleId: unknown): SaleReturnDetail {
  const sale = statement<SaleRow>(
    state.db,
    `SELECT * FROM sales WHERE id = ? AND status IN ('completed', 'credit_receivable')
       AND COALESCE(sale_type, '') NOT IN ('credit_receipt', 'debt_payment')`,
  ).get(idOf(saleId))
  if (!sale) throw new Error('Escolha a venda original, concluída e não cancelada.')
  assertSaleLocalManage(sale.id)
  const order = orderOfSale(sale.id)
  return {
    sale: {
      id: sale.id,
      number: sale.number,
      customerId: sale.customer_id || null,
      customerName: sale.customer_name ?? '',
      total: sale.total,
      createdAt: sale.created_at,
      technicalOrderId: order?.id ?? null,
      technicalOrderNumber: order?.order_number ?? '',
    },
    items: linesOf(sale, order !== null),
  }
}

function linesOf(sale: SaleRow, ofOrder: boolean): ReturnableSaleLine[] {
  const items = soldItems(sale.id)
  const shares = sharesOf(items, toCents(sale.total), paidByParts(sale.id))
  const deposits = depositsOf(sale.id, items)
  const returned = returnedOf(sale)
  return items.map((item, at) => {
    const isService = [item.product_type_snapshot, item.fiscal_item_type_snapshot].includes('service')
    const returnedQuantity = returned.get(item.id)!
    const deposit = deposits[at]
    return {
      ...item,
      financialOnly: ofOrder && (isService || !item.product_id),
      lineCents: shares[at]!,
      returnedQuantity,
      remaining: Math.max(0, decimals(item.quantity - returnedQuantity, 9)),
      returnableId: deposit && ['pending', 'partial'].includes(deposit.status) ? deposit.id! : null,
    }
  })
}

/**
 * What the sale came to, with discounts and surcharges, over its lines; of a line that something else paid, such as a
 * prepaid plan, only the rest counts. The running sum is rounded: the shares add up to the cent.
 */
function sharesOf(items: readonly SoldItem[], total: number, paid: ReadonlyMap<number, number>): number[] {
  const worth = items.map(item => Math.max(0, toCents(item.total) - toCents(paid.get(item.id))))
  const whole = worth.reduce((sum, cents) => sum + cents, 0)
  let running = 0
  let before = 0
  return worth.map((cents, at) => {
    running += cents
    const upTo = at === items.length - 1 ? total : whole ? Math.round((running * total) / whole) : 0
    const share = upTo - before
    before = upTo
    return share
  })
}
