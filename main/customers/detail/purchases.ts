import { roundCurrency } from '../../../common/money'
import { currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { reportSaleRecognitionSql } from '../../reports/recognition'
import { saleForOperatorsEyes, without } from '../../sales-history/profit'
import type { Read } from './reads'
import type { CustomerDetail, Purchase, PurchaseItem, PurchasePayment } from './types'

type Lines = Map<number, { items: PurchaseItem[]; payments: PurchasePayment[] }>

/** Sales in the customer's name, and those that the customer's debts come from. Binds the customer twice. */
const purchases = `sales s WHERE ${reportSaleRecognitionSql()} AND s.id IN (
  SELECT id FROM sales WHERE customer_id = ? UNION SELECT sale_id FROM credit_sales WHERE customer_id = ?)`

type StoredPurchase = Omit<Purchase, 'items' | 'payments' | 'item_count' | 'payment_count'>

/** The latest 300 purchases with what was bought and how it was paid. */
export function purchasesOf(customerId: number, read: Read): { sales: Purchase[]; lines: Lines } {
  const sales = read('histórico de compras', [], () =>
    statement<StoredPurchase>(
      state.db,
      `SELECT id, number, total, subtotal, discount, product_cost_total, net_revenue, net_profit, payment_method,
         payment_status, status, created_at, business_date, business_time, sale_origin, sale_type, fiscal_requested,
         requested_document_type
       FROM ${purchases}
       ORDER BY COALESCE(NULLIF(business_date, ''), substr(created_at, 1, 10)) DESC,
         COALESCE(NULLIF(business_time, ''), substr(created_at, 12, 8)) DESC, id DESC LIMIT 300`,
    ).all(customerId, customerId),
  )
  const lines: Lines = new Map(sales.map(({ id }) => [id, { items: [], payments: [] }]))
  if (!sales.length) return { sales: [], lines }

  const ids = JSON.stringify(sales.map(({ id }) => id))
  const items = read('produtos das compras', [], () =>
    statement<PurchaseItem & { cost: number }>(
      state.db,
      `SELECT sale_id, id, description, quantity, unit, unit_price, cost, total FROM sale_items
       WHERE sale_id IN (SELECT value FROM json_each(?)) ORDER BY sale_id, id`,
    ).all(ids),
  )
  const earnings = currentOperatorCanViewManagementFinancials()
  for (const item of items)
    lines
      .get(item.sale_id)!
      .items.push(
        earnings
          ? { ...item, profit: roundCurrency(item.total - item.cost * item.quantity) }
          : without<PurchaseItem>(item, ['cost']),
      )
  const payments = read('pagamentos das compras', [], () =>
    statement<PurchasePayment>(
      state.db,
      `SELECT sale_id, id, method_name, method_code, amount, received_amount, change_amount, status FROM sale_payments
       WHERE sale_id IN (SELECT value FROM json_each(?)) AND COALESCE(status, 'approved') <> 'cancelled'
       ORDER BY sale_id, id`,
    ).all(ids),
  )
  for (const payment of payments) lines.get(payment.sale_id)!.payments.push(payment)

  return {
    sales: sales.map(sale => {
      const { items, payments } = lines.get(sale.id)!
      return {
        ...saleForOperatorsEyes(sale),
        items,
        payments,
        item_count: items.length,
        payment_count: payments.length,
      }
    }),
    lines,
  }
}

/** Over all purchases, not only the latest. */
export function purchaseTotals(customerId: number, read: Read): CustomerDetail['totals'] {
  const totals = read<CustomerDetail['totals']>(
    'resumo de compras',
    { purchases: 0, spent: 0, productCost: 0, profit: 0, lastPurchase: null },
    () =>
      statement<CustomerDetail['totals']>(
        state.db,
        `SELECT COUNT(*) AS purchases, ROUND(TOTAL(total), 2) AS spent, ROUND(TOTAL(product_cost_total), 2) AS productCost,
         ROUND(TOTAL(net_profit), 2) AS profit, MAX(created_at) AS lastPurchase FROM ${purchases}`,
      ).get(customerId, customerId)!,
  )
  return currentOperatorCanViewManagementFinancials() ? totals : without(totals, ['productCost', 'profit'])
}
