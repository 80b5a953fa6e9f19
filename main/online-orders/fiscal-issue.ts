import { type Fields, idOf, textOf } from '../../common/fields'
import { isRecord, storedRecord } from '../../common/json'
import { howCalledOff } from '../../common/selling/order-steps'
import { withHostCopy } from '../database/schema/history-names'
import { statement } from '../database/statements'
import { askStore } from '../delivery/answers'
import { state } from '../frame/state'
import { cacheOnlineOrders, inboxRow } from './inbox'
import { paymentsOf } from './sale-of-order'

const noteOf = (saleId: number) =>
  statement<{ number: string; access_key: string }>(
    state.db,
    `SELECT number, access_key FROM ${withHostCopy('fiscal_documents')}
     WHERE sale_id = ? AND pdv_note_standing(status) = 'authorized' LIMIT 1`,
  ).get(saleId)

/** The cloud issues an order's note. What a till has charged has its note there: one sale, one note. */
export async function issueOrderNote({ id: asked, documentType }: { id?: unknown; documentType?: unknown } = {}) {
  const id = idOf(asked)
  if (!id) throw new Error('Pedido inválido.')
  const [payment] = paymentsOf(id)
  const sale = payment?.sale
  const note = sale && noteOf(sale.id)
  if (note) return { ok: true, reused: true, saleId: sale.id, number: note.number, accessKey: note.access_key }
  // Of a note that it has issued itself the cloud knows.
  const isNew = !hasOwnNote(id)
  const ended = howCalledOff({ status: inboxRow(id)?.status })
  if (isNew && ended) throw new Error(`Este pedido foi ${ended} e não recebe nota.`)
  if (isNew && sale) throw new Error(`Este pedido foi cobrado na venda ${sale.number}. Emita a nota por essa venda.`)
  if (isNew && payment?.by === 'another till')
    throw new Error('Este pedido foi cobrado em outro caixa. Emita a nota pela venda de lá.')

  const body = { documentType: textOf(documentType) || 'auto' }
  const answer = await askStore(`orders/${id}/fiscal-issue`, {
    ...{ method: 'POST', body, timeout: 120_000, priority: 'interactive' },
  })
  // The till must know before it charges the order.
  if (isRecord(answer.order)) cacheOnlineOrders([answer.order])
  return answer as Fields
}

/** The cloud has issued a note for the order itself. */
export const hasOwnNote = (orderId: number): boolean =>
  ['issued', 'authorized', 'approved'].includes(
    textOf(storedRecord(inboxRow(orderId)?.order_json).fiscal_status).toLowerCase(),
  )
