import { noteStanding } from '../../../common/fiscal/standing'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { fiscalGlobalBlock } from '../block'
import { fiscalSettings } from '../settings'
import { withoutSecrets } from '../setup/without-secrets'
import type { FiscalDocumentRow } from '../types'
import { fiscalQueueList } from './list'

/** How the shop's notes stand, asked every few seconds while the fiscal centre is open. */
export const fiscalStatus = () => ({
  settings: withoutSecrets(fiscalSettings()),
  totals: {
    authorized: count('fiscal_documents', ({ status }) => noteStanding(status) === 'authorized'),
    pending: count('fiscal_retry_queue', ({ status }) => status === 'pending' || status === 'retrying'),
    attention: count('fiscal_retry_queue', ({ status }) => status === 'waiting_correction'),
    errors: count('fiscal_documents', ({ status }) => noteStanding(status) === 'refused'),
  },
  queue: fiscalQueueList({ limit: 100 }),
  globalBlock: fiscalGlobalBlock(),
})

type Group = { status: string; rows: number }

const count = (table: string, wanted: (group: Group) => boolean): number =>
  statement<Group>(state.db, `SELECT status, count(*) AS rows FROM ${table} GROUP BY status`)
    .all()
    .filter(wanted)
    .reduce((sum, { rows }) => sum + rows, 0)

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
