import { type Fields, textOf } from '../../../common/fields'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import { firstFilled } from '../../../common/fiscal/credentials'
import { noteStanding } from '../../../common/fiscal/standing'
import { recordOf } from '../../../common/json'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { failureCode, messageOf } from '../../frame/failure'

/* A note counts as cancelled here once the tax office has confirmed it, and not before. */

const overdue =
  'A SEFAZ rejeitou o cancelamento por prazo (501). Em São Paulo, o cancelamento normal da NFC-e é limitado a 30 minutos após a autorização, mesmo no dia da emissão, e exige que a mercadoria não tenha saído. A nota continua autorizada. Consulte o contador sobre a regularização aplicável.'

const unheard =
  'A resposta não chegou, e a nota pode já estar cancelada. Peça o cancelamento outra vez para saber: a mesma nota não é cancelada duas vezes.'

/** A line that broke tells of itself, and of retries that nobody makes here. */
const wasHeard = (error: unknown): boolean =>
  !/^SERVER_(TIMEOUT|CONNECT_TIMEOUT|NETWORK_ERROR)$/.test(failureCode(error))

/** Why a cancellation failed, for the person who asked for it. */
export function cancellationMessage(error: unknown): string {
  const message = wasHeard(error) ? messageOf(error) || 'O cancelamento não foi confirmado.' : unheard
  return /\b501\b|prazo de cancelamento superior/i.test(message)
    ? overdue
    : `O cancelamento fiscal não foi confirmado. Consulte a mesma chave antes de tentar novamente. ${message}`
}

/** Fails unless the cloud says that the note is cancelled: accepted, or under way, is not done. */
function requireConfirmed<Answer extends Fields>(answer: Answer): Answer {
  const status = textOf(answer.status) || textOf(recordOf(answer.document).status)
  if (answer.ok !== false && noteStanding(status) === 'cancelled') return answer
  throw new Error(
    firstFilled(answer, 'message', 'error') ||
      'O servidor ainda não confirmou o cancelamento da nota. Consulte a mesma chave antes de tentar novamente.',
  )
}

export type FiscalCancellationApplied = { accessKey: string; documentIds: number[]; saleIds: number[] }

/** Writes a confirmed cancellation to every document with that key; their sales no longer wait for a note. */
export function applyConfirmed(
  db: Db,
  asked: { accessKey?: unknown; reason?: unknown },
  answer: Fields,
  stamp: string,
): FiscalCancellationApplied {
  requireConfirmed(answer)
  const stated = [asked.accessKey, answer.accessKey, recordOf(answer.document).accessKey].map(bareAccessKey)
  const accessKey = stated.find(Boolean) ?? ''
  if (!isAccessKey(accessKey))
    throw new Error('Não foi possível identificar a chave de 44 dígitos para atualizar o cancelamento local.')
  const protocol = firstFilled(answer, 'cancelProtocol', 'cancel_protocol', 'protocol')
  const reason = textOf(asked.reason) || firstFilled(answer, 'cancelReason', 'cancel_reason')
  const documents = statement<{ id: number; sale_id: number; document_type: string }>(
    db,
    'SELECT id, sale_id, document_type FROM fiscal_documents WHERE access_key = ?',
  ).all(accessKey)
  db.transaction(() => {
    for (const { id, sale_id, document_type } of documents) {
      statement(
        db,
        `UPDATE fiscal_documents SET status = 'cancelled', cancelled_at = COALESCE(NULLIF(cancelled_at, ''), @stamp),
           cancel_protocol = COALESCE(NULLIF(@protocol, ''), cancel_protocol),
           cancel_reason = COALESCE(NULLIF(@reason, ''), cancel_reason), error_message = '', updated_at = @stamp
         WHERE id = @id`,
      ).run({ id, stamp, protocol, reason })
      statement(db, 'DELETE FROM fiscal_retry_queue WHERE sale_id = ? AND document_type = ?').run(
        sale_id,
        document_type,
      )
    }
  })()
  return {
    accessKey,
    documentIds: documents.map(({ id }) => id),
    saleIds: [...new Set(documents.map(({ sale_id }) => sale_id))],
  }
}
