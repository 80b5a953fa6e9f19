import { type Fields, textOf } from '../fields'
import { onFirstUse } from '../on-first-use'

/** When a sale was made, for the order of lists: a stored sale, one from the cloud or an online order. 0 for nowhere. */
export function saleChronologyTimestamp(row: Fields | null | undefined): number {
  if (!row) return 0
  const first = (...names: string[]) => names.map(name => textOf(row[name])).find(Boolean) ?? ''
  const date = first('business_date', 'businessDate')
  const time = first('business_time', 'businessTime')
  const source = /^\d{4}-\d\d-\d\d$/.test(date)
    ? `${date}T${/^\d\d:\d\d/.test(time) ? time : '00:00:00'}`
    : first('created_at', 'createdAt', 'sold_at', 'soldAt').replace(/^(\d{4}-\d\d-\d\d) /, '$1T')
  return Date.parse(source) || 0
}

const texts = onFirstUse(() => new Intl.Collator())

/** Newest first; of the same moment, the greater id as a text. */
export const compareSalesNewest = (one: Fields, other: Fields): number =>
  saleChronologyTimestamp(other) - saleChronologyTimestamp(one) || texts().compare(textOf(other.id), textOf(one.id))
