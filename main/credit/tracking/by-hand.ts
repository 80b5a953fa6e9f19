import { chargeIdOf, chargeOf } from '../../../common/finance/charge'
import { toCents } from '../../../common/money'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { isCloudSilent } from '../../server/memory'
import { bookletInstallment } from '../booklet/booklet'
import type { BookletInstallment } from '../booklet/types'
import { hasStandingCharge } from '../live-charge'
import { openBalance } from '../open-balance'
import { methodClass } from '../receipt-sale'
import { askAbout, isByCharge } from './ask'
import { wasRefused } from './refused'
import { companyGuard } from './runs'
import type { SettledPage } from './types'

/** The customer stands at the counter: a provider that takes longer is asked about it later. */
const patienceMs = 5000

/**
 * Asks how the charges of these installments stand, before a person decides something by hand. What was paid meanwhile is
 * booked now, as what it is.
 */
export async function hearOfCharges(installmentIds: readonly number[]): Promise<SettledPage[]> {
  const guard = companyGuard()
  const operator = state.currentOperator?.id
  const until = Date.now() + patienceMs
  const settled: SettledPage[] = []
  for (const id of installmentIds) {
    const installment = bookletInstallment(id)
    if (!installment || !hasStandingCharge(installment)) continue
    const timeout = until - Date.now()
    if (timeout <= 0 || isCloudSilent() || !getSetting('auth_token')) break
    // No answer is no "no": a receipt names its charge, and what the provider says later is compared with that.
    const settlement = await askAbout(installment, { guard, timeout }).catch(() => undefined)
    guard()
    if (settlement?.ok) settled.push(settlement)
  }
  if (state.currentOperator?.id !== operator) throw new Error('O operador mudou enquanto o provedor respondia.')
  return settled
}

/** The charge that money received by hand was paid by; empty where it came in another way. */
export function chargeReceived(installment: BookletInstallment, method: string, amount: number): string {
  const charge = chargeOf(installment)
  if (charge.is !== 'payable') return ''
  const way = methodClass(method)
  const byCharge = isByCharge(way)
  if (wasRefused(installment)) {
    if (byCharge) return chargeIdOf(installment)
    throw new Error(
      'O provedor já recebeu um pagamento desta parcela, que ainda não foi lançado. Escolha “Pix” para lançar esse valor.',
    )
  }
  const cents = toCents(amount)
  const fits = cents === installment.booklet_charge_amount_cents || cents >= toCents(openBalance(installment))
  // Who pays by Pix at the counter holds a slip that can still be paid.
  const isOther = installment.booklet_payment_kind === 'boleto' && way === 'pix'
  return byCharge && fits && !isOther ? chargeIdOf(installment) : ''
}
