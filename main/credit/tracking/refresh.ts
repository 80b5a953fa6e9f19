import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { knownConnections } from '../../payments/pix-mode'
import { isCloudSilent } from '../../server/memory'
import { bookletInstallment } from '../booklet/booklet'
import { createCreditBookletCharge, slipWindowDays } from '../booklet/charge'
import { changeCharge } from '../booklet/store-charge'
import type { BookletInstallment } from '../booklet/types'
import { saveCreditBookletPdf } from '../documents/booklet/hand-over'
import { isOwed } from '../open-balance'
import { ended, isPaidStatus, legacyId, statusOf } from './charge-status'
import { consultCharge } from './consult'
import { recoverBoleto504 } from './recover'
import { companyGuard } from './runs'
import { chargesToConsult, settledCharges, slipsToIssue, type TrackedPage } from './selected'
import { settleCreditBookletPayment } from './settle'
import type { BookletRefresh, Settlement } from './types'

const nobodyToAsk: BookletRefresh = {
  ok: true,
  skipped: true,
  reason: 'automatic_pix_unavailable',
  checked: 0,
  generated: 0,
  paid: 0,
  pending: 0,
  errors: [],
  rows: [],
}

type Options = { creditSaleId?: number; limit?: number; consultOnly?: boolean }

/**
 * Asks the providers what became of the charges, one after another, and books what was paid. Unless it is only to ask, slips
 * whose time has come are issued and codes that ran out are renewed.
 */
export async function refreshCreditBookletPayments(options: Options = {}): Promise<BookletRefresh> {
  const { creditSaleId = 0, limit = 80, consultOnly = false } = options
  if (!getSetting('auth_token') || !Object.values(knownConnections()).some(Boolean)) return nobodyToAsk
  const guard = companyGuard()
  /** Debts whose booklets show something else now. */
  const changed = new Set<number>()
  const slips = slipsToIssue({ creditSaleId, limit }, slipWindowDays)
  for (const slip of consultOnly ? [] : slips) {
    if (isCloudSilent()) break
    if (await isIssued(slip)) changed.add(slip.credit_sale_id)
    guard()
  }

  const consulted = chargesToConsult({ creditSaleId, limit })
  const result: BookletRefresh = {
    ok: true,
    checked: consulted.length + slips.length,
    generated: 0,
    paid: 0,
    pending: 0,
    errors: [],
    rows: [],
  }
  const each = async (page: TrackedPage, look: (installment: BookletInstallment) => Promise<void>) => {
    const installment = bookletInstallment(page.id)
    // Nobody answers any more: the others are asked about next time.
    if (!installment || (result.errors.length && isCloudSilent())) return
    try {
      await look(installment)
    } catch (error) {
      // An answer to the company that was left ends the round; any other failure is this charge's alone.
      guard()
      const { id: installmentId, installment_number: installmentNumber, customer_name: customerName } = page
      result.errors.push({ installmentId, installmentNumber, customerName, error: messageOf(error) })
    }
  }
  for (const page of consulted)
    await each(page, async installment => {
      // It was paid or cancelled while others were asked about.
      if (!isOwed(installment)) return
      const settlement = await look(installment, guard)
      if (settlement?.ok) {
        result.paid++
        result.rows.push({ installmentId: page.id, settlement })
        return
      }
      result.pending++
      if (!consultOnly && (await isRenewed(page.id))) changed.add(page.credit_sale_id)
    })
  if (creditSaleId)
    for (const page of settledCharges(creditSaleId)) await each(page, installment => keepEnd(installment, guard))

  for (const id of changed) {
    await saveCreditBookletPdf(id).catch(error => appendRuntimeLog(`PDF do carnê ${id}: ${messageOf(error)}`))
    guard()
  }
  return { ...result, ok: !result.errors.length, generated: changed.size }
}

async function isIssued({ id, credit_sale_id }: TrackedPage): Promise<boolean> {
  try {
    const slip = { creditSaleId: credit_sale_id, installmentId: id, provider: 'mercadopago', chargeType: 'boleto' }
    const { ok, scheduled } = await createCreditBookletCharge(slip)
    return ok === true && !scheduled
  } catch (error) {
    appendRuntimeLog(`Emissão programada do boleto ${id}: ${messageOf(error)}`)
    return false
  }
}

/** What the provider says now. The payment, where there is one, is booked. */
async function look(installment: BookletInstallment, guard: () => void): Promise<Settlement | undefined> {
  if (legacyId(installment)) return (await recoverBoleto504(installment)).settlement
  const answer = await consultCharge(installment)
  guard()
  const status = statusOf(answer, 'pending')
  if (isPaidStatus(status)) return settleCreditBookletPayment(installment.id, answer)
  changeCharge(installment, { booklet_payment_status: status })
}

/** A code that nobody can pay any more gives way to a new one. A slip that was refused needs a person. */
async function isRenewed(id: number): Promise<boolean> {
  const installment = bookletInstallment(id)
  if (!installment || legacyId(installment)) return false
  if (!['expired', 'cancelled', 'canceled', 'rejected'].includes(installment.booklet_payment_status ?? '')) return false
  const { ok } = await createCreditBookletCharge({
    creditSaleId: installment.credit_sale_id,
    installmentId: id,
    provider: installment.booklet_payment_provider ?? '',
    chargeType: 'pix',
    force: true,
  })
  return ok === true
}

/**
 * Money that went back to the customer, or a code that was given up because they paid at the counter: the debt can be opened
 * or cancelled then. Who paid at the counter and by the code as well has paid twice.
 */
async function keepEnd(installment: BookletInstallment, guard: () => void): Promise<void> {
  const status = statusOf(await consultCharge(installment))
  guard()
  if (ended(status)) changeCharge(installment, { booklet_payment_status: status })
  else if (isPaidStatus(status) && !isPaidStatus(installment.booklet_payment_status ?? ''))
    throw new Error(
      `O provedor recebeu o pagamento ${installment.booklet_payment_id}, mas a parcela já estava paga. Devolva o valor ao cliente.`,
    )
}
