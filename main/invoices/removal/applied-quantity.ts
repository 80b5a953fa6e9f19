import type { purchaseItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'

type AppliedLine = Pick<
  RowOf<typeof purchaseItems>,
  'quantity' | 'update_stock' | 'stock_applied_quantity' | 'stock_before' | 'stock_after'
>

const least = 0.000001

/** What a stored line has put into the stock. Every correction and removal moves goods only against this. */
export function incomingInvoiceAppliedQuantity(line: AppliedLine): number {
  if (line.stock_applied_quantity > least) return line.stock_applied_quantity
  if (line.update_stock !== 1) return 0
  // Older versions noted the two balances alone.
  const { stock_before: before, stock_after: after } = line
  const moved = before === null || after === null ? 0 : after - before
  return moved > least ? moved : Math.max(0, line.quantity)
}
