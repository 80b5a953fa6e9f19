/*
 * Sends a bulk review and, if that request throws, repeats the work session by session. Both ways
 * give the same result shape, so the caller can apply the reviews and report the counts without
 * knowing which was taken.
 */
import type { HostCashSession, HostReviewResult } from '../../../common/selling/cash-host'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import type { ReviewStatus } from '../review/submit'
import { targetOf } from './sessions'

type Invoke = typeof rendererApi.invoke

export type ManyReviewed = { reviews: HostReviewResult[]; message: string; failed: number; count: number }

/** Reviews many closings with one request, or one by one when that one fails. Fails itself when nothing was reviewed. */
export async function reviewMany(
  sessions: readonly HostCashSession[],
  answer: { status: ReviewStatus; note: string },
  invoke: Invoke = rendererApi.invoke,
): Promise<ManyReviewed> {
  const review = {
    reviewStatus: answer.status,
    note: answer.note || 'Conferência em massa realizada pelo Host',
  }
  const done = (count: number) => `${count} fechamento(s) confirmado(s) em tempo real.`
  // Kept for the end, where it is the only explanation left if no single review was tried.
  let whole: unknown
  try {
    const taken = await invoke('host:cash-review-bulk', { ...review, sessions: sessions.map(targetOf) })
    // An answer without a count is taken as covering all the sessions sent.
    const count = taken.count ?? sessions.length
    return { reviews: taken.reviews ?? [], count, failed: 0, message: taken.message || done(count) }
  } catch (failure) {
    whole = failure
  }

  const reviews: HostReviewResult[] = []
  const failures: string[] = []
  // One request at a time; a failure is noted and the next session still gets its turn.
  for (const session of sessions) {
    try {
      const taken = await invoke('host:cash-review', { ...review, ...targetOf(session) })
      // An answer without a review is replaced by a minimal one, so that the success still counts.
      reviews.push(
        taken.review ?? {
          deviceId: session.device_id,
          cashSessionId: session.local_cash_session_id,
          reviewStatus: answer.status,
        },
      )
    } catch (failure) {
      failures.push(errorMessage(failure, 'Falha não identificada'))
    }
  }
  if (!reviews.length)
    throw new Error(failures[0] ?? errorMessage(whole, 'Não foi possível conferir os fechamentos selecionados.'))
  return { reviews, count: reviews.length, failed: failures.length, message: done(reviews.length) }
}
