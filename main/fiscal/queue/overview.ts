import { noteStanding } from '../../../common/fiscal/standing'
import { readCurrent } from '../../database/caches/read-current'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { fiscalGlobalBlock } from '../block'
import { fiscalSettings } from '../settings'
import { withoutSecrets } from '../setup/without-secrets'
import type { FiscalDocumentRow } from '../types'
import { fiscalQueueList } from './list'

/** How the shop's notes stand, asked every few seconds while the fiscal centre is open. */
export function fiscalStatus() {
  const documents = counts('SELECT status, count(*) AS rows FROM fiscal_documents GROUP BY status')
  const waiting = counts(
    `SELECT status, count(*) AS rows FROM fiscal_retry_queue
     WHERE status IN ('pending', 'retrying', 'waiting_correction') GROUP BY status`,
  )
  return {
    settings: withoutSecrets(fiscalSettings()),
    totals: {
      authorized: documents(status => noteStanding(status) === 'authorized'),
      pending: waiting(status => status !== 'waiting_correction'),
      attention: waiting(status => status === 'waiting_correction'),
      errors: documents(status => noteStanding(status) === 'refused'),
    },
    queue: fiscalQueueList({ limit: 100 }),
    globalBlock: fiscalGlobalBlock(),
  }
}

type Wanted = (status: string) => boolean

/** Read once for all totals, and anew after a write alone: a shop has a note for every second sale of its life. */
function counts(sql: string): (wanted: Wanted) => number {
  const groups = readCurrent(state.db, sql, () => statement<{ status: string; rows: number }>(state.db, sql).all())
  return wanted => groups.filter(({ status }) => wanted(status)).reduce((sum, { rows }) => sum + rows, 0)
}

/** A document with its sale and with what the queue makes of it. */
type ListedDocument = FiscalDocumentRow & {
  sale_number: string
  sale_total: number
  sale_created_at: string
  queue_status: string | null
  queue_attempts: number | null
  next_attempt_at: string | null
  queue_error: string | null
}

export function listFiscalDocuments(): ListedDocument[] {
  return withoutSecrets(
    statement<ListedDocument>(
      state.db,
      `SELECT d.*, s.number AS sale_number, s.total AS sale_total, s.created_at AS sale_created_at,
         q.status AS queue_status, q.attempts AS queue_attempts, q.next_attempt_at, q.last_error AS queue_error
       FROM fiscal_documents d JOIN sales s ON s.id = d.sale_id LEFT JOIN fiscal_retry_queue q ON q.sale_id = d.sale_id
       ORDER BY d.id DESC LIMIT 500`,
    ).all(),
  )
}
