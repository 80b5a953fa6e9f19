/*
 * Shows the state of one sale's receipt with the actions that fit it. The job and the store's
 * current reprint together decide whether it counts as pending, failed or done, and the title,
 * advice, icon and buttons follow from that. Reprinting and dismissing go straight to the store,
 * while showing a saved receipt is left to the parent. In the short form the advice moves into the
 * tooltip.
 */
import { CircleCheck, Printer, TriangleAlert, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { withFullStop } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { dismissReceipt, isPending, type ReceiptJob, receiptJobs, reprintReceipt } from './receipt-jobs'

/**
 * Pending is asked first, since a reprint leaves the job's old status in place until the answer
 * arrives: a failed receipt being reprinted reads as being sent, not as an error.
 */
function titleOf({ status, result }: ReceiptJob, pending: boolean): string {
  if (pending) return status === 'queued' ? 'Cupom na fila de impressão' : 'Enviando à impressora…'
  if (status === 'error') return 'Venda salva · confira a impressora'
  return result?.filePath ? 'Cupom salvo em PDF' : 'Cupom enviado ao Windows'
}

/**
 * Follows the same order of cases as the title, so that the two agree. A receipt saved as PDF gets
 * no advice, because there is no paper to check.
 */
function adviceOf({ status, result, error }: ReceiptJob, pending: boolean): string {
  if (pending) return 'Pode continuar vendendo. O envio acontece em segundo plano.'
  if (status === 'error')
    return `${withFullStop(error || 'Falha no envio')} Confira se o papel já saiu antes de repetir.`
  return result?.filePath ? '' : 'Se o papel não saiu, confira a impressora e use Reimprimir.'
}

type NoticeProps = {
  job: ReceiptJob
  /** In one line, where there is no room for advice. */
  short?: boolean
  /**
   * Called with the sale's id, not with the number that is displayed.
   */
  onShow(saleId: number): void
  children?: ReactNode
}

/** How one sale's receipt is getting on, and what can be done about it. */
export function ReceiptNotice({ job, short, onShow, children }: NoticeProps) {
  // The id of the one sale being reprinted, or null. While it is set, the reprint button is
  // disabled in other notices too, since the store takes one reprint at a time.
  const reprinting = receiptJobs(state => state.reprinting)
  const { saleId, status, result } = job
  const pending = isPending(job, reprinting)
  // A failed receipt that is being reprinted loses its error look until the outcome is known.
  const failed = status === 'error' && !pending
  const sale = job.saleNumber || saleId
  // The printer that the result reports goes before the one the job was meant for.
  const printer = result?.printerName || job.printerName
  // Without a known printer the separator goes too: "Venda 12 · Caixa" becomes "Venda 12".
  const line = [`Venda ${sale}`, printer].filter(Boolean).join(' · ')
  const advice = adviceOf(job, pending)
  // Printed into a file. This brings the button that shows the receipt, and in the short form it
  // takes the place of the reprint button.
  const saved = !pending && status === 'printed' && !!result?.filePath
  return (
    <article
      className={`notice receipt-notice ${failed ? 'error' : pending ? 'info' : 'success'}`}
      data-saved={saved || undefined}
    >
      <Icon of={failed ? TriangleAlert : pending ? Printer : CircleCheck} />
      <p
        className="two"
        role="status"
        aria-live="polite"
        title={short ? [line, advice].filter(Boolean).join('\n') : undefined}
      >
        <b>{titleOf(job, pending)}</b>
        <small>{line}</small>
        {!short && advice && <span>{advice}</span>}
      </p>
      <span className="what">
        {saved && (
          <Button look="ghost" onClick={() => onShow(saleId)}>
            Ver cupom
          </Button>
        )}
        {!(short && (saved || pending)) && (
          <Button look="ghost" disabled={pending || reprinting !== null} onClick={() => reprintReceipt(saleId)}>
            {pending ? 'Aguarde…' : 'Reimprimir cupom'}
          </Button>
        )}
      </span>
      {children}
      <IconButton icon={X} label={`Fechar aviso da venda ${sale}`} onClick={() => dismissReceipt(saleId)} />
    </article>
  )
}
