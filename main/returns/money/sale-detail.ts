import { idOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { orderOfSale } from '../../../modules/repairs/main/order-return'
import type { customerReturnables, productReturnItems } from '../../database/schema/customers'
import type { saleItems } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { assertSaleLocalManage } from '../../sales-history/access'
import type { ReturnableSaleLine, SaleReturnDetail } from './types'

type SaleItem = RowOf<typeof saleItems>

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
  const items = statement<SaleItem>(state.db, 'SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id').all(sale.id)
  const shares = sharesOf(items, toCents(sale.total))
  const deposits = depositsOf(sale.id, items)
  const returned = returnedQuantities(sale.id, items, deposits)
  return items.map((item, at) => {
    const isService = [item.product_type_snapshot, item.fiscal_item_type_snapshot].includes('service')
    const returnedQuantity = returned[at]!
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
 * What the sale came to, with discounts and surcharges, over its lines. The running sum is rounded: the shares add up to
 * the cent.
 */
function sharesOf(items: readonly SaleItem[], total: number): number[] {
  const whole = items.reduce((sum, item) => sum + toCents(item.total), 0)
  let running = 0
  let before = 0
  return items.map((item, at) => {
    running += toCents(item.total)
    const upTo = at === items.length - 1 ? total : whole ? Math.round((running * total) / whole) : 0
    const share = upTo - before
    before = upTo
    return share
  })
}

type Deposit = Pick<RowOf<typeof customerReturnables>, 'id' | 'sale_item_id' | 'return_product_id' | 'status'>

/** For each line that is the deposit of a container, what the customer owes for it: it follows the line of its product. */
function depositsOf(saleId: number, items: readonly SaleItem[]): (Deposit | undefined)[] {
  const owed = statement<Deposit>(
    state.db,
    `SELECT id, sale_item_id, return_product_id, status FROM customer_returnables
     WHERE sale_id = ? AND deposit_mode = 'paid'`,
  ).all(saleId)
  return items.map(({ product_id }, at) =>
    owed.find(
      ({ sale_item_id, return_product_id }) => sale_item_id === items[at - 1]?.id && return_product_id === product_id,
    ),
  )
}

type Earlier = Pick<RowOf<typeof productReturnItems>, 'product_id' | 'variant_id' | 'quantity' | 'returnable_id'>

/** How much of each line came back before, be it for money or as goods alone: neither is paid a second time. */
function returnedQuantities(
  saleId: number,
  items: readonly SaleItem[],
  deposits: readonly (Deposit | undefined)[],
): number[] {
  const { db } = state
  const settled = statement<{ id: number; quantity: number }>(
    db,
    `SELECT l.sale_item_id AS id, SUM(l.quantity) AS quantity
     FROM sale_return_financials447 f JOIN product_returns r ON r.id = f.return_id AND r.status = 'active'
       JOIN sale_return_lines447 l ON l.return_id = f.return_id
     WHERE f.sale_id = ? GROUP BY 1`,
  ).all(saleId)
  const goods = statement<Earlier>(
    db,
    `SELECT i.product_id, i.variant_id, i.quantity, i.returnable_id
     FROM product_returns r JOIN product_return_items i ON i.return_id = r.id
     WHERE r.sale_id = ? AND r.status = 'active'
       AND NOT EXISTS (SELECT 1 FROM sale_return_financials447 f WHERE f.return_id = r.id) ORDER BY i.id`,
  ).all(saleId)

  const returned = items.map(({ id }) => settled.find(line => line.id === id)?.quantity ?? 0)
  const count = (fits: (earlier: Earlier, item: SaleItem, at: number) => boolean) => {
    for (const [at, item] of items.entries())
      for (const earlier of goods.filter(goods => fits(goods, item, at))) {
        const taken = Math.min(earlier.quantity, Math.max(0, item.quantity - returned[at]!))
        returned[at]! += taken
        earlier.quantity -= taken
      }
  }
  // Containers that came back count for their own deposit first, not for another line's.
  count((earlier, _, at) => earlier.returnable_id !== null && earlier.returnable_id === deposits[at]?.id)
  count(
    (earlier, item) => earlier.product_id === item.product_id && (earlier.variant_id || 0) === (item.variant_id || 0),
  )
  return returned
}
