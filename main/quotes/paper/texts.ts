import { calendarDay, daysFromTo } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { businessDate, formatBusinessDateTime, now } from '../../frame/clock'
import type { QuoteRecord } from '../records'

/* What a proposal says in the same words on a sheet, on a roll and in a message. */

/** Only what there is to say. */
export const joined = (separator: string, ...parts: unknown[]): string =>
  parts
    .map(part => textOf(part || ''))
    .filter(Boolean)
    .join(separator)

export type QuoteLine = QuoteRecord['items'][number]

/** "2,5 KG". */
export const amountOf = ({ quantity, unit }: QuoteLine): string =>
  `${quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} ${unit}`

export const codeOf = ({ sku, barcode }: QuoteLine): string => textOf(sku) || textOf(barcode)

export const issuedAt = ({ created_at }: QuoteRecord): string => formatBusinessDateTime(created_at || now())

/** How long an offer stands, its first and last day counted; 0 when nobody can say. */
export function daysValid({ created_at, valid_until }: QuoteRecord): number {
  const last = calendarDay(valid_until)
  const first = businessDate(created_at || now())
  return last && first ? Math.max(0, daysFromTo(first, last) + 1) : 0
}
