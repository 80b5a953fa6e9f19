import { textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { purchaseWriteRequests } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import type { Purchase, PurchaseAnswer, PurchaseInvoice, PurchaseRequest } from './types'

export type WriteRequest = { id: string; hash: string }

/** How the purchase will be known when its form asks again; null for a request without an id. */
export function writeRequestOf({ requestId, ...request }: PurchaseRequest): WriteRequest | null {
  const id = textOf(requestId)
  if (!id) return null
  if (!/^[\w.:-]{12,160}$/.test(id)) throw new Error('Identificador da nota inválido. Reabra o lançamento.')
  return { id, hash: sha256(canonical(request)) }
}

/** The same for the same content, in whatever order its fields were written. */
function canonical(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonical).join(',')}]`
  if (!isRecord(value)) return JSON.stringify(value) ?? 'null'
  const fields = Object.keys(value)
    .filter(name => value[name] !== undefined)
    .sort()
    .map(name => `${JSON.stringify(name)}:${canonical(value[name])}`)
  return `{${fields.join(',')}}`
}

/** What was stored for this request already, or a refusal where it no longer stands as it was sent. */
export function storedPurchase(request: WriteRequest): PurchaseAnswer | null {
  const known = statement<RowOf<typeof purchaseWriteRequests>>(
    state.db,
    'SELECT * FROM purchase_write_requests532 WHERE request_id = ?',
  ).get(request.id)
  if (!known) return null
  if (known.payload_hash !== request.hash)
    throw new Error('Esta nota já foi registrada com outros dados. Consulte a entrada salva antes de criar outra.')
  const answer = purchaseAnswer(known.purchase_id, known.invoice_id)
  if (!answer || answer.purchase.status === 'cancelled')
    throw new Error(
      'Esta operação já foi registrada e a nota foi alterada ou removida. Consulte o histórico; não será criada outra entrada.',
    )
  return { ...answer, deduplicated: true }
}

export function purchaseAnswer(purchaseId: number, invoiceId: number): PurchaseAnswer | null {
  const { db } = state
  const purchase = statement<Purchase>(db, 'SELECT * FROM purchases WHERE id = ?').get(purchaseId)
  const invoice = statement<PurchaseInvoice>(db, 'SELECT * FROM purchase_invoices WHERE id = ?').get(invoiceId)
  return purchase && invoice ? { ok: true, purchaseId, invoiceId, purchase, invoice } : null
}

/** Belongs into the purchase's transaction: the goods and this are there together or not at all. */
export function noteWriteRequest(
  { id, hash }: WriteRequest,
  { purchaseId, invoiceId, stamp }: { purchaseId: number; invoiceId: number; stamp: string },
): void {
  const { db } = state
  if (!db.inTransaction) throw new Error('A nota precisa ser salva em uma única transação.')
  insertRow(db, purchaseWriteRequests, {
    request_id: id,
    payload_hash: hash,
    purchase_id: purchaseId,
    invoice_id: invoiceId,
    created_at: stamp,
  })
}
