import { idOf } from '../../common/fields'
import type { SalePart } from '../sale/parts'
import { settleTable, tableAsAgreed, tableForSale } from './checkout'

type Bill = { id: number; itemIds: number[]; partialIds: number[] }

/** A table's final sale charges what was brought to it, less what its guests paid ahead, and frees it. */
export const tableSalePart: SalePart<Bill> = {
  name: 'Mesa',
  document: {
    isNamed: ({ tableId }) => idOf(tableId) > 0,
    read({ tableId, items }) {
      const { id, itemIds, partials, lines } = tableForSale(idOf(tableId), items)
      return {
        lines,
        discount: 0,
        origin: { id, itemIds, partialIds: partials.map(partial => partial.id) },
        columns: { table_id: id, fulfillment_type: 'table' },
        paidAhead: partials,
        wholeBill: true,
      }
    },
    whenPaid: document => ({ ...document, paidAhead: tableAsAgreed(document.origin).partials }),
  },
  stored({ id, stamp, checkout }, { document }) {
    if (document) settleTable({ ...document.origin, partials: document.paidAhead ?? [] }, id, checkout.operator, stamp)
  },
}
