import { roundCurrency } from '../../common/money'
import { openItems, paidAhead, unlinkedPartials } from './checkout'

/** What a table's guests had, and what they paid of it ahead. */
export function openBalance(id: number): { items: number; consumed: number; paid: number } {
  const items = openItems(id)
  return {
    items: items.length,
    consumed: Math.max(0, roundCurrency(items.reduce((sum, { total }) => sum + total, 0))),
    paid: Math.max(0, paidAhead({ partials: unlinkedPartials(id) })),
  }
}
