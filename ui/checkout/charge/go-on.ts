import { drop, end, take } from '../../pos/payments/paying'
import type { PaymentRow, PendingCharge } from '../../pos/types'
import { closeWindow, windows } from '../../pos/windows'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { neighbours } from '../sale/neighbours'
import { paymentMethodForRow } from './methods'
import { startCharge } from './start'
import { tablePartials } from './table-partials'

/** What was asked about a charge goes with it. */
export function closeChargeWindow(): void {
  if (windows().window === 'manual-pix' || windows().window === 'cancel-pix') closeWindow()
}

/** Back to the payment with its parts as they are. A table was served and charged by others meanwhile. */
export function dropCharge(): void {
  drop()
  closeChargeWindow()
  neighbours.tables?.reread()
}

/** The same, or back to the form of the part that a table's guest pays. */
export function backToPayment({ tablePartial }: PendingCharge): void {
  dropCharge()
  if (tablePartial) tablePartials.openForm?.(tablePartial)
}

type Settled = Pick<PaymentRow, 'externalPaymentId'> & Partial<PaymentRow>

/**
 * Marks the part that was charged as paid and goes on: to the next part, or to the stored sale. A part that is paid stays
 * paid when the rest fails, so that trying again charges it no second time. False when somebody else was faster, or when
 * going on failed.
 */
export async function settleCharge(charge: PendingCharge, settled: Settled): Promise<boolean> {
  const row = charge.payments[charge.index]!
  const provider = charge.provider || paymentMethodForRow(row)?.provider || 'manual'
  const payments = charge.payments.with(charge.index, { ...row, status: 'approved', provider, ...settled })
  const work = take(charge, payments)
  if (!work) return false
  const { creditTerms529: creditTerms = null, tablePartial } = charge
  if (windows().window !== null) closeWindow()
  try {
    await startCharge(payments, creditTerms, tablePartial ? { tablePartial } : {})
    return true
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível concluir a venda.'), 'error', 12_000)
    return false
  } finally {
    // Also where the operator closed a question on the way: the payment is there again, with what was paid.
    end(work)
  }
}
