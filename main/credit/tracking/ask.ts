import { type Fields, textOf } from '../../../common/fields'
import { chargeOf, saidOfCharge } from '../../../common/finance/charge'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { changeCharge } from '../booklet/store-charge'
import type { BookletInstallment } from '../booklet/types'
import { isOwed } from '../open-balance'
import { standing } from '../receive/details'
import { isPaidStatus, legacyId, statusOf } from './charge-status'
import { consultCharge } from './consult'
import { recoverBoleto504 } from './recover'
import { paidAt, settleCreditBookletPayment } from './settle'
import type { Settlement } from './types'

export type Asking = { guard: () => void; timeout?: number }

/** What the provider says now of an installment's charge. The payment, where there is one, is booked. */
export async function askAbout(installment: BookletInstallment, asking: Asking): Promise<Settlement | undefined> {
  if (!isOwed(installment)) return keepEnd(installment, asking)
  if (legacyId(installment)) return (await recoverBoleto504(installment)).settlement
  const answer = await consultCharge(installment, asking.timeout)
  asking.guard()
  const status = statusOf(answer, 'pending')
  if (isPaidStatus(status)) return settleCreditBookletPayment(installment.id, answer)
  changeCharge(installment, { booklet_payment_status: status })
  return undefined
}

/**
 * The charge of an installment that is settled already. Ended, or known to be what was received by hand, it stands in
 * nobody's way. Who paid at the counter and by the code as well has paid twice.
 */
async function keepEnd(installment: BookletInstallment, { guard, timeout }: Asking): Promise<undefined> {
  const answer = await consultCharge(installment, timeout)
  guard()
  const said = saidOfCharge(answer.status)
  if (said.is === 'payable') return
  if (said.is === 'paid' && chargeOf(installment).is !== 'paid' && !wasReceivedByHand(installment, answer))
    throw new Error(
      `O provedor recebeu o pagamento ${installment.booklet_payment_id}, mas a parcela já estava paga. Devolva o valor ao cliente.`,
    )
  changeCharge(installment, { booklet_payment_status: statusOf(answer) })
}

/** A provider's word comes some minutes late. What is paid long after the receipt is other money. */
const latenessMs = 15 * 60_000

function wasReceivedByHand({ id, booklet_payment_id }: BookletInstallment, answer: Fields): boolean {
  const receipt = statement<{ created_at: string }>(
    state.db,
    `SELECT created_at FROM credit_payments WHERE installment_id = ? AND charge_id = ? AND ${standing()}`,
  ).get(id, textOf(booklet_payment_id))
  return !!receipt && Date.parse(paidAt(answer).moment) <= Date.parse(receipt.created_at) + latenessMs
}
