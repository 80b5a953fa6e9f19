import { isDateOnly } from '../../../common/dates'
import { cashStatusNames, type ReportValueType } from '../../../common/reports/result'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatDate } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { onShopClock } from './shop-clock'

const percent = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 2 })
const moment = { day: '2-digit', month: '2-digit', hour: '2-digit', minute: '2-digit' } as const
const thisYear = new Intl.DateTimeFormat('pt-BR', moment)
const anotherYear = new Intl.DateTimeFormat('pt-BR', { ...moment, year: '2-digit' })

/** "14/03, 06:58", and "14/03/25, 06:58" of another year: a table has many columns. */
function momentText(text: string): string {
  const at = new Date(onShopClock(text))
  if (Number.isNaN(at.getTime())) return text
  return (at.getFullYear() === new Date().getFullYear() ? thisYear : anotherYear).format(at)
}

function dateText(value: unknown): string {
  if (!value) return '—'
  return isDateOnly(value) ? formatDate(value) : momentText(String(value))
}

/** A value of a report as it is read on the screen, in a column of this type. */
export function formatReportValue(value: unknown, type?: ReportValueType): string {
  if (value === null || value === undefined) return '—'
  switch (type) {
    case 'money':
      return moneyText(value)
    case 'percent':
      return `${percent.format(Number(value) || 0)}%`
    case 'date':
      return dateText(value)
    case 'cash_status':
      return (Object.hasOwn(cashStatusNames, String(value)) && cashStatusNames[String(value)]) || 'Pendente'
    case 'number':
      return formatQuantity3(value)
    default:
      // "1.234" kilos would be read as more than a thousand.
      return typeof value === 'number' && !Number.isInteger(value) ? formatQuantity3(value) : String(value)
  }
}
