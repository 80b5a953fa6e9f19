import { chargeOf } from '../../../common/finance/charge'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { knownConnections } from '../../payments/pix-mode'
import { isCloudSilent } from '../../server/memory'
import { bookletInstallment } from '../booklet/booklet'
import { createCreditBookletCharge, slipWindowDays } from '../booklet/charge'
import type { BookletInstallment } from '../booklet/types'
import { saveCreditBookletPdf } from '../documents/booklet/hand-over'
import { isOwed } from '../open-balance'
import { askAbout } from './ask'
import { legacyId } from './charge-status'
import { companyGuard } from './runs'
import { chargesBesides, chargesToConsult, settledCharges, slipsToIssue, type TrackedPage } from './selected'
import type { BookletRefresh } from './types'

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
      const settlement = await askAbout(installment, { guard })
      if (settlement?.ok) {
        result.paid++
        result.rows.push({ installmentId: page.id, settlement })
        return
      }
      result.pending++
      if (!consultOnly && (await isRenewed(page.id))) changed.add(page.credit_sale_id)
    })
  for (const page of creditSaleId ? settledCharges(creditSaleId) : chargesBesides(limit))
    await each(page, async installment => void (await askAbout(installment, { guard })))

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

/** A code that nobody can pay any more gives way to a new one. A slip that was refused needs a person. */
async function isRenewed(id: number): Promise<boolean> {
  const installment = bookletInstallment(id)
  if (!installment || legacyId(installment)) return false
  const charge = chargeOf(installment)
  if (charge.is !== 'ended' || charge.wentBack) return false
  const { ok } = await createCreditBookletCharge({
    creditSaleId: installment.credit_sale_id,
    installmentId: id,
    provider: installment.booklet_payment_provider ?? '',
    chargeType: 'pix',
    force: true,
  })
  return ok === true
}
