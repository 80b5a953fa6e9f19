import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { onFirstUse } from '../../../common/on-first-use'
import { cashStatusNames, type ReportValueType } from '../../../common/reports/result'
import { onClockOf } from '../../../common/reports/shop-clock'

const quantity = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))
const percent = onFirstUse(() => new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 2 }))
/** It gets what a clock on the wall shows, and adds no zone of its own. */
const moment = onFirstUse(
  () => new Intl.DateTimeFormat('pt-BR', { dateStyle: 'short', timeStyle: 'medium', timeZone: 'UTC' }),
)

/** Text that is no number stays what it is, in a column of amounts, too. */
const figure = (value: unknown, format: (amount: number) => string) => {
  const amount = Number(value || 0)
  return Number.isFinite(amount) ? format(amount) : textOf(value)
}

/** A value of a report as it is read on paper, its hours by the clock of this zone. */
export function reportFormatValue(value: unknown, type?: ReportValueType, zone?: string): string {
  if (value === null || value === undefined) return '—'
  if (type === 'money') return figure(value, currency)
  if (type === 'percent') return figure(value, amount => `${percent().format(amount)}%`)
  if (type === 'number' || (!type && typeof value === 'number')) return figure(value, quantity().format)
  if (type === 'date') return value === '' ? '—' : momentText(value, zone)
  if (type === 'cash_status') return cashStatusNames[textOf(value)] ?? (textOf(value) || 'Pendente')
  return String(value)
}

/** A day alone is read at noon. What isn't written as a date stays as it is. */
function momentText(value: unknown, zone?: string): string {
  const text = String(value)
  if (!/^\d{4}-\d\d-\d\d(T|$)/.test(text)) return text
  const at = new Date(`${text.length === 10 ? `${text}T12:00:00` : onClockOf(zone, text)}Z`)
  return Number.isNaN(at.getTime()) ? text : moment().format(at)
}
