import { type Fields, textOf } from '../../../common/fields'
import { chargeOf, saidOfCharge } from '../../../common/finance/charge'
import { toCents } from '../../../common/money'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { quietly } from '../../frame/quietly'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import { serverRequest } from '../../server/request'
import { saveCreditBookletPdf } from '../documents/booklet/hand-over'
import { isOwed, openBalance } from '../open-balance'
import { standing } from '../receive/details'
import { askAbout, keepSettled } from '../tracking/ask'
import { companyGuard, joined } from '../tracking/runs'
import { bookletInstallment, creditBookletInstallments, creditBookletRow } from './booklet'
import { createCreditBookletCharge } from './charge'
import { changeCharge } from './store-charge'
import type { BookletInstallment, BookletRow } from './types'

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
function isOutdated(installment: BookletInstallment): boolean {
  const charge = chargeOf(installment)
  if (charge.is === 'ended' || charge.is === 'paid' || isReceived(installment)) return false
  if (!isOwed(installment)) return charge.is === 'payable'
  if (!hasCode(installment)) return false
  const { booklet_charge_amount_cents: asked } = installment
  return asked > 0 && asked !== toCents(openBalance(installment))
}

/**
 * Ends the codes of these debts that should be paid no more and, in a booklet, makes new ones. It runs behind the till, which
 * is told of the end, and says at once how many they are.
 */
export function scheduleCodeRenewal(creditSaleIds: Iterable<number>): number {
  const debts = [...new Set(creditSaleIds)].map(id => ({
    id,
    count: creditBookletInstallments(id).filter(isOutdated).length,
  }))
  const run = async () => {
    for (const { id, count } of debts) if (count) await joined(`codes ${id}`, () => renewCodes(id))
  }
  run().catch(error => appendRuntimeLog(`Renovação dos códigos do carnê: ${messageOf(error)}`))
  return debts.reduce((sum, { count }) => sum + count, 0)
}

/** What became of the codes: there is a new one, there is none, or the old one may still be paid. */
type Counts = Record<'renewed' | 'missing' | 'standing', number>

async function renewCodes(creditSaleId: number): Promise<void> {
  const guard = companyGuard()
  const booklet = creditBookletRow(creditSaleId)
  const counts: Counts = { renewed: 0, missing: 0, standing: 0 }
  for (const installment of creditBookletInstallments(creditSaleId).filter(isOutdated)) {
    const isEnded = await end(installment, guard)
    guard()
    const current = bookletInstallment(installment.id)
    if (!isEnded) counts.standing++
    else if (booklet.booklet_enabled && current && isOwed(current)) {
      const provider = textOf(installment.booklet_payment_provider)
      const request = { creditSaleId, installmentId: installment.id, provider, chargeType: 'pix' }
      const { ok } = await createCreditBookletCharge(request).catch(() => ({ ok: false }))
      guard()
      counts[ok ? 'renewed' : 'missing']++
    }
  }
  if (counts.renewed) {
    await saveCreditBookletPdf(creditSaleId).catch(error =>
      appendRuntimeLog(`PDF do carnê ${creditSaleId}: ${messageOf(error)}`),
    )
    guard()
  }
  tell(booklet, counts)
}

/** False while the provider may still collect the old code. */
async function end(installment: BookletInstallment, guard: () => void): Promise<boolean> {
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

const notice = (customerId: number, type: 'info' | 'warning' | 'error', title: string, body: string) =>
  quietly('Aviso dos códigos do carnê', () =>
    emitPdvNotification({ title, body, route: `/fiados?customer=${customerId}`, type }),
  )

function tell({ customer_name: name, customer_id: id }: BookletRow, { renewed, standing, missing }: Counts): void {
  if (standing)
    notice(
      id,
      'warning',
      'Cobrança ainda ativa',
      `${name}: ${standing} código(s) ou boleto(s) que não valem mais não puderam ser encerrados. Avise o cliente para não pagar por eles e cancele-os no provedor.`,
    )
  else if (missing)
    notice(
      id,
      'warning',
      'Carnê sem código PIX',
      `${name}: ${missing} parcela(s) estão sem código. Gere o carnê de novo.`,
    )
  else if (renewed)
    notice(
      id,
      'info',
      'Carnê renovado',
      `${name}: ${renewed} parcela(s) têm um novo código PIX. Entregue o carnê atualizado.`,
    )
}
