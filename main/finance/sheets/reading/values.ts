import { calendarDay } from '../../../../common/dates'
import { normalizedImportHeader } from '../../../../common/text'
import { type Cell, cellText, type NumberRule } from '../../../catalog/import/reading/cells'
import { asShown, dateOfDayNumber } from '../../../catalog/import/reading/number-formats'
import type { FinanceImportRow } from '../types'

/** Dates, percentages and codes as they are shown; any other number as it is stored. */
export const asMeant: NumberRule = (value, format) => {
  const shown = asShown(value, format)
  return shown === cellText(value) ? value : shown
}

/**
 * The amount in a cell: "R$ 7.850,40", "7,850.40" or "(50,00)". A text without figures and a percentage are no money and
 * say 0. What has figures and is no number stays none: "1O0,00" isn't ten.
 */
export function parseMoney(value: Cell): number {
  if (typeof value === 'number') return Number.isFinite(value) ? value : 0
  const figure = /[.,]?\d(.*\d)?/s.exec(value)
  if (!figure || value.trimEnd().endsWith('%')) return 0
  if (/[^\d.,\s]/.test(figure[0])) return Number.NaN
  const amount = Number(withPoint(figure[0].replace(/\s/g, '')))
  const before = value.slice(0, figure.index)
  const after = value.slice(figure.index + figure[0].length)
  return /[-−–(]/.test(before) || /^\s*[-−–]/.test(after) ? -amount : amount
}

/** Of two different signs the last one stands before the decimals, and so does the last of several points. */
function withPoint(figures: string): string {
  const comma = figures.lastIndexOf(',')
  const point = figures.lastIndexOf('.')
  if (comma > point) return figures.replaceAll('.', '').replace(',', '.')
  if (comma >= 0) return figures.replaceAll(',', '')
  return `${figures.slice(0, Math.max(0, point)).replaceAll('.', '')}${figures.slice(Math.max(0, point))}`
}

/** Spreadsheets count days; smaller numbers are a day of the month, or none of our time. */
const earliestDayNumber = 20_000

/** The day in a cell as YYYY-MM-DD, day before month; empty for none. */
export function parseDate(value: Cell): string {
  if (typeof value === 'number') return value >= earliestDayNumber ? within(dateOfDayNumber(value)) : ''
  const yearFirst = /^\s*(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})/.exec(value)
  const dayFirst = /^\s*(\d{1,2})[-/.](\d{1,2})[-/.](\d{2,4})/.exec(value)
  const [year = '', month = '', day = ''] = yearFirst?.slice(1) ?? dayFirst?.slice(1).reverse() ?? []
  const century = year.length > 2 ? '' : Number(year) < 70 ? '20' : '19'
  return within(`${century}${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`)
}

const within = (date: string): string => {
  const day = calendarDay(date)
  return day >= '1900' && day < '2201' ? day : ''
}

const payableWords = /\b(pagar|pagavel|debito|despesa|fornecedor)\b/
const receivableWords = /\b(receber|recebivel|credito|receita|cliente)\b/

/** Whether an account is to be paid or received, by its own word or its sheet's name; empty where neither tells. */
export function inferType(cell: Cell, sheetName: string): FinanceImportRow['type'] {
  const text = normalizedImportHeader(`${cellText(cell)} ${sheetName}`)
  return payableWords.test(text) ? 'payable' : receivableWords.test(text) ? 'receivable' : ''
}

/** "Sim" stands under "Pago". */
const settledWords = /^(sim|pag[oa]s?|recebid[oa]|quitad[oa]|baixad[oa]|liquidad[oa])$/

export function normalizeStatus(cell: Cell, paid: number, amount: number): FinanceImportRow['status'] {
  const text = normalizedImportHeader(cellText(cell))
  if (/cancel|estorn|exclu/.test(text)) return 'cancelled'
  if (amount > 0 && paid >= amount - 0.005) return 'paid'
  return settledWords.test(text) ? 'paid' : 'open'
}
