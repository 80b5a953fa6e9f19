import { calendarDay, isShopDay, wholeDate } from '../../../common/dates'
import type { Fields } from '../../../common/fields'
import type { CostEntry } from '../../../common/finance/cost'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

/** What an entry is made of, as the costs page sends it. Other parts of the program may name the columns instead. */
export type CostFields = Fields & {
  /** Of the entry that is edited; a new one has none. */
  id?: number | null
  kind?: CostEntry['kind']
  title?: string
  reason?: string
  category?: string
  amount?: number
  entryDate?: string
  paymentMethod?: CostEntry['payment_method']
  fixedVariable?: CostEntry['fixed_variable']
  recurrence?: CostEntry['recurrence']
  recurrenceGroup?: string
  installmentCount?: number
  includeInProfit?: boolean
  includeInReport?: boolean
  notes?: string
}

/** One entry, or the whole series that it belongs to. */
export type CostChoice = { id?: number; group?: string }

/** Today where nobody named a day: that of a cost is counted in UTC. */
export const costDate = (value: unknown): string => wholeDate(value) || now().slice(0, 10)

export function existingDay(date: string): string {
  if (calendarDay(date) !== date || !isShopDay(date)) throw new Error('Informe uma data válida.')
  return date
}

/** On, unless it was switched off. */
const flag = (field: unknown, column: unknown): 0 | 1 => (field === false || column === 0 ? 0 : 1)

export const includeFlags = (request: Fields) => ({
  include_in_profit: flag(request.includeInProfit, request.include_in_profit),
  include_in_report: flag(request.includeInReport, request.include_in_report),
})

export const goneEntry = 'Lançamento não encontrado ou já removido.'

export const activeCost = (id: number): CostEntry | undefined =>
  statement<CostEntry>(state.db, 'SELECT * FROM cost_entries WHERE id = ? AND active = 1').get(id)

export const costSeries = (group: string): CostEntry[] =>
  statement<CostEntry>(
    state.db,
    'SELECT * FROM cost_entries WHERE recurrence_group = ? AND active = 1 ORDER BY installment_number, id',
  ).all(group)
