import { idOf, textOf } from '../../common/fields'
import { currency } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { SalePart } from '../sale/parts'
import { linkCardTerminal } from '../sale/store/payment-rows'
import type { SaleRow } from '../sale/store/store-sale'
import { settleTable, tableAsAgreed, tableForSale } from './checkout'
import { cancelPartial, endPartial, movePartials } from './money/partial-sale'
import { billedItems, sendMissingToKitchen } from './tab/missing'
import type { TablePartial } from './types'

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
        prepared: true,
      }
    },
    whenPaid(document) {
      const now = tableAsAgreed(document.origin)
      if (!now) return { document: null, paidTwice: paidMeanwhile(document.origin) }
      return {
        document: { ...document, paidAhead: now.bill.partials },
        paidTwice: tooMuch(document.origin, now.paidTooMuch),
      }
    },
  },
  stored({ id, stamp, checkout }, { document }) {
    if (!document) return
    const partials = document.paidAhead ?? []
    settleTable({ ...document.origin, partials }, id, checkout.operator, stamp)
    linkCards(partials, id, stamp)
  },
  afterwards(sale, payload, { document }) {
    if (!document || !payload.preparationAfterPayment) return
    const about = { customerName: sale.customer_name ?? '', operatorName: sale.operator_name ?? '', paid: true }
    sendMissingToKitchen(document.origin.id, about, billedItems(document.origin.itemIds))
  },
  obstacle: sale => (sale.sale_type === 'table_partial' ? partOfBill(sale) : ''),
  takenBack({ id, sale_type }, { reason, stamp }) {
    // What was paid down for a debt is given back later, as a payment of its own.
    const end = sale_type === 'credit_origin' ? endPartial : cancelPartial
    for (const partial of partialsOf(id)) end(partial, `Venda cancelada: ${reason}`, stamp)
  },
  paidTwice: {
    holderOf: bill => saleOfBill(bill)?.id ?? null,
    handOver(_bill, { from, to, stamp }) {
      // What was paid down for a debt goes back with that debt.
      const partials = from.sale_type === 'credit_origin' ? [] : partialsOf(from.id)
      linkCards(movePartials(partials, from, to, stamp), to.id, stamp)
    },
  },
}

/** Whoever cancels the sale gives the money of every card back. */
const linkCards = (partials: readonly TablePartial[], saleId: number, stamp: string): void =>
  linkCardTerminal(
    partials.map(partial => ({
      provider: textOf(partial.provider),
      externalId: textOf(partial.external_payment_id),
    })),
    saleId,
    stamp,
  )

const nameOf = (tableId: number): string =>
  statement<string>(state.db, 'SELECT name FROM restaurant_tables WHERE id = ?').pluck().get(tableId) ||
  `Mesa ${tableId}`

type SaleOfBill = { id: number; number: string; live: 0 | 1 }

/** The sale that has charged a bill's dishes; null where it isn't known here, undefined where they were taken off it. */
function saleOfBill({ id, itemIds }: Bill): SaleOfBill | null | undefined {
  const { db } = state
  const servedAt = statement<string | null>(
    db,
    `SELECT min(created_at) FROM restaurant_table_items
     WHERE status = 'completed' AND id IN (SELECT value FROM json_each(?))`,
  )
    .pluck()
    .get(JSON.stringify(itemIds))
  if (typeof servedAt !== 'string') return
  return (
    statement<SaleOfBill>(
      db,
      `SELECT id, number, status NOT IN ('cancelled', 'refunded') AS live FROM sales
       WHERE table_id = ? AND sale_type <> 'table_partial' AND created_at >= ? ORDER BY live DESC, id DESC LIMIT 1`,
    ).get(id, servedAt) ?? null
  )
}

/** Who has paid a bill whose dishes are all gone: nobody, where they were taken off it or their sale was taken back. */
function paidMeanwhile(bill: Bill): string | undefined {
  const { id } = bill
  const sale = saleOfBill(bill)
  if (sale === undefined || sale?.live === 0) return
  // A phone tells that it was paid before its sale arrives.
  return `A conta de ${nameOf(id)} já estava paga ${sale ? `pela venda ${sale.number}` : 'em outro aparelho'}.`
}

export const tooMuch = ({ id }: Pick<Bill, 'id'>, amount: number): string | undefined =>
  amount > 0
    ? `Devolva ${currency(amount)}: outros clientes de ${nameOf(id)} pagaram enquanto a conta inteira era paga. Se sair do caixa, registre a sangria.`
    : undefined

const partialsOf = (finalSaleId: number): TablePartial[] =>
  statement<TablePartial>(
    state.db,
    "SELECT * FROM table_partial_payments WHERE final_sale_id = ? AND status <> 'cancelled' ORDER BY id",
  ).all(finalSaleId)

/** What a guest paid ahead is changed where the rest of the bill is, for both to agree. */
function partOfBill({ id, table_id }: SaleRow): string {
  const bill = statement<{ table_name: string | null; number: string | null }>(
    state.db,
    `SELECT (SELECT name FROM restaurant_tables WHERE id = @table_id) AS table_name,
       (SELECT final.number FROM table_partial_payments partial JOIN sales final ON final.id = partial.final_sale_id
        WHERE partial.partial_sale_id = @id AND final.id <> @id) AS number`,
  ).get({ id, table_id })!
  const table = bill.table_name || `Mesa ${table_id}`
  return bill.number
    ? `Este é um pagamento parcial de ${table}, que faz parte da venda ${bill.number}. Cancele essa venda.`
    : `Este é um pagamento parcial de ${table}. Corrija ou cancele o parcial na conta da mesa.`
}
