import { decimals } from '../../../common/pricing/rounding'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { unitsNow } from '../../stock/opened'
import { containersOwed } from '../containers/events'
import { containersById, isOwed } from '../containers/settle'
import { quoteReturnMoney } from '../money/quote'
import type { ReturnFinancialPlan } from '../money/types'
import type { ReturnLine } from './line'
import type { AskedLine, AskedReturn } from './request'
import type { ReturnRequest } from './types'

/** What a return comes to, or a refusal where it is no longer what the customer was told. */
export function confirmedPlan({ type, saleId, customerId, lines }: AskedReturn, request: ReturnRequest) {
  const ofSale =
    type === 'customer' && saleId > 0 && lines.every(line => !line.returnableId && line.origin !== 'internal')
  if (!ofSale) throw new Error('O crédito deve estar vinculado aos itens da venda original.')
  const plan = quoteReturnMoney({ ...request, saleId, customerId })
  if (plan.quoteHash !== request.quoteHash)
    throw new Error('Confira novamente os valores da devolução antes de confirmar.')
  return plan
}

/** The goods among what is paid back, each as the sale names it. */
export const goodsOf = (plan: ReturnFinancialPlan, asked: readonly AskedLine[]): ReturnLine[] =>
  plan.lines.flatMap((paid, at) => {
    if (paid.financialOnly) return []
    const { productId, variantId } = paid
    const quantity = inStock(paid)
    const line: ReturnLine = { ...asked[at]!, productId: productId ?? 0, variantId, quantity, origin: 'customer' }
    return paid.returnableId ? withContainers(line, paid.returnableId) : [line]
  })

/** A closed box or a portion counts in the stock by what is in it, and so does a box that the shop has opened since. */
function inStock({ saleItemId, productId, quantity }: ReturnFinancialPlan['lines'][number]): number {
  const sold = statement<{ quantity: number; stock_quantity: number }>(
    state.db,
    'SELECT quantity, stock_quantity FROM sale_items WHERE id = ?',
  ).get(saleItemId)!
  const each = sold.stock_quantity > 0 ? sold.stock_quantity / sold.quantity : 1
  return decimals(quantity * each * unitsNow(productId ?? 0, 'sale', saleItemId), 6)
}

/**
 * The deposit of containers is paid back, so the customer owes that many less. Where fewer are still owed, the rest is a
 * line of its own: cancelling the return must not open more than it has settled.
 */
function withContainers(line: ReturnLine, returnableId: number): ReturnLine[] {
  const owed = containersById(returnableId)
  const settled = owed && isOwed(owed) ? Math.min(line.quantity, containersOwed(owed)) : 0
  const parts = [
    { ...line, quantity: settled, returnableId, ofDeposit: true },
    { ...line, quantity: decimals(line.quantity - settled, 6) },
  ]
  return parts.filter(({ quantity }) => quantity > 0)
}
