/*
 * Saves the rule for interest on late payment and brings open debts in line with it. Rights and
 * rate are checked before anything is written. Then delay is charged by the former rule, the new
 * settings are stored and counting restarts where needed, and at last the new rule charges what it
 * finds.
 */
import { isExactOwnerAdminRole } from '../../../common/people/roles'
import { currentOperatorHas } from '../../access/rights'
import { scheduleOperationalSync } from '../../changes/schedule'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { restartDelays } from '../installment'
import { creditStatusRefresh } from '../status-refresh'
import { applyAutomaticCreditLateInterest } from './apply'
import { askedRule, creditLateInterestSettingsData, type LateInterestRequest, lateInterestRule } from './rule'

/** A new rule counts the delay of open debts anew; what was charged under the old one stays. */
export function saveCreditLateInterestSettings(request: LateInterestRequest) {
  const operator = state.currentOperator
  if (!isExactOwnerAdminRole(operator?.role) && !currentOperatorHas('finance') && !currentOperatorHas('settings'))
    throw new Error(
      'Somente proprietário, administrador ou funcionário com acesso ao financeiro pode configurar juros por atraso.',
    )
  // Must be read before the settings are written, or no change would be found.
  const previous = lateInterestRule()
  const next = askedRule(request)
  if (next.enabled && next.rate <= 0)
    throw new Error('Informe uma taxa maior que zero para ativar os juros automáticos.')
  // What fell due since the last look counts, too, and until now by the former rule.
  if (next.enabled) creditStatusRefresh()

  const today = businessDate()
  // The rate has a small tolerance, so a rounding difference does not restart the count.
  const changed =
    next.mode !== previous.mode ||
    Math.abs(next.rate - previous.rate) > 0.00001 ||
    next.graceDays !== previous.graceDays ||
    next.applyExisting !== previous.applyExisting
  // Switching off leaves the counts alone; switching on again restarts them even with the same
  // rule.
  const restarts = next.enabled && (!previous.enabled || changed)
  // Settings and counts change together: units counted in months must not be left under a rule by
  // the day.
  state.db.transaction(() => {
    setSetting('credit_late_interest_enabled', next.enabled ? '1' : '0')
    setSetting('credit_late_interest_rate', next.rate)
    setSetting('credit_late_interest_mode', next.mode)
    setSetting('credit_late_interest_grace_days', next.graceDays)
    setSetting('credit_late_interest_apply_existing', next.applyExisting ? '1' : '0')
    if (restarts || !previous.activatedOn) setSetting('credit_late_interest_activated_on', today)
    if (restarts) restartDelays({ ...next, today }, now())
    audit(operator?.id, 'credit.late_interest_settings', { previous, ...next, operatorId: operator?.id ?? null })
  })()
  // Runs after the commit and reads the rule from the settings, so delay from before can be
  // charged at once.
  const charged = applyAutomaticCreditLateInterest()
  scheduleOperationalSync('da configuração de juros automáticos do fiado')
  // The totals are read after that charge and include it.
  return { ok: true as const, settings: creditLateInterestSettingsData(), ...charged }
}
