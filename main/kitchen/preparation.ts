/*
 * Stores each cart sent to the kitchen as a row of preparation_tickets, with its lines as JSON in
 * items_json, and reads, lists and changes those rows. sendToPreparation cleans the lines, inserts
 * the row, reads it back through preparationById and hands the result to the background print.
 * changePreparation likewise reads, updates and reads again, so that callers get what is stored.
 * Both bump the data revision after they write.
 */
import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../../common/fields'
import { soundAmount } from '../../common/money'
import { lineTotal } from '../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../common/selling/line-kinds'
import { type TableVariant, tableVariantIdentity521 } from '../../common/selling/table-variant'
import { preparationTickets } from '../database/schema/service'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { businessDate, businessInstants, now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { state } from '../frame/state'
import { quantityOf } from '../sale/phone/lines'
import { printInBackground } from './missed-ticket'

/* A cart that is cooked first and paid later: its ticket keeps what the kitchen got until the till charges it. */

type Row = RowOf<typeof preparationTickets>

export type PreparationItem = TableVariant & {
  id: number | null
  productId: number | null
  product_local_id: number | null
  name: string
  unit: string
  quantity: number
  price: number
  unit_price: number
  notes: string
  fraction_mode: string
  fraction_preset_id: string
  fraction_preset_label: string
}

export type PreparationTicket = Row & { items: PreparationItem[] }

/**
 * The parsed items stand beside items_json, which stays on the ticket as it was stored.
 */
const withItems = (row: Row): PreparationTicket => ({ ...row, items: listOf(row.items_json) as PreparationItem[] })

/** The value if it is one of those that are known. */
const among = <Value extends string>(known: readonly Value[], value: unknown): Value | undefined =>
  known.find(one => one === value)

/**
 * The literal types let `among` answer with exactly these words. A word that is not in its list
 * counts as not given, and the caller falls back to something else.
 */
const fulfillments = ['in_store', 'takeaway', 'pickup', 'delivery', 'table'] as const
const states = ['waiting', 'preparing', 'ready', 'completed', 'cancelled'] as const
const paymentStates = ['pending', 'paid', 'cancelled'] as const

type Sent = {
  items?: unknown
  fulfillment?: string
  paid?: boolean
  status?: string
  customerName?: string
  total?: number
  source?: string
  operatorName?: string
  notes?: string
  /** The ticket that this sale sent before. */
  firstTicketId?: number | null
}

/** Answers as soon as the order is stored; its paper follows. */
export function sendToPreparation(asked: Sent = {}) {
  // Returnable charges are nothing to cook. They go before the check for an empty list, so a cart
  // that holds nothing else is refused.
  const items = listOf(asked.items)
    .filter(item => !isReturnableSaleCharge(item))
    .map(itemOf)
  if (!items.length) throw new Error('Adicione itens antes de enviar para preparação.')
  const { db, currentOperator } = state
  const stamp = now()
  // What was asked for is not trusted to be a known word: another fulfillment becomes 'takeaway'
  // and another status 'preparing'. 'completed' and 'cancelled' are not accepted here, so no
  // ticket begins closed. An unusable first ticket id is stored as null, and the ticket then
  // stands for itself.
  const id = insertRow(db, preparationTickets, {
    ticket_number: nextNumber(stamp),
    fulfillment: among(fulfillments, asked.fulfillment) ?? 'takeaway',
    customer_name: textOf(asked.customerName),
    total: soundAmount(numberOf(asked.total)),
    payment_status: asked.paid ? 'paid' : 'pending',
    status: among(['waiting', 'preparing', 'ready'], asked.status) ?? 'preparing',
    source: textOf(asked.source) || 'pdv',
    operator_name: textOf(asked.operatorName) || currentOperator?.name || 'Operador',
    items_json: JSON.stringify(items),
    notes: textOf(asked.notes),
    first_ticket_id: idOf(asked.firstTicketId) || null,
    created_at: stamp,
    updated_at: stamp,
  })
  bumpDataRevision('delivery-preparation-send')
  // Read back, so that the paper and the answer show the stored values with their defaults, along
  // with the new id and number.
  const ticket = preparationById({ id })
  printInBackground({ order: orderOf(ticket) }, `Preparação ${ticket.ticket_number} salva sem impressão`)
  const reason = 'Impressão enviada para a fila da cozinha.'
  // Says that the print was handed on, not that paper came out: the call above is not awaited.
  return { ok: true as const, ticket, printed: { ok: true as const, queued: true, skipped: false, reason } }
}

function itemOf(item: Fields): PreparationItem {
  // The product's own id goes before the line's `id`, which is used only when neither of the other
  // two is usable.
  const productId = idOf(item.productId) || idOf(item.product_id) || idOf(item.id) || null
  // With `??` a price of 0 stands; unit_price is asked only where price is null or missing.
  const price = soundAmount(positive(item.price ?? item.unit_price))
  // One id is kept under three names and one price under two, so a reader finds the same value
  // whichever it asks for.
  return {
    ...{ id: productId, productId, product_local_id: productId },
    name: textOf(item.name) || textOf(item.item_name) || 'Item',
    unit: textOf(item.unit) || 'UN',
    quantity: soundAmount(quantityOf(item)),
    ...{ price, unit_price: price },
    notes: textOf(item.notes),
    // Without these the till could not charge the size that was cooked.
    ...tableVariantIdentity521(item),
    fraction_mode: textOf(item.fraction_mode),
    fraction_preset_id: textOf(item.fraction_preset_id),
    fraction_preset_label: textOf(item.fraction_preset_label),
  }
}

/** "PREP-20260731-0010": the tenth of the shop's day. */
function nextNumber(stamp: string): string {
  // The day is the shop's, not that of the time stamp's own zone, and its end is excluded: a
  // ticket sent at that instant belongs to the next day.
  const today = businessDate(stamp)
  const { from, until } = businessInstants(today, today)
  const { sent } = statement<{ sent: number }>(
    state.db,
    'SELECT COUNT(*) AS sent FROM preparation_tickets WHERE created_at >= ? AND created_at < ?',
  ).get(from, until)!
  // Nine tickets stored today make the next one 0010. Cancelled ones keep their row and so still
  // count. Past 9999 the number just grows longer.
  return `PREP-${today.replaceAll('-', '')}-${String(sent + 1).padStart(4, '0')}`
}

/**
 * The ticket in the shape in which the kitchen prints an order. Stored lines have no total, so it
 * is worked out here from price and quantity. Empty notes are left out, together with their
 * separator: 'Origem: PDV • COBRAR DEPOIS • Operador: Operador'.
 */
const orderOf = (ticket: PreparationTicket): Fields => ({
  id: ticket.ticket_number,
  order_number: ticket.ticket_number,
  customer_name: ticket.customer_name || (ticket.fulfillment === 'in_store' ? 'Balcão' : 'Cliente'),
  fulfillment: ticket.fulfillment,
  created_at: ticket.created_at,
  payment_status: ticket.payment_status,
  notes: [
    'Origem: PDV',
    ticket.payment_status === 'paid' ? 'PAGO' : 'COBRAR DEPOIS',
    `Operador: ${ticket.operator_name}`,
    ticket.notes,
  ]
    .filter(Boolean)
    .join(' • '),
  items: ticket.items.map(item => ({ ...item, total: lineTotal(item.price, item.quantity) })),
})

/**
 * An unusable id and an unknown one fail with different messages. Nothing is answered with null,
 * so callers can go on without a check.
 */
export function preparationById({ id }: { id?: unknown } = {}): PreparationTicket {
  if (!idOf(id)) throw new Error('Preparação inválida.')
  const row = statement<Row>(state.db, 'SELECT * FROM preparation_tickets WHERE id = ?').get(idOf(id))
  if (!row) throw new Error('Preparação não encontrada.')
  return withItems(row)
}

type Change = { id?: unknown; status?: string; paymentStatus?: string }

export function changePreparation(asked: Change = {}): PreparationTicket {
  const { id, status, payment_status } = preparationById(asked)
  // A word that is missing or unknown leaves the stored one in place, so a change of payment alone
  // does not touch the kitchen's status. updated_at moves in either case.
  updateRow(state.db, preparationTickets, id, {
    status: among(states, asked.status) ?? status,
    payment_status: among(paymentStates, asked.paymentStatus) ?? payment_status,
    updated_at: now(),
  })
  bumpDataRevision('delivery-preparation-status')
  return preparationById({ id })
}

/** What can be handed over comes first. */
export const listPreparations = ({ includeClosed }: { includeClosed?: boolean } = {}): PreparationTicket[] =>
  statement<Row>(
    state.db,
    `SELECT * FROM preparation_tickets WHERE ? OR status NOT IN ('completed', 'cancelled')
     ORDER BY CASE status WHEN 'ready' THEN 0 WHEN 'preparing' THEN 1 ELSE 2 END, id DESC LIMIT 300`,
  )
    .all(isSet(includeClosed) ? 1 : 0)
    .map(withItems)
