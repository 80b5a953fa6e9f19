import { create } from 'zustand'
import type { SaleReceiptPrintJob } from '../../../main/printing/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'

export type ReceiptJob = Pick<SaleReceiptPrintJob, 'saleId' | 'saleNumber' | 'status'> &
  Partial<Pick<SaleReceiptPrintJob, 'printerName' | 'result' | 'error'>>

const mostShown = 6

/**
 * How the receipts of the last sales are getting on, oldest first. It outlives the screens: whoever enters a PIN next
 * finds the receipt that is still missing.
 */
export const receiptJobs = create<{ jobs: readonly ReceiptJob[]; reprinting: number | null }>(() => ({
  jobs: [],
  reprinting: null,
}))

/** A new state takes its sale's place at the end; what has been printed goes with the next sale. */
export const withJob = (jobs: readonly ReceiptJob[], job: ReceiptJob): ReceiptJob[] =>
  [...jobs.filter(({ saleId, status }) => saleId !== job.saleId && status !== 'printed'), job].slice(-mostShown)

export const isPending = ({ saleId, status }: ReceiptJob, reprinting: number | null): boolean =>
  status === 'queued' || status === 'printing' || saleId === reprinting

/** Its paper is out, or on its way, or it was saved: nobody has to do anything. */
export const isDone = (job: ReceiptJob, reprinting: number | null): boolean =>
  job.status === 'printed' && !isPending(job, reprinting)

let company: string | null = null

/** Called by whatever shows them. The receipts of one company are nobody's business in the next. */
export function followReceipts(scope: string): void {
  if (company === null)
    rendererApi.on('printer:background-state', job => {
      if (Number(job?.saleId)) receiptJobs.setState(({ jobs }) => ({ jobs: withJob(jobs, job) }))
    })
  else if (company !== scope) receiptJobs.setState({ jobs: [], reprinting: null })
  company = scope
}

export const dismissReceipt = (sale: number): void =>
  receiptJobs.setState(({ jobs }) => ({ jobs: jobs.filter(({ saleId }) => saleId !== sale) }))

/** Prints a receipt again, one at a time: two presses are one paper. */
export async function reprintReceipt(saleId: number): Promise<void> {
  if (receiptJobs.getState().reprinting !== null) return
  const asked = company
  receiptJobs.setState({ reprinting: saleId })
  let change: Pick<ReceiptJob, 'status' | 'result' | 'error'>
  try {
    const result = await rendererApi.invoke('receipt:print', { saleId, silent: false })
    if (result.ok !== true || !('copies' in result))
      throw new Error(('error' in result && String(result.error)) || 'O Windows não confirmou o envio.')
    change = { status: 'printed', result, error: '' }
  } catch (failure) {
    change = { status: 'error', error: errorMessage(failure, 'O Windows não confirmou o envio.') }
  }
  if (asked !== company) return
  receiptJobs.setState(({ jobs }) => ({
    reprinting: null,
    jobs: jobs.map(job => (job.saleId === saleId ? { ...job, ...change } : job)),
  }))
}
