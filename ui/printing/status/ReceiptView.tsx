/*
 * Fetches the preview of one sale's receipt when the dialog opens or the sale changes, and shows
 * it on paper of the kind that the print result reported. Until the answer comes the dialog has no
 * paper in it; a failure appears as a notice instead.
 */
import '../../../assets/styles/printing.css'
import { useEffect, useState } from 'react'
import type { ReceiptPreview } from '../../../main/printing/operations/setup'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Notice } from '../../shell/kit/notices/Notice'
import { ReceiptPaper } from '../paper/ReceiptPaper'
import type { ReceiptJob } from './receipt-jobs'

/** A sale's receipt as its paper would look. */
export function ReceiptView({ job, onClose }: { job: ReceiptJob; onClose(): void }) {
  const { saleId, result } = job
  const [receipt, setReceipt] = useState<ReceiptPreview | null>(null)
  const [error, setError] = useState('')
  useEffect(() => {
    // The failure handler is the second argument of then, so it covers the request itself.
    rendererApi.invoke('printer:preview', { saleId }).then(setReceipt, failure => setError(errorMessage(failure)))
  }, [saleId])
  return (
    <Modal title="Cupom da venda" topLayer closeOnBackdrop onClose={onClose}>
      <Notice of={{ error }} />
      {receipt && <ReceiptPaper html={receipt.html} paper={result?.paperMode} />}
    </Modal>
  )
}
