import { idOf, textOf } from '../../common/fields'
import { currency, roundCurrency, toCents } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { SalePart } from '../sale/parts'
import { linkCardTerminal } from '../sale/store/payment-rows'
import { secondPaymentOf } from '../sale/store/second-payment'
import type { SaleRow } from '../sale/store/store-sale'
import { type AskedBill, settleTable, tableAsAgreed, tableForSale } from './checkout'
import { closedBy } from './closed-by'
import { cancelPartial, endPartial, movePartials } from './money/partial-sale'
import { billedItems, sendMissingToKitchen } from './tab/missing'
import type { TablePartial } from './types'

/** A table's final sale charges what was brought to it, less what its guests paid ahead, and frees it. */
export const tableSalePart: SalePart<AskedBill> = {
  name: 'Mesa',
  document: {
    isNamed: ({ tableId }) => idOf(tableId) > 0,
    read({ tableId, items }) {
      const { id, itemIds, partials, sums, lines } = tableForSale(idOf(tableId), items)
      return {
        lines,
        discount: 0,
        origin: { id, itemIds, partialIds: partials.map(partial => partial.id), sums },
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
        paidTwice: tooMuch(document.origin, now.tooMuch.ahead, now.tooMuch.dishes),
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
  holding: {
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

/**
 * The sale that has paid a bill whose dishes are all gone; null where it isn't known here, undefined where nobody has: they
 * were taken off it, or their sale was taken back.
 */
function saleOfBill({ itemIds }: AskedBill): Pick<SaleRow, 'id' | 'number'> | null | undefined {
  const sale = closedBy(itemIds)
  if (!sale || sale.live) return sale
  // Somebody else had paid it, too, and holds it now.
  return secondPaymentOf<AskedBill | null>(
    tableSalePart.name,
    other => !!other?.itemIds.some(id => itemIds.includes(id)),
  )
}

function paidMeanwhile(bill: AskedBill): string | undefined {
  const sale = saleOfBill(bill)
  if (sale === undefined) return
  // A phone tells that it was paid before its sale arrives.
  return `A conta de ${nameOf(bill.id)} já estava paga ${sale ? `pela venda ${sale.number}` : 'em outro aparelho'}.`
}

/** What the till says where the money of a bill doesn't fit it, with what is left to do. */
export function tooMuch({ id }: Pick<AskedBill, 'id'>, ahead: number, dishes = 0): string | undefined {
  const amount = roundCurrency(ahead + dishes)
  if (!toCents(amount)) return undefined
  const table = nameOf(id)
  if (amount > 0) {
    const why =
      ahead > 0
        ? `outros clientes de ${table} pagaram enquanto a conta inteira era paga`
        : `a conta de ${table} ficou menor enquanto era paga`
    return `Devolva ${currency(amount)}: ${why}. Se sair do caixa, registre a sangria.`
  }
  return dishes < 0
    ? `Faltam ${currency(-amount)}: ${table} recebeu mais itens enquanto a conta era paga. Cobre-os em outra venda.`
    : `Faltam ${currency(-amount)}: um pagamento parcial de ${table} foi devolvido enquanto o resto era pago. Se entrar no caixa, registre o suprimento.`
}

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
