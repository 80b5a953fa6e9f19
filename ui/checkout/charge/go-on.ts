import { pos, setPos } from '../../pos/state'
import type { PaymentRow, PendingCharge } from '../../pos/types'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { closeWindow, windows } from '../sale/windows'
import { paymentMethodForRow } from './methods'
import { startCharge } from './start'

const keyOf = ({ type, paymentId, orderId, startedAt }: PendingCharge) => paymentId || orderId || `${type}-${startedAt}`

/** The charge whose completion has begun. Whoever notices first that it is paid completes it; the others find it here. */
let completing = ''

/** Whether a charge still is what the till waits for, after an answer that took its time. */
export function stillWaits(charge: PendingCharge): boolean {
  const { charge: now } = pos()
  return now !== null && !now.approved && keyOf(now) === keyOf(charge) && completing !== keyOf(charge)
}

/** Writes to a charge that still waits; one that was settled or replaced meanwhile is left alone. */
export function updateCharge(charge: PendingCharge, change: Partial<PendingCharge>): void {
  if (stillWaits(charge)) setPos({ charge: { ...pos().charge!, ...change } })
}

/** What was asked about a charge goes with it. */
export function closeChargeWindow(): void {
  if (windows().window === 'manual-pix' || windows().window === 'cancel-pix') closeWindow()
}

/** Back to the payment with its parts as they are. */
export function dropCharge(): void {
  setPos({ charge: null })
  closeChargeWindow()
}

type Settled = Pick<PaymentRow, 'externalPaymentId'> & Partial<PaymentRow>

/**
 * Marks the part that was charged as paid and goes on: to the next part, or to the stored sale. A part that is paid stays
 * paid when the rest fails, so that trying again charges it no second time. False when somebody else was faster, or when
 * going on failed.
 */
export async function settleCharge(charge: PendingCharge, settled: Settled): Promise<boolean> {
  if (!stillWaits(charge)) return false
  const key = keyOf(charge)
  completing = key
  const row = charge.payments[charge.index]!
  const provider = charge.provider || paymentMethodForRow(row)?.provider || 'manual'
  const payments = charge.payments.with(charge.index, { ...row, status: 'approved', provider, ...settled })
  const { creditTerms529: creditTerms = null, tablePartial } = charge
  if (windows().window !== null) closeWindow()
  setPos({
    busy: true,
    paymentRows: payments,
    charge: {
      ...pos().charge!,
      payments,
      approved: true,
      approvedAt: Date.now(),
      ...(settled.manualOverride && { manualOverride: true }),
    },
  })
  try {
    await startCharge(payments, creditTerms, tablePartial ? { tablePartial } : {})
    // The operator closed a question on the way: the payment is there again, with what was paid.
    if (pos().charge?.approved) dropCharge()
    return true
  } catch (failure) {
    dropCharge()
    notify(errorMessage(failure, 'Não foi possível concluir a venda.'), 'error')
    return false
  } finally {
    if (completing === key) completing = ''
    setPos({ busy: false })
  }
}
