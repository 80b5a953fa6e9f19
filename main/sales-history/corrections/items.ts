import type { Fields } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { editedSaleTotals } from '../../../common/selling/edited-sale'
import type { ToGiveBack } from '../../../common/selling/money-back'
import { authorizeAdminPin } from '../../access/authorize'
import { afterCatalogChange } from '../../catalog/after-change'
import { receiptsFollowGoods } from '../../credit/receipt-sale'
import { durably } from '../../database/durable'
import { sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { saleParts } from '../../sale/parts'
import { lineResults, withSurcharge } from '../../sale/pricing/totals'
import type { SaleLine } from '../../sale/sale-line'
import { validateSaleStockPolicy } from '../../sale/stock/stock-policy'
import { giveBackSaleStock, saleMovedStock } from '../../sale/stock/take-stock'
import { resultColumns } from '../../sale/store/sale-row'
import { assertSaleLocalManage } from '../access'
import { type SaleDetails, saleDetails } from '../details'
import { debtOf } from './debt'
import { editObstacle, type SoldItem } from './edit/editable'
import { newLines } from './edit/new-lines'
import { settlePayments } from './edit/payments'
import { storeGoods } from './goods'
import { reasonOf } from './reason'

/** The goods that a sale is to have. */
export type OtherGoods = {
  saleId: number
  /** Each with `productId`, `quantity` and `unitPrice`; a price of 0 is today's. */
  items: readonly Fields[]
  /** In place of the sale's discount. */
  discountOverride?: number
  /** A fixed surcharge in place of the sale's own, and of a quote's freight line. */
  additionalOverride?: number
}

export type ItemsEdit = OtherGoods & { pin: string; reason: string }

/** What a sale comes to with other goods; refuses those that it cannot have. */
export function withOtherGoods({
  saleId,
  items,
  discountOverride: discount,
  additionalOverride: additional,
}: OtherGoods) {
  const { sale } = assertSaleLocalManage(saleId, 'alterar os produtos da venda')
  const old = statement<SoldItem>(state.db, 'SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id').all(sale.id)
  const obstacle = editObstacle(sale, old, { withFreight: additional !== undefined })
  if (obstacle) throw new Error(obstacle)

  const goods = newLines(items, new Set(old.map(item => item.product_id)))
  const totals = editedSaleTotals(sale, soundAmount(sumOf(goods)), { discount, additional })
  if (additional && totals.surcharge.amount < additional)
    throw new Error('O acréscimo ou frete não pode passar do valor dos produtos desta venda.')
  return { sale, old, goods, totals }
}

/**
 * Puts other goods in the place of a sale's, as if these had been sold: stock, money, profit and quote follow. Answers
 * with what somebody has to hand over or ask for. May run inside a transaction of the caller's.
 */
export function updateSaleItems(edit: ItemsEdit): SaleDetails & ToGiveBack {
  if (!edit.saleId) throw new Error('Venda inválida.')
  const approver = authorizeAdminPin(edit.pin, 'cancel_sale')
  const reason = reasonOf(edit.reason)
  const { sale, old, goods, totals } = withOtherGoods(edit)
  const { surcharge, gross, total } = totals
  const lines = withSurcharge(goods, surcharge)
  const results = lineResults(lines, gross, total)

  const { received, cash } = durably(state.db, () => {
    const stamp = now()
    const movesStock = saleMovedStock(sale.id)
    // What comes back may be sold again at once.
    giveBackSaleStock(sale.id, stamp)
    removeItems(sale.id)
    // The customer has the old goods: where the books lack them, fewer of them or another price are right all the same.
    const before = old.map(item => ({ ...item, id: item.product_id, product_type: item.product_type_snapshot }))
    if (movesStock) validateSaleStockPolicy(lines, { before })
    storeGoods(sale, lines, results, movesStock && { number: sale.number, stamp, allowNegative: true })
    const settled = settlePayments(sale, total, { approver, stamp })
    updateRow(state.db, sales, sale.id, {
      subtotal: gross,
      gross_total: gross,
      surcharge_mode: surcharge.mode,
      surcharge_value: surcharge.value,
      surcharge_percent: surcharge.percent,
      surcharge_amount: surcharge.amount,
      discount: totals.discount,
      total,
      ...resultColumns(total, lines, results, settled.payments),
      updated_at: stamp,
      synced_at: null,
    })
    const debt = debtOf(sale.id)
    if (debt) receiptsFollowGoods(sale.id, debt.id, stamp)
    statement(
      state.db,
      'UPDATE customers SET total_spent = MAX(0, ROUND(total_spent + ?, 2)), updated_at = ? WHERE id = ?',
    ).run(total - sale.total, stamp, sale.customer_id)
    const amounts = { surchargeAmount: surcharge.amount, discount: totals.discount, total }
    for (const part of saleParts)
      part.corrected?.(sale, { what: 'goods', lines, ...amounts, by: approver, reason, stamp })
    audit(approver.id, 'sale.items_updated', {
      saleId: sale.id,
      oldTotal: sale.total,
      newTotal: total,
      surchargeMode: surcharge.mode,
      surchargeValue: surcharge.value,
      surchargePercent: surcharge.percent,
      surchargeAmount: surcharge.amount,
      oldItems: old.map(item => ({ productId: item.product_id, quantity: item.quantity })),
      newItems: lines.map(line => ({ productId: line.id, quantity: line.quantity })),
      reason,
      operatorId: state.currentOperator?.id ?? null,
    })
    return settled
  })

  const ids = [...old.map(item => item.product_id), ...lines.map(line => line.id)].flatMap(id => id ?? [])
  afterCatalogChange({ ids: [...new Set(ids)], reason: 'da edição da venda', source: 'sale-items-updated' })
  push('commerce:changed', { source: 'sale-items-updated', saleId: sale.id })
  return { ...saleDetails(sale.id), received, cash }
}

const sumOf = (lines: readonly SaleLine[]) => lines.reduce((sum, line) => sum + line.base_line_gross, 0)

/** With their lots and their parts, which have been given back. A container that nobody owes any more forgets its line. */
function removeItems(saleId: number): void {
  const { db } = state
  statement(db, 'UPDATE customer_returnables SET sale_item_id = NULL WHERE sale_id = ?').run(saleId)
  statement(db, 'DELETE FROM sale_items WHERE sale_id = ?').run(saleId)
}
