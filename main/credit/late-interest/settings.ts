import { parseDateOnly } from '../../../common/dates'
import { isSet, numberOf } from '../../../common/fields'
import { isExactOwnerAdminRole } from '../../../common/people/roles'
import { currentOperatorHas } from '../../access/rights'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { scheduleOperationalSync } from '../../sync/schedule'

export type LateInterestRequest = {
  enabled?: unknown
  rate?: unknown
  mode?: unknown
  graceDays?: unknown
  applyExisting?: unknown
}

const within = (value: unknown, most: number) => Math.min(most, Math.max(0, numberOf(value)))

const rule = ({ enabled, rate, mode, graceDays, applyExisting }: LateInterestRequest) => ({
  enabled: isSet(enabled),
  rate: within(rate, 100),
  mode: mode === 'daily' ? ('daily' as const) : ('monthly' as const),
  graceDays: Math.floor(within(graceDays, 365)),
  applyExisting: isSet(applyExisting),
})

/** What customers who pay late are charged. */
export const lateInterestRule = () => ({
  ...rule({
    enabled: getSetting('credit_late_interest_enabled'),
    rate: getSetting('credit_late_interest_rate'),
    mode: getSetting('credit_late_interest_mode'),
    graceDays: getSetting('credit_late_interest_grace_days'),
    applyExisting: getSetting('credit_late_interest_apply_existing'),
  }),
  activatedOn: parseDateOnly(getSetting('credit_late_interest_activated_on')),
})

/** A new rule counts the delay of open debts anew; what was charged under the old one stays. */
export function saveCreditLateInterestSettings(request: LateInterestRequest) {
  const operator = state.currentOperator
  if (!isExactOwnerAdminRole(operator?.role) && !currentOperatorHas('finance') && !currentOperatorHas('settings'))
    throw new Error(
      'Somente proprietário, administrador ou funcionário com acesso ao financeiro pode configurar juros por atraso.',
    )
  const previous = lateInterestRule()
  const next = rule(request)
  if (next.enabled && next.rate <= 0)
    throw new Error('Informe uma taxa maior que zero para ativar os juros automáticos.')

  const today = businessDate()
  const changed =
    next.mode !== previous.mode ||
    Math.abs(next.rate - previous.rate) > 0.00001 ||
    next.graceDays !== previous.graceDays ||
    next.applyExisting !== previous.applyExisting
  const restarts = next.enabled && (!previous.enabled || changed)
  state.db.transaction(() => {
    setSetting('credit_late_interest_enabled', next.enabled ? '1' : '0')
    setSetting('credit_late_interest_rate', next.rate)
    setSetting('credit_late_interest_mode', next.mode)
    setSetting('credit_late_interest_grace_days', next.graceDays)
    setSetting('credit_late_interest_apply_existing', next.applyExisting ? '1' : '0')
    if (restarts || !previous.activatedOn) setSetting('credit_late_interest_activated_on', today)
    if (restarts)
      statement(
        state.db,
        `UPDATE credit_installments SET late_interest_units_applied = 0, late_interest_rate = @rate,
           late_interest_mode = @mode, updated_at = @stamp,
           late_interest_started_on = CASE WHEN late_interest_amount > 0 OR NOT @fromDueDate THEN @today ELSE due_date END
         WHERE status IN ('open', 'overdue')`,
      ).run({ rate: next.rate, mode: next.mode, stamp: now(), fromDueDate: next.applyExisting ? 1 : 0, today })
    audit(operator?.id, 'credit.late_interest_settings', { previous, ...next, operatorId: operator?.id ?? null })
  })()
  // TODO(credit): overdue installments are charged under the new rule at once.
  scheduleOperationalSync('da configuração de juros automáticos do fiado')
  return { ok: true as const, settings: lateInterestRule() }
}
