/*
 * Finds what stands in the way of the note that a credit sale gets after payment. One check judges
 * the sale's row alone; the other reads the issued documents, the retry queue and the sale's lines
 * from the database. Both stop at the first outcome that applies and give null when nothing they
 * look at decides the matter. Nothing is written here, so asking twice does no harm.
 */
import { textOf } from '../../../common/fields'
import { noteStanding } from '../../../common/fiscal/standing'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import type { SaleRow } from '../../sale/store/store-sale'
import { isInstallmentReceipt } from '../issue/sale-status'
import type { FiscalDocumentRow, FiscalRetryRow } from '../types'
import { isTakenBackWord } from './words'

/** How the wish for a note after payment ended. The detail tells the operator what to look at. */
export type Settled = {
  state:
    | 'queued'
    | 'already_issued'
    | 'cancelled'
    | 'manual_request'
    | 'blocked_receipt'
    | 'blocked_configuration'
    | 'blocked_recipient'
    | 'blocked_cancelled'
    | 'blocked_model'
    | 'blocked_service'
  detail?: string
}

const anotherWaits: Settled = {
  state: 'blocked_model',
  detail: 'Há outro modelo fiscal aguardando confirmação. Consulte a nota existente.',
}
const anotherQueued: Settled = {
  state: 'blocked_model',
  detail: 'A fila fiscal já contém outro modelo para esta venda.',
}

const isGoods = (type: string) => type === 'nfce' || type === 'nfe'
const typeOf = (value: unknown) => textOf(value).toLowerCase()

/** What the sale itself says against its note. */
function ofSale(sale: SaleRow, isValidDocument: (document: unknown) => boolean): Settled | null {
  const type = typeOf(sale.fiscal_payment_document_type)
  // The order decides which reason is told: a sale that was taken back is reported as cancelled
  // even if its model is invalid too, and the recipient is looked at only after model and
  // environment have passed.
  if (isTakenBackWord(sale.status)) return { state: 'cancelled' }
  if (isInstallmentReceipt(sale))
    return { state: 'blocked_receipt', detail: 'Emita na venda original, não no recebimento da parcela.' }
  if (!isGoods(type) || sale.fiscal_payment_environment !== 'production')
    return { state: 'blocked_configuration', detail: 'Modelo ou ambiente da solicitação inválido.' }
  if (type === 'nfe' && !isValidDocument(sale.customer_document))
    return {
      state: 'blocked_recipient',
      detail: 'NF-e 55 exige CPF/CNPJ válido do destinatário. O modelo escolhido foi preservado.',
    }
  return null
}

/** What was issued or asked for meanwhile, and what the sale is made of. */
function ofRequest(db: Db, sale: SaleRow): Settled | null {
  const type = typeOf(sale.fiscal_payment_document_type)
  // Each step runs only if the one before gave null. So an issued note outweighs whatever the
  // queue holds, and the lines are read last.
  return ofDocuments(db, sale.id, type) ?? ofQueue(db, sale, type) ?? ofItems(db, sale.id)
}

function ofDocuments(db: Db, saleId: number, type: string): Settled | null {
  const documents = statement<FiscalDocumentRow>(
    db,
    "SELECT * FROM fiscal_documents WHERE sale_id = ? AND lower(environment) = 'production' ORDER BY id DESC",
  )
    .all(saleId)
    .filter(({ document_type }) => isGoods(typeOf(document_type)))
  // Looked at before the authorized ones: a sale with one cancelled and one authorized note ends
  // as blocked_cancelled, not as already_issued.
  if (documents.some(({ status }) => noteStanding(status) === 'cancelled'))
    return {
      state: 'blocked_cancelled',
      detail: 'Uma nota desta venda foi cancelada. Confira o Fiscal antes de solicitar outro documento.',
    }
  if (documents.some(({ status }) => noteStanding(status) === 'authorized')) return { state: 'already_issued' }
  // A note of the other model blocks once it has an access key or may still be authorized. With
  // nfce scheduled, an nfe row that has a key blocks; one without a key blocks only while its
  // standing is maybe or waiting.
  const another = documents.some(
    ({ document_type, access_key, status }) =>
      typeOf(document_type) !== type && (textOf(access_key) || ['maybe', 'waiting'].includes(noteStanding(status))),
  )
  return another ? anotherWaits : null
}

function ofQueue(db: Db, sale: SaleRow, type: string): Settled | null {
  const requested = sale.fiscal_requested === 1
  const sameRequest = typeOf(sale.requested_document_type) === type
  // A request for nfe on a sale scheduled for nfce ends here, before the queue is read; a request
  // for the same model goes on.
  if (requested && !sameRequest)
    return {
      state: 'manual_request',
      detail: 'A solicitação manual de nota prevaleceu sobre o agendamento.',
    }
  const entry = statement<FiscalRetryRow>(
    db,
    "SELECT * FROM fiscal_retry_queue WHERE sale_id = ? AND status IN ('pending', 'retrying', 'waiting_correction')",
  ).get(sale.id)
  // Without an entry in one of these three states the sale isn't queued, even if fiscal_requested
  // is 1, and its lines are checked next.
  if (!entry) return null
  if (typeOf(entry.document_type) !== type) return anotherQueued
  // Its attempts and its waiting time stay.
  return requested && typeOf(sale.requested_fiscal_environment) === 'production' ? { state: 'queued' } : null
}

function ofItems(db: Db, saleId: number): Settled | null {
  const items = statement<{ type: string }>(
    db,
    'SELECT product_type_snapshot AS type FROM sale_items WHERE sale_id = ?',
  ).all(saleId)
  const services = items.some(({ type }) => ['service', 'servico', 'serviço'].includes(typeOf(type)))
  // One service among many goods is enough to block, and so is a sale without lines: null needs at
  // least one line and no service.
  return items.length && !services
    ? null
    : { state: 'blocked_service', detail: 'Serviços precisam de NFS-e e não serão enviados como mercadoria.' }
}

export const obstacleOf = { sale: ofSale, request: ofRequest }
