/*
 * Takes over cancellations that an answer of the cloud reports. The answer's documents are reduced
 * to those that are cancelled there, have a proper access key and still stand otherwise in the
 * local database; each of these goes through applyConfirmed, and one announcement with their count
 * follows.
 */
import { type Fields, listOf } from '../../../common/fields'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import { firstFilled } from '../../../common/fiscal/credentials'
import { noteStanding } from '../../../common/fiscal/standing'
import { isRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { announceFiscalCancellation492 } from './announce'
import { applyConfirmed } from './confirmed'

/**
 * Notes are cancelled elsewhere too: what an answer of the cloud shows as cancelled is cancelled here as well. Gives the
 * answer back as it came.
 */
export function reconcileCancelledFiscal492<Answer extends Fields>(answer: Answer): Answer {
  const cancelled = documentsIn(answer)
    .map(document => ({ document, accessKey: bareAccessKey(firstFilled(document, 'access_key', 'accessKey')) }))
    .filter(
      ({ document, accessKey }) =>
        noteStanding(document.status) === 'cancelled' && isAccessKey(accessKey) && standsHere(accessKey),
    )
  // The status is set last, so the plain word 'cancelled' replaces whatever wording the cloud used
  // for the same standing.
  for (const { document, accessKey } of cancelled)
    applyConfirmed(
      state.db,
      { accessKey, reason: firstFilled(document, 'cancel_reason', 'cancelReason') },
      { ...document, ok: true, status: 'cancelled' },
      now(),
    )
  if (cancelled.length) announceFiscalCancellation492({ count: cancelled.length })
  return answer
}

function documentsIn({ documents, rows, document }: Fields): Fields[] {
  // The first shape that fits wins: an empty documents array still hides rows and document.
  if (Array.isArray(documents)) return listOf(documents)
  if (Array.isArray(rows)) return listOf(rows)
  return isRecord(document) ? [document] : []
}

/**
 * A note without a local row fails here too, so foreign notes are neither applied nor counted.
 */
const standsHere = (accessKey: string): boolean =>
  statement(
    state.db,
    "SELECT 1 FROM fiscal_documents WHERE access_key = ? AND pdv_note_standing(status) <> 'cancelled' LIMIT 1",
  ).get(accessKey) !== undefined
