import { isValidCpfCnpj } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { FiscalQueueListRow } from '../types'
import { markFiscalQueueNotRequested } from './queue'

/** What waits for the program or for a person, in the order in which it is listed. What is done comes after it. */
const groups = ['pending', 'retrying', 'waiting_correction', 'issued']

type Asked = { limit?: unknown; status?: unknown }

/** The sales whose notes are missing, those that go on by themselves first. Without a status also what was issued. */
export function fiscalQueueList({ limit, status }: Asked = {}): FiscalQueueListRow[] {
  cleanupUnrequestedFiscalQueue()
  const most = Math.min(1000, idOf(limit) || 200)
  const rows: FiscalQueueListRow[] = []
  for (const group of textOf(status) ? [textOf(status)] : groups)
    if (rows.length < most) rows.push(...statement<FiscalQueueListRow>(state.db, listed).all(group, most - rows.length))
  return rows
}

const listed = `SELECT q.*, s.number AS sale_number, s.total AS sale_total, s.created_at AS sale_created_at,
    d.status AS document_status, d.access_key, d.error_message AS document_error
  FROM fiscal_retry_queue q JOIN sales s ON s.id = q.sale_id
  LEFT JOIN fiscal_documents d ON d.id = q.last_document_id
  WHERE q.status = ? ORDER BY q.updated_at DESC, q.id DESC LIMIT ?`

/** Notes of older versions for sales that never asked for a document. */
const neverAsked =
  /nota n[ãa]o solicitada|sem essa escolha a venda [ée] sempre n[ãa]o fiscal|marque[^.]*cpf\/cnpj na nota/i

type Doubtful = { saleId: number; error: string; document: string; wanted: 0 | 1; type: string }

/** Lets go of sales that no longer ask for a note. Runs before every list, so it writes only where something changed. */
export function cleanupUnrequestedFiscalQueue(): number {
  const unwanted = statement<Doubtful>(state.db, doubtful)
    .all()
    .filter(
      ({ wanted, type, document, error }) =>
        !wanted || (type === 'nfe' && !isValidCpfCnpj(document)) || neverAsked.test(error),
    )
  if (unwanted.length)
    state.db.transaction(() => {
      for (const { saleId } of unwanted) markFiscalQueueNotRequested(saleId)
    })()
  return unwanted.length
}

const doubtful = `SELECT * FROM (
    SELECT q.sale_id AS saleId, COALESCE(q.last_error, '') AS error, s.customer_document AS document,
      lower(s.requested_document_type) AS type,
      s.fiscal_requested = 1 AND lower(s.requested_document_type) IN ('nfe', 'nfce') AS wanted
    FROM fiscal_retry_queue q JOIN sales s ON s.id = q.sale_id
    WHERE q.status IN ('pending', 'retrying', 'waiting_correction'))
  WHERE NOT wanted OR type = 'nfe' OR error LIKE '%nota n_o solicitada%' OR error LIKE '%sem essa escolha%'
    OR error LIKE '%cpf/cnpj na nota%'`
