import { type Fields, textOf } from '../../../common/fields'
import { chargeOf, saidOfCharge } from '../../../common/finance/charge'
import { toCents } from '../../../common/money'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { quietly } from '../../frame/quietly'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { serverRequest } from '../../server/request'
import { isOwed, openBalance } from '../open-balance'
import { standing } from '../receive/details'
import { askAbout, keepSettled } from '../tracking/ask'
import { bookletInstallment } from './booklet'
import { changeCharge } from './store-charge'
import type { BookletInstallment } from './types'

/*
 * Money that was taken by hand, and an amount that somebody changed, leave codes behind that ask for too much, or for what
 * is settled. A customer who pays one of them pays in vain.
 */

/** The receipt says that it was this code that was paid: its provider will say so, too. */
const isReceived = ({ id, booklet_payment_id }: BookletInstallment): boolean =>
  statement(state.db, `SELECT 1 FROM credit_payments WHERE installment_id = ? AND charge_id = ? AND ${standing()}`).get(
    id,
    textOf(booklet_payment_id),
  ) !== undefined

const hasCode = ({ booklet_payment_kind, booklet_pix_payload, booklet_pix_qr_data_url }: BookletInstallment): boolean =>
  booklet_payment_kind !== 'boleto' && !!(booklet_pix_payload || booklet_pix_qr_data_url)

/** Of what is settled, slips as well as codes. A slip of an older amount stays: the customer has it from the bank. */
export function isOutdated(installment: BookletInstallment): boolean {
  const charge = chargeOf(installment)
  if (charge.is === 'ended' || charge.is === 'paid' || isReceived(installment)) return false
  if (!isOwed(installment)) return charge.is === 'payable'
  if (!hasCode(installment)) return false
  const { booklet_charge_amount_cents: asked } = installment
  return asked > 0 && asked !== toCents(openBalance(installment))
}

/** False while the provider may still collect the old code. */
export async function endCharge(installment: BookletInstallment, guard: () => void): Promise<boolean> {
  // No provider knows a code on the shop's own key.
  if (chargeOf(installment).is !== 'payable') return true
  try {
    const answer = await serverRequest('/api/pix/cancel', {
      method: 'POST',
      body: {
        paymentId: textOf(installment.booklet_payment_id),
        reason: 'O saldo da parcela mudou na loja',
        externalReference: textOf(installment.booklet_external_reference),
      },
      timeout: 15_000,
      retries: 0,
      priority: 'background',
    })
    guard()
    if (saidOfCharge(answer.status).is === 'paid') return await bookPaid(installment, answer, guard)
    if (answer.ok === false || answer.remoteCancelled === false) return false
    changeCharge(installment, { booklet_payment_status: 'cancelled' })
    return true
  } catch (error) {
    guard()
    appendRuntimeLog(`Código da parcela ${installment.id}: ${messageOf(error)}`)
    return false
  }
}

/** The customer was faster. Money for what is settled already has to go back, and somebody hears of that. */
async function bookPaid({ id }: BookletInstallment, answer: Fields, guard: () => void): Promise<true> {
  const current = bookletInstallment(id)
  if (current && isOwed(current)) await askAbout(current, { guard })
  else if (current) quietly('Código pago depois do recebimento', () => keepSettled(current, answer))
  return true
}
