import { quoteAmounts, quoteLineAmounts } from '../../../common/selling/quote-amounts'
import type { QuoteDraft } from '../../shell/words/sale/quotes'

/** What the quote comes to while it is written, and what the customer saves of the table's prices. */
export function quoteSums({ items, discountType, discountValue, additional }: QuoteDraft) {
  const lines = items.map(line => ({
    ...quoteLineAmounts(line),
    quantity: line.quantity,
    // Sold above the table, nothing is saved.
    listPrice: Math.max(line.listPrice, line.unitPrice),
  }))
  const sums = quoteAmounts(lines, { discountType, discountValue, additional })
  const negotiated = sums.listSubtotal - sums.subtotal > 0.009
  return { ...sums, saving: negotiated ? sums.listSubtotal - sums.total + sums.additional : 0 }
}
