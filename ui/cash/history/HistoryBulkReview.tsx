/*
 * Shows the selected closings in one dialog and sends a single review for them all. What
 * BulkReviewDialog submits is joined with the session ids and passed to 'cash:review-bulk'; on
 * success the count from the answer is announced and onDone is called, while busy and error of the
 * same action feed the dialog.
 */
import { currency } from '../../../common/money'
import type { CashHistoryRow } from '../../../common/selling/cash'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { formatDateTimeShort } from '../../shell/words/dates'
import { BulkReviewDialog } from '../review/BulkReviewDialog'
import { Verdict } from '../review/CashCheck'

/** Several closings of this computer at once. */
export function HistoryBulkReview({
  closings,
  onDone,
  onClose,
}: {
  closings: readonly CashHistoryRow[]
  onDone(): void
  onClose(): void
}) {
  // The number comes from the answer and not from closings.length, so the notice may differ from
  // the count in the title.
  const review = useAction('cash:review-bulk', ({ count }) => {
    notify(`${count} fechamento(s) conferido(s) em massa.`)
    onDone()
  })
  return (
    <BulkReviewDialog
      title={`Conferir ${closings.length} fechamento(s) em massa`}
      head={`${closings.length} caixa(s) selecionado(s)`}
      text="A conferência será aplicada somente aos fechamentos fechados e ainda pendentes."
      notePlaceholder="Ex.: conferidos com os comprovantes e extratos do período."
      submit="Salvar conferência em massa"
      busy={review.busy}
      error={review.error}
      onClose={onClose}
      onSubmit={answer => review({ ...answer, sessionIds: closings.map(({ session }) => session.id) })}
    >
      <div className="bill">
        {closings.map(closing => {
          // A restricted closing keeps its name and hours but shows neither amounts nor verdict.
          // Otherwise the reported cash falls back to closing_amount when it is null, and a
          // missing difference counts as 0.
          const { session } = closing
          return (
            <div key={session.id}>
              <p className="two">
                <b>{session.operator_name}</b>
                <small>
                  Caixa {session.register_code || `#${session.id}`} • {formatDateTimeShort(session.opened_at)} até{' '}
                  {formatDateTimeShort(session.closed_at)}
                </small>
                {!closing.restricted && (
                  <small>
                    DEVE TER {currency(closing.expected)} • INFORMADO{' '}
                    {currency(closing.operatorReportedCash ?? closing.session.closing_amount)}
                  </small>
                )}
              </p>
              {!closing.restricted && <Verdict of={closing.difference ?? 0} />}
            </div>
          )
        })}
      </div>
    </BulkReviewDialog>
  )
}
