/*
 * Reviews a fixed set of closings with one shared status and note. BulkReviewDialog collects the
 * answer, submit passes it with the set to reviewMany, and the resulting reviews go to the parent,
 * even when some closings failed. A ref keeps out a second run, while busy and error drive what
 * the dialog shows.
 */
import { useRef, useState } from 'react'
import type { HostCashSession, HostReviewResult } from '../../../common/selling/cash-host'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { BulkReviewDialog } from '../review/BulkReviewDialog'
import type { ReviewStatus } from '../review/submit'
import { reviewMany } from './review-many'

/** Several closings of other registers at once. */
export function HostBulkReview({
  sessions,
  onDone,
  onClose,
}: {
  sessions: readonly HostCashSession[]
  onDone(reviews: readonly HostReviewResult[]): void
  onClose(): void
}) {
  // The selection as it was when the dialog opened: the list below goes on changing.
  const [chosen] = useState(sessions)
  // A ref changes at once, whereas busy changes with the next render. Two submits fired before
  // that render would both still see busy as false.
  const running = useRef(false)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')

  async function submit(answer: { status: ReviewStatus; note: string }) {
    if (running.current || !chosen.length) return
    running.current = true
    setBusy(true)
    setError('')
    try {
      const { reviews, count, failed, message } = await reviewMany(chosen, answer)
      // Closings that failed are counted, not thrown: with 4 done and 1 failed the user gets a
      // warning, and onDone still receives the reviews.
      if (failed)
        notify(`${count} fechamento(s) conferido(s); ${failed} precisa(m) ser tentado(s) novamente.`, 'warning')
      else notify(message)
      // busy stays true on this path, so the parent is expected to unmount the dialog in onDone.
      onDone(reviews)
    } catch (failure) {
      setError(errorMessage(failure, 'Não foi possível conferir os fechamentos selecionados.'))
      // After an exception the form is freed again with the same selection, so the user can retry.
      setBusy(false)
    } finally {
      running.current = false
    }
  }

  return (
    <BulkReviewDialog
      title={`Conferir ${chosen.length} fechamento(s) do Host`}
      head={`${chosen.length} fechamento(s) selecionado(s)`}
      text="A ação será enviada ao Cloud e, se necessário, processada caixa por caixa para garantir a conferência completa."
      note="Conferência em massa realizada pelo Host"
      notePlaceholder="Informe o que foi validado."
      submit="Confirmar conferência em massa"
      busy={busy}
      error={error}
      onClose={onClose}
      onSubmit={submit}
    />
  )
}
