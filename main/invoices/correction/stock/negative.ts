import { grouped } from '../../../../common/grouped'
import { decimals } from '../../../../common/pricing/rounding'
import { purchaseItems, purchaseStockCorrections } from '../../../database/schema/stock'
import { insertRow, updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { moveGoods } from '../../../stock/movement'
import { type AppliedLine, balanceOf } from './line'
import type { Run } from './run'

/**
 * Balances that were below zero end at what the invoice brought, as if nothing had been missing: each once for an invoice.
 * No line counts it as its own, so that the goods alone go when the invoice is taken back. Answers how many there were.
 */
export const correctNegatives = (lines: readonly AppliedLine[], run: Run): number =>
  grouped(lines, ({ row }) => `${row.productId}:${row.variantId}`).filter(([, group]) => correct(group, run)).length

function correct(group: readonly AppliedLine[], { purchase, number, stamp }: Run): boolean {
  const { before, alreadyCorrected, productId, variantId } = group[0]!.row
  const brought = decimals(
    group.reduce((sum, { row }) => sum + row.quantity, 0),
    6,
  )
  if (before >= -0.000001 || !brought || alreadyCorrected) return false

  const { db } = state
  const quantity = decimals(brought - balanceOf(productId, variantId ? { id: variantId } : null), 6)
  insertRow(db, purchaseStockCorrections, {
    purchase_id: purchase.id,
    product_id: productId,
    variant_id: variantId,
    quantity,
    created_at: stamp,
  })
  const reason = `Correção opcional do saldo negativo pela nota ${number}`
  moveGoods(productId, quantity, { variantId, reason, stamp })
  const last = group.at(-1)!
  Object.assign(last.row, { correction: quantity, after: brought })
  last.changed = true
  updateRow(db, purchaseItems, last.row.itemId, {
    stock_before: decimals(brought - last.row.quantity, 6),
    stock_after: brought,
  })
  return true
}
