import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { toCents } from '../../../../common/money'
import type { SaleListRow, SalesPage } from '../types'

/** The company's sales as the cloud has them. What else it sends is passed on. */
export type CompanySales = Fields & {
  rows: Fields[]
  summary: Fields
}

export type LocalSales = ReadonlyMap<string, SaleListRow>

export const uuidOf = (row: Fields): string =>
  textOf(row.sync_uuid) || textOf(row.syncUuid) || (/^remote:(.*)/.exec(textOf(row.id))?.[1] ?? '')

const counted = ['count', 'pdv', 'online', 'sold', 'received'] as const

/** The cloud knows at least what this computer knows; otherwise it lags behind, and sales would seem to be missing. */
export function isCurrent(company: CompanySales, local: SalesPage, stored: LocalSales): boolean {
  if (numberOf(company.total) < local.total) return false
  if (counted.some(field => numberOf(company.summary[field]) + 0.001 < local.summary[field])) return false
  const same = (row: Fields) => {
    const sale = stored.get(uuidOf(row))
    return !sale || agree(sale, row)
  }
  return company.rows.every(same) && !missesNewSales(company, local)
}

function agree(sale: SaleListRow, row: Fields): boolean {
  const sameAmount = (one: unknown, other: unknown) => toCents(numberOf(one)) === toCents(numberOf(other))
  return (
    sale.status === textOf(row.status) &&
    // A debt that was brought along is listed with what is owed; its sale came to nothing.
    (sale.status === 'imported_debt' || sameAmount(sale.total, row.total)) &&
    (!('net_profit' in row) || sameAmount(sale.net_profit, row.net_profit)) &&
    (!textOf(row.payment_status) || sale.payment_status === textOf(row.payment_status))
  )
}

const stampOf = (row: Fields): string => {
  const created = textOf(row.created_at).replace(' ', 'T')
  return `${(textOf(row.business_date) || created).slice(0, 10)}T${textOf(row.business_time) || created.slice(11, 19)}`
}

/** Both lists begin with the newest sale: one of this computer that belongs there must stand there. */
function missesNewSales(company: CompanySales, local: SalesPage): boolean {
  if (numberOf(company.page) !== 1 || local.page !== 1) return false
  const complete = numberOf(company.total) <= company.rows.length
  const known = new Set(company.rows.map(uuidOf))
  const oldest = company.rows.map(stampOf).sort()[0] ?? ''
  return local.rows.some(row => {
    const uuid = uuidOf(row)
    // Of several in one second, each list puts another one last.
    return uuid !== '' && !known.has(uuid) && (complete || stampOf(row) > oldest)
  })
}
