import { type Fields, textOf } from '../../../common/fields'
import { chargeOf, saidOfCharge } from '../../../common/finance/charge'
import { toCents } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { bookletInstallment, creditBookletRow } from '../booklet/booklet'
import { changeCharge } from '../booklet/store-charge'
import type { BookletInstallment } from '../booklet/types'
import { isOwed } from '../open-balance'
import { methodClass } from '../receipt-sale'
import { standing } from '../receive/details'
import { isPaidStatus, legacyId, statusOf } from './charge-status'
import { consultCharge } from './consult'
import { recoverBoleto504 } from './recover'
import { tellSecondPayment } from './refused'
import { centsOf, paidAt, settleCreditBookletPayment } from './settle'
import type { Settlement } from './types'

export type Asking = { guard: () => void; timeout?: number }

/** What the provider says now of an installment's charge. The payment, where there is one, is booked. */
export async function askAbout(installment: BookletInstallment, asking: Asking): Promise<Settlement | undefined> {
  if (!isOwed(installment)) return keepEnd(installment, asking)
  if (legacyId(installment)) return (await recoverBoleto504(installment, asking.timeout)).settlement
  const answer = await consultCharge(installment, asking.timeout)
  asking.guard()
  const status = statusOf(answer, 'pending')
  if (isPaidStatus(status)) return settleCreditBookletPayment(installment.id, answer)
  changeCharge(installment, { booklet_payment_status: status })
  return undefined
}

/** The charge of an installment that is settled already. Ended, it stands in nobody's way; until then it can be paid as well. */
async function keepEnd(installment: BookletInstallment, { guard, timeout }: Asking): Promise<undefined> {
  const answer = await consultCharge(installment, timeout)
  guard()
  if (saidOfCharge(answer.status).is !== 'payable') keepSettled(bookletInstallment(installment.id)!, answer)
}

/**
 * Writes down what a provider says of a charge that can be paid no more, of an installment that is settled. Who paid at the
 * counter and by the code as well has paid twice: the charge stands until that money went back.
 */
export function keepSettled(installment: BookletInstallment, answer: Fields): void {
  const isPaid = saidOfCharge(answer.status).is === 'paid'
  if (isPaid && chargeOf(installment).is !== 'paid' && !wasReceivedByHand(installment, answer)) {
    const { customer_id, customer_name } = creditBookletRow(installment.credit_sale_id)
    const cents = centsOf(answer) || installment.booklet_charge_amount_cents
    throw new Error(tellSecondPayment({ ...installment, customer_id, customer_name }, cents))
  }
  changeCharge(installment, { booklet_payment_status: statusOf(answer) })
}

/** A provider's word comes some minutes late, that of a bank slip some days. What is paid after that is other money. */
const latenessMs = { pix: 15 * 60_000, slip: 7 * 86_400_000 }

/** Whether a receipt is this very money: it names the charge or, older than such names, came in as charges do. */
function wasReceivedByHand(installment: BookletInstallment, answer: Fields): boolean {
  const { id, booklet_payment_id, booklet_payment_kind, booklet_charge_amount_cents } = installment
  const paid = Date.parse(paidAt(answer).moment)
  return statement<{ created_at: string; payment_method: string; amount: number; charge_id: string }>(
    state.db,
    `SELECT created_at, payment_method, amount, charge_id FROM credit_payments
     WHERE installment_id = ? AND charge_id IN (?, '') AND ${standing()}`,
  )
    .all(id, textOf(booklet_payment_id))
    .some(({ created_at, payment_method, amount, charge_id }) => {
      const way = methodClass(payment_method)
      const isNamed = charge_id || (isByCharge(way) && toCents(amount) === booklet_charge_amount_cents)
      const late = booklet_payment_kind === 'boleto' && way !== 'pix' ? latenessMs.slip : latenessMs.pix
      return isNamed && paid <= Date.parse(created_at) + late
    })
}

/** Whether money that a cashier books in this way may have come by a charge. */
export const isByCharge = (way: string): boolean => ['pix', 'boleto', 'other'].includes(way)
