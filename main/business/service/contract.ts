/*
 * Turns a signed service contract into database rows: the contract itself, an optional down
 * payment and one receivable per month. Input is checked and normalised before the transaction
 * opens, so a refused request writes no row. The inserts share one transaction, and the contract
 * goes first because the receivables carry its new id in their document number and recurrence
 * group. Once that has committed, the caller gets a freshly read dashboard.
 */
import { randomBytes } from 'node:crypto'
import { calendarDay } from '../../../common/dates'
import { isSet, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { accounts } from '../../database/schema/finance'
import { serviceContracts } from '../../database/schema/service'
import { insertRow } from '../../database/write-row'
import { addDaysDate, businessDate, now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { state } from '../../frame/state'
import { requireOperator } from '../../team/operator'
import { customerById, percentOf } from './appointment'
import { serviceDashboard } from './dashboard'

export type ContractRequest = {
  customer_id: number
  title: string
  total_value?: number | string
  monthly_value?: number | string
  duration_months?: number | string
  deposit_percent?: number | string
  next_due_date?: string
  payment_method?: string
  contract_text?: string
  included_service_ids?: readonly (number | string)[] | string
  public_membership_enabled?: boolean | number
  membership_starts_at?: string
  membership_expires_at?: string
  visits_total?: number | string
  visits_used?: number | string
}

/** Signs a contract: its record, what is paid at once and every month that follows, all of it or nothing. */
export function saveContract(request: ContractRequest) {
  requireOperator()
  const customer = customerById(request.customer_id)
  if (!customer) throw new Error('Selecione o cliente.')
  const title = textOf(request.title)
  if (!title) throw new Error('Informe o título.')
  const firstDue = textOf(request.next_due_date) || addDaysDate(30)
  // Accepts the date only when calendarDay gives back exactly the same text, since monthsLater
  // splits it at the hyphens into year, month and day.
  if (calendarDay(firstDue) !== firstDue) throw new Error('Informe um primeiro vencimento válido.')

  const total = soundAmount(positive(request.total_value))
  const monthly = soundAmount(positive(request.monthly_value))
  // At least one month, fractions dropped: 2.9 becomes 2 and 0 becomes 1.
  const months = Math.max(1, Math.trunc(numberOf(request.duration_months)))
  const depositPercent = percentOf(request.deposit_percent)
  // A total of 1200 at 10 percent gives a deposit of 120. The monthly rows don't use the total,
  // only the monthly value and the duration.
  const deposit = roundCurrency((total * depositPercent) / 100)
  const visits = positive(request.visits_total)
  // Capped at the total when stored, but only if there is a total: 12 used of 10 is stored as 10,
  // while 12 used with a total of 0 stays 12.
  const used = positive(request.visits_used)
  const method = textOf(request.payment_method) || 'Pix'
  const { db } = state
  const stamps = { created_at: now(), updated_at: now() }

  db.transaction(() => {
    const id = insertRow(db, serviceContracts, {
      customer_id: customer.id,
      title,
      total_value: total,
      monthly_value: monthly,
      deposit_percent: depositPercent,
      deposit_amount: deposit,
      duration_months: months,
      next_due_date: firstDue,
      payment_method: method,
      contract_text: textOf(request.contract_text),
      public_token: randomBytes(24).toString('hex'),
      public_membership_enabled: isSet(request.public_membership_enabled) ? 1 : 0,
      membership_starts_at: textOf(request.membership_starts_at) || businessDate(),
      membership_expires_at: textOf(request.membership_expires_at),
      visits_total: visits,
      visits_used: visits ? Math.min(visits, used) : used,
      included_service_ids_json: JSON.stringify(includedServices(request.included_service_ids)),
      ...stamps,
    })
    const receivable = {
      type: 'receivable',
      person: customer.name,
      customer_id: customer.id,
      category: 'Contrato',
      document_number: `CONTRATO-${id}`,
      payment_method: method,
      ...stamps,
    }
    if (deposit > 0)
      insertRow(db, accounts, {
        ...receivable,
        description: `Entrada contrato ${title}`,
        amount: deposit,
        due_date: firstDue,
      })
    // A monthly value of 0 creates no rows. With 3 months they run 1/3, 2/3, 3/3, and the first
    // falls on firstDue itself, the same day as the deposit.
    for (let month = 0; monthly > 0 && month < months; month++)
      insertRow(db, accounts, {
        ...receivable,
        description: `${title} - ${month + 1}/${months}`,
        amount: monthly,
        due_date: monthsLater(firstDue, month),
        installment: `${month + 1}/${months}`,
        recurrence: 'monthly',
        recurrence_group: `contract-${id}`,
      })
    bumpDataRevision('contract')
  }).immediate()
  return serviceDashboard()
}

/** A day that the month does not have falls into the next one: 31/01, 03/03, 31/03. */
function monthsLater(date: string, months: number): string {
  const [year, month, day] = date.split('-').map(Number)
  // Counts from the first due date each time, not from the previous instalment, so one overflow
  // doesn't shift the rest. Date.UTC carries a month index above 11 into the next year, and using
  // UTC for both building and printing keeps the local time zone out of the result.
  return new Date(Date.UTC(year!, month! - 1 + months, day, 12)).toISOString().slice(0, 10)
}

function includedServices(ids: ContractRequest['included_service_ids']): string[] {
  // Takes a comma-separated text or a list. Blanks are dropped and repeats keep their first place:
  // "3,5,,3" becomes 3 and 5.
  const list = typeof ids === 'string' ? ids.split(',') : [...(ids ?? [])]
  return [...new Set(list.map(textOf).filter(Boolean))]
}
