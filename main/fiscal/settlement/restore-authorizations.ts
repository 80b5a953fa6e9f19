/*
 * Restores notes left in 'pending_confirmation' although the stored answer shows their
 * authorization. A query narrows the candidates, isProven compares each with its own answer, and
 * the proven ones are marked authorized. Only afterwards are their queue entries marked as issued,
 * from the pairs of ids that repair returns; whoever calls repair alone has to see to the queue.
 */
import { firstFilled } from '../../../common/fiscal/credentials'
import { firstPresent } from '../../../common/fiscal/mode'
import { storedRecord } from '../../../common/json'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { authorized } from '../issue/answer'
import { markFiscalQueueIssued } from '../queue/queue'
import type { FiscalDocumentRow } from '../types'

/**
 * Earlier versions took a protocol of 17 digits for a missing one and left the note unconfirmed. The answer that was kept
 * proves it: nothing is asked for or issued again. Gives what was restored.
 */
export function repair(db: Db, stamp: string): { saleId: number; documentId: number }[] {
  const proven = statement<FiscalDocumentRow>(db, unconfirmed).all().filter(isProven)
  return proven.map(({ id, sale_id, provider_response, authorized_at, created_at }) => {
    // The time comes from the first source that has one: the row, the answer, the row's creation,
    // and last the stamp of this run.
    const at = firstFilled(storedRecord(provider_response), 'authorizedAt', 'authorized_at')
    statement(
      db,
      "UPDATE fiscal_documents SET status = 'authorized', error_message = '', authorized_at = ?, updated_at = ? WHERE id = ?",
    ).run(authorized_at || at || created_at || stamp, stamp, id)
    return { saleId: sale_id, documentId: id }
  })
}

/**
 * Key and protocol in the answer must equal those of the row, so an answer about another note
 * proves nothing. The status code is turned into text, so that 100 and '100' both pass.
 */
function isProven({ provider_response, access_key, protocol, document_type, environment }: FiscalDocumentRow): boolean {
  const answer = storedRecord(provider_response)
  return (
    firstFilled(answer, 'accessKey', 'access_key', 'chave') === access_key &&
    firstFilled(answer, 'protocol', 'protocolo') === protocol &&
    ['100', '150'].includes(String(firstPresent(answer, 'cStat', 'cstat'))) &&
    authorized(answer, document_type, environment.toLowerCase())
  )
}

/**
 * Only the newest document of a sale is considered: with documents 4 and 7, number 4 stays
 * unconfirmed even if it is proven. A cancelled note, or a sale taken back, rules out the
 * restoring altogether.
 */
const unconfirmed = `SELECT d.* FROM fiscal_documents d JOIN sales s ON s.id = d.sale_id
  WHERE d.status = 'pending_confirmation' AND d.document_type IN ('nfce', 'nfe') AND length(d.protocol) = 17
    AND lower(d.environment) IN ('production', 'homologation')
    AND s.status NOT IN ('cancelled', 'canceled', 'refund_pending', 'refunded')
    AND d.id = (SELECT max(id) FROM fiscal_documents WHERE sale_id = d.sale_id)
    AND NOT EXISTS (SELECT 1 FROM fiscal_documents WHERE sale_id = d.sale_id
      AND pdv_note_standing(status) = 'cancelled')`

/** At each opening; a database without such notes costs one look into an index. */
export function restoreAuthorizations(db: Db): void {
  const restored = repair(db, now())
  for (const { saleId, documentId } of restored) markFiscalQueueIssued(saleId, documentId)
  if (restored.length)
    appendRuntimeLog(
      `R539: ${restored.length} autorização(ões) de 17 dígitos recuperada(s) da evidência local, sem reemissão.`,
    )
}
