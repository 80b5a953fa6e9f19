import { notTriedYet } from '../../../common/fiscal/not-tried-yet'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { enterFiscalQueue } from './queue'

type Forgotten = { sale_id: number; type: string; document_id: number | null; error: string | null }

const piece = 2000

/**
 * Sales that ask for a real note, have none and stand in no queue: taken out by hand, or older than the queue. They come
 * back at each start. It looks at every sale, a piece at a time.
 */
export function* queueForgottenSales(db: Db): Generator {
  const last = statement<{ id: number | null }>(db, 'SELECT max(id) AS id FROM sales').get()!.id ?? 0
  for (let from = 0; from < last; from += piece) {
    const found = statement<Forgotten>(db, forgotten).all({ from, to: from + piece })
    for (const { sale_id, type, document_id, error } of found)
      enterFiscalQueue({
        saleId: sale_id,
        documentType: type,
        documentId: document_id,
        error: error || notTriedYet.forgotten,
        remembered: true,
      })
    yield
  }
}

const keyLength = (key: string) => `length(replace(replace(replace(${key}, ' ', ''), '.', ''), '-', ''))`

/* By its row numbers: an index of completed sales would be read whole for every piece. */
const forgotten = `SELECT s.id AS sale_id, lower(s.requested_document_type) AS type, d.id AS document_id, d.error_message AS error
  FROM sales s NOT INDEXED LEFT JOIN fiscal_documents d ON d.id = (SELECT max(id) FROM fiscal_documents WHERE sale_id = s.id)
  WHERE s.id > @from AND s.id <= @to AND s.fiscal_requested = 1 AND s.status = 'completed'
    AND lower(s.requested_document_type) IN ('nfe', 'nfce') AND lower(s.requested_fiscal_environment) = 'production'
    AND NOT EXISTS (SELECT 1 FROM fiscal_retry_queue WHERE sale_id = s.id)
    AND (d.id IS NULL OR COALESCE(NULLIF(lower(d.environment), ''), 'production') = 'production'
      AND (d.status IN ('error', 'rejected', 'pending', 'waiting_correction')
        OR d.document_type = 'non_fiscal' AND length(trim(COALESCE(d.access_key, ''))) <> 44))
    AND NOT EXISTS (SELECT 1 FROM fiscal_documents a WHERE a.sale_id = s.id AND pdv_note_standing(a.status) = 'authorized'
      AND (lower(a.document_type) IN ('nfe', 'nfce') OR a.model IN ('55', '65') OR ${keyLength('a.access_key')} = 44))`
