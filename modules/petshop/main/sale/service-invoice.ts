/*
 * Keeps the record of invoices owed for services, from the sale to its cancellation. A new sale
 * writes two rows, one in petshop_fiscal_pending and one in fiscal_documents, and cancelling the
 * sale marks both as cancelled unless they have moved on. Listing and retrying go by the first
 * table; a retry raises its counters and announces the change.
 */
import { randomUUID } from 'node:crypto'
import { wholeDate } from '../../../../common/dates'
import { idOf, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { petFiscalPending } from '../../../../main/database/schema/pet-services'
import { fiscalDocuments } from '../../../../main/database/schema/sales'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { businessInstants, now } from '../../../../main/frame/clock'
import type { Page, PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { petshopPage } from '../frame/pages'
import type { FiscalPendingRow } from '../records'

/* A service needs an invoice of its own (NFS-e), which no provider issues for this program yet. So it is noted as owed. */

const owed =
  'NFS-e pendente de integração/emissão. A venda foi concluída e este registro não representa nota autorizada.'
const stillOwed =
  'NFS-e continua pendente: nenhum provedor municipal está configurado nesta versão. Nenhuma nota foi autorizada.'

/** Nobody changes these any more. */
const isSettled = ({ status }: FiscalPendingRow) => ['authorized', 'issued', 'cancelled'].includes(status)

export type OwedInvoice =
  | { created: false; reason: 'no_services' }
  | { created: true; documentType: 'nfse'; status: 'pending_integration'; amount: number; message: string }

type SoldServices = { saleId: number; customerId: number | null; totals: readonly number[] }

/** Notes the invoice that a new sale's services need. Runs in the sale's transaction. */
export function noteOwedInvoice(
  { saleId, customerId, totals }: SoldServices,
  by: { stamp: string; operatorId: number | null },
): OwedInvoice {
  if (!totals.length) return { created: false, reason: 'no_services' }
  const { db } = state
  // Summed first and rounded once: services of 80 and 45.50 give 125.50, in a single row for the
  // sale.
  const amount = roundCurrency(totals.reduce((sum, total) => sum + total, 0))
  const status = 'pending_integration'
  const times = { created_at: by.stamp, updated_at: by.stamp }
  insertRow(db, petFiscalPending, {
    sale_id: saleId,
    customer_id: customerId,
    amount,
    last_error: owed,
    requested_by: by.operatorId,
    sync_uuid: randomUUID(),
    ...times,
  })
  insertRow(db, fiscalDocuments, {
    sale_id: saleId,
    document_type: 'nfse',
    status,
    provider: 'pending_provider',
    provider_response: '{}',
    error_message: owed,
    ...times,
  })
  return { created: true, documentType: 'nfse', status, amount, message: owed }
}

/** A cancelled sale owes no invoice. */
export function cancelOwedInvoice(saleId: number, { reason, stamp }: { reason: string; stamp: string }): void {
  const { db } = state
  // Settled rows are left out, so an issued invoice survives the cancellation and a second call
  // changes nothing.
  statement(
    db,
    `UPDATE petshop_fiscal_pending SET status = 'cancelled', revision = revision + 1, updated_at = ?
     WHERE sale_id = ? AND status NOT IN ('authorized', 'issued', 'cancelled')`,
  ).run(stamp, saleId)
  // Narrower than the statement above: a document has to be at pending_integration still, and
  // other document types of the sale stay untouched. The stamp is bound twice, for cancelled_at
  // and updated_at.
  statement(
    db,
    `UPDATE fiscal_documents SET status = 'cancelled', cancelled_at = ?, cancel_reason = ?, updated_at = ?
     WHERE sale_id = ? AND document_type = 'nfse' AND status = 'pending_integration'`,
  ).run(stamp, reason, stamp, saleId)
}

export type OwedInvoicesRequest = PageRequest & {
  status?: string
  customerId?: number | string
  /** Days of the shop, as "2026-07-31". */
  from?: string
  to?: string
}

export type ListedInvoice = FiscalPendingRow & { sale_number: string; customer_name: string }

export function listFiscalPending(request: OwedInvoicesRequest = {}): Page<ListedInvoice> {
  const status = textOf(request.status).slice(0, 40)
  const [from, to] = [wholeDate(request.from), wholeDate(request.to)]
  // The range runs from the start of the first day to the end of the last, so the same day given
  // twice covers that whole day. An empty bound is passed on as it is.
  const filters = {
    status,
    customerId: idOf(request.customerId),
    from: from && businessInstants(from, from).from,
    until: to && businessInstants(to, to).until,
  }
  // Empty values switch a filter off: '' for the status and the upper bound, 0 for the customer.
  // `until` itself is outside the range. The LEFT JOIN keeps sales without a customer in the list,
  // though filtering by a customer leaves them out.
  const found = `FROM petshop_fiscal_pending f JOIN sales s ON s.id = f.sale_id
    LEFT JOIN customers c ON c.id = f.customer_id
    WHERE @status IN ('', f.status) AND @customerId IN (0, f.customer_id) AND f.created_at >= @from
      AND (@until = '' OR f.created_at < @until)`
  const total = statement<number>(state.db, `SELECT COUNT(*) ${found}`).pluck().get(filters)!
  // Count and rows share `found` and `filters`, so the total fits the pages. The id settles the
  // order among equal stamps, which would otherwise let a row turn up on two pages.
  return petshopPage(total, request, (limit, offset) =>
    statement<ListedInvoice>(
      state.db,
      `SELECT f.*, s.number AS sale_number, COALESCE(c.name, s.customer_name, '') AS customer_name ${found}
       ORDER BY f.updated_at DESC, f.id DESC LIMIT @limit OFFSET @offset`,
    ).all({ ...filters, limit, offset }),
  )
}

/** Counts another try. An invoice that was settled is left alone. */
export function retryFiscalPending({ id }: { id: number }): FiscalPendingRow & { message?: string } {
  const { db } = state
  const find = statement<FiscalPendingRow>(db, 'SELECT * FROM petshop_fiscal_pending WHERE id = ?')
  const owing = find.get(idOf(id))
  if (!owing) throw new Error('Pendência fiscal não encontrada.')
  // Returned as stored, without a message, and no change is announced.
  if (isSettled(owing)) return owing
  updateRow(db, petFiscalPending, owing.id, {
    status: 'pending_integration',
    attempts: owing.attempts + 1,
    last_error: stillOwed,
    revision: owing.revision + 1,
    updated_at: now(),
  })
  notePetChange('petshop.fiscal_pending.retry', { id: owing.id, saleId: owing.sale_id })
  petshopChanged('da pendência de NFS-e')
  // Read again, so that the caller gets the raised attempts and revision, for example 3 after 2.
  return { ...find.get(owing.id)!, message: stillOwed }
}
