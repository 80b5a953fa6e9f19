import { roundCurrency } from '../../../common/money'
import { scheduleOperationalSync } from '../../changes/schedule'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { chargeDelay, countDelay } from '../installment'
import { owed } from '../open-balance'
import { debtsOfHost } from '../owner/owner'
import { recalculateCreditSaleState } from '../recalculate'
import type { CreditInstallmentRow } from '../rows'
import { type LateInterestRule, lateInterestRule, unitDays, unitsOfDelay } from './rule'

/** How many installments were charged, and how much in all. */
export type LateInterestApplied = { applied: number; amount: number }

type Late = CreditInstallmentRow & { id: number; customer_id: number; start: string; units: number }

/**
 * Overdue installments that were not looked at yet, or are late for longer than they were charged for. Delay counts from
 * the due date, or from a later day on which the rule began to count. At a terminal the rule changes without a word: what
 * was counted in months is not to be charged in days.
 */
export function lateInstallments({ mode, graceDays, applyExisting }: LateInterestRule): string {
  const known = "COALESCE(i.late_interest_started_on, '')"
  const isCounted = `${known} <> '' AND i.late_interest_mode = '${mode}'`
  const begins = applyExisting ? "iif(i.late_interest_amount > 0, @activatedOn, '')" : '@activatedOn'
  const start = `MAX(i.due_date, iif(${isCounted}, ${known}, ${begins}))`
  const units = `iif(${isCounted}, i.late_interest_units_applied, 0)`
  return `
    SELECT i.*, c.customer_id, ${start} AS start, ${units} AS units
    FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
    WHERE i.status = 'overdue' AND ${owed('i.')} AND c.status <> 'cancelled' AND (${known} = ''
      OR julianday(@today) - julianday(${start}) - ${graceDays} > ${units} * ${unitDays[mode]})
    ORDER BY i.due_date, i.id`
}

/** Charges overdue installments for each new day or month of delay, once. */
export function applyAutomaticCreditLateInterest(): LateInterestApplied {
  const { db } = state
  const rule = lateInterestRule()
  if (!rule.enabled || rule.rate <= 0) return { applied: 0, amount: 0 }
  const today = businessDate()
  const found = statement<Late>(db, lateInstallments(rule)).all({ today, activatedOn: rule.activatedOn || today })
  if (!found.length) return { applied: 0, amount: 0 }
  const ofHost = debtsOfHost()
  const late = found.filter(({ credit_sale_id }) => !ofHost.has(credit_sale_id))

  const charges = db.transaction(() => {
    const stamp = now()
    const made = late.flatMap(installment => charge(installment, rule, today, stamp) ?? [])
    const debts = new Map(made.map(({ creditSaleId, customerId }) => [creditSaleId, customerId]))
    for (const [creditSaleId, customerId] of debts) recalculateCreditSaleState(creditSaleId, customerId, stamp)
    if (made.length) noteCharges(made, rule, today)
    return made
  })()
  if (charges.length) scheduleOperationalSync('dos juros automáticos do fiado')
  return { applied: charges.length, amount: sumOf(charges) }
}

type Charge = {
  installmentId: number
  creditSaleId: number
  customerId: number
  chargeBase: number
  units: number
  charge: number
  dueDate: string
}

const sumOf = (charges: readonly Charge[]) => roundCurrency(charges.reduce((sum, { charge }) => sum + charge, 0))

/** Nothing where the delay is not over the days of grace, or what is owed is too little to charge a cent for. */
function charge(installment: Late, rule: LateInterestRule, today: string, stamp: string): Charge | undefined {
  const { id, start, amount, paid_amount, late_interest_amount } = installment
  const { rate, mode } = rule
  const due = unitsOfDelay(start, today, rule)
  const units = due - installment.units
  const counted = { late_interest_rate: rate, late_interest_mode: mode, late_interest_started_on: start }
  if (units <= 0) {
    if (!installment.late_interest_started_on) countDelay(id, counted)
    return undefined
  }
  // Interest bears no interest.
  const chargeBase = Math.max(0, roundCurrency(amount - paid_amount - late_interest_amount))
  const interest = roundCurrency((chargeBase * rate * units) / 100)
  if (!interest) return undefined
  chargeDelay(id, interest, { ...counted, late_interest_units_applied: due }, stamp)
  return {
    installmentId: id,
    creditSaleId: installment.credit_sale_id,
    customerId: installment.customer_id,
    chargeBase,
    units,
    charge: interest,
    dueDate: installment.due_date,
  }
}

function noteCharges(charges: readonly Charge[], { rate, mode, graceDays }: LateInterestRule, businessDate: string) {
  audit(null, 'credit.late_interest_auto', {
    businessDate,
    applied: charges.length,
    amount: sumOf(charges),
    settings: { rate, mode, graceDays },
    rows: charges.map(({ customerId, ...row }) => ({ ...row, rate, mode })),
  })
}
