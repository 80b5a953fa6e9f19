import { daysFromTo } from '../../../common/dates'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import { foldSearchText } from '../../../common/text'
import { namesOfRegister } from '../../computer/register'
import { numberSought } from '../../customers/schema'
import type { Db } from '../../database/connection'
import { type PaymentWay, paymentWays } from './payment-ways'
import type { SalesFilter } from './query'
import { businessDay, searchedSaleText } from './schema'
import { paidStates, quoted } from './states'
import type { SalesRange } from './types'

export const day = businessDay('s.')

/** Sales, or the sums of sales, with the session in which they were made and whoever made them. */
export const withSession = (sales: 'sales' | 'sales_sums') =>
  `${sales} s LEFT JOIN cash_sessions c ON c.id = s.cash_session_id LEFT JOIN users u ON u.id = s.operator_id`

/** A payment that was taken back counts no more. */
export const counts = (status: string) => `lower(COALESCE(${status}, 'approved')) <> 'cancelled'`

const saysPaid = `lower(s.payment_status) IN ${quoted(paidStates)}`
/** Its payments cover a sale that does not say so itself. */
export const isCovered = `(NOT ${saysPaid} AND s.total > 0 AND s.total <= COALESCE(
  (SELECT sum(p.received_amount) FROM sale_payments p WHERE p.sale_id = s.id AND ${counts('p.status')}), 0))`
const isPaid = `(${saysPaid} OR ${isCovered})`

export const inRange = ({ dateFrom, dateTo }: Pick<SalesRange, 'dateFrom' | 'dateTo'>) =>
  [dateFrom && `${day} >= @dateFrom`, dateTo && `${day} <= @dateTo`].filter(Boolean).join(' AND ') || 'TRUE'

const isShort = ({ dateFrom, dateTo }: SalesRange) => dateFrom !== '' && daysFromTo(dateFrom, dateTo) < 100

/** A condition on sales with their session, and the values that it names. */
export type Matching = { where: string; values: Record<string, unknown> }

/** All but the state of the sale itself, which `isListed` tells. */
export function matchingSales(db: Db, filter: SalesFilter, few = isShort(filter.range)): Matching {
  const { range, search, payment, paymentMethod, operatorId, cashSessionId, device, register, shift } = filter
  const found = search ? searchedSales(db, search, few) : null
  const paid = paymentMethod ? salesPaidBy(db, paymentMethod, few) : null
  const conditions = [
    inRange(range),
    operatorId && 'COALESCE(NULLIF(s.operator_id, 0), c.operator_id) = @operatorId',
    cashSessionId ? 's.cash_session_id = @cashSessionId' : filter.requireCashSession && 'FALSE',
    filter.openCashOnly && "c.status = 'open'",
    device && "COALESCE(c.device_fingerprint, '') IN (SELECT value FROM json_each(@devices))",
    register && "COALESCE(c.register_code, '') = @register",
    shift && "COALESCE(NULLIF(c.work_shift, ''), NULLIF(u.work_shift, ''), 'morning') = @shift",
    payment === 'paid' && isPaid,
    payment === 'pending' && `NOT ${isPaid}`,
    paid?.where,
    found?.where,
  ]
  return {
    where: conditions.filter(Boolean).join(' AND '),
    values: {
      dateFrom: range.dateFrom,
      dateTo: range.dateTo,
      ...{ operatorId, cashSessionId, register, shift },
      devices: JSON.stringify(namesOfRegister(device)),
      ...paid?.values,
      ...found?.values,
    },
  }
}

/**
 * Sales with a payment or note that meets a condition. Among many sales the quickest way is one list of all such payments;
 * its plus keeps the reading in the order of the sums. Of a few sales each is looked at by itself.
 */
const salesWith = (table: string, condition: string, few: boolean) =>
  few
    ? `EXISTS (SELECT 1 FROM ${table} WHERE sale_id = s.id AND ${condition})`
    : `+s.id IN (SELECT sale_id FROM ${table} WHERE ${condition})`

const listOf = (ways: readonly PaymentWay[], field: keyof PaymentWay) =>
  JSON.stringify([...new Set(ways.map(way => way[field]))])
const isOneOf = (column: string, list: string) => `${column} IN (SELECT value FROM json_each(${list}))`

const failed = ['cancelled', 'canceled', 'voided', 'refunded', 'failed']

/** A part of the sale was paid in this way; a sale without payments says it itself. */
function salesPaidBy(db: Db, paymentMethod: string, few: boolean): Matching {
  const ways = paymentWays(db).filter(
    ({ code, status }) => code.toLowerCase() === paymentMethod && !failed.includes(status.toLowerCase()),
  )
  const ofThese = [
    isOneOf('method_name', '@wayNames'),
    isOneOf('method_code', '@wayCodes'),
    isOneOf('status', '@wayStates'),
  ]
  return {
    where: `(${salesWith('sale_payments', ofThese.join(' AND '), few)} OR lower(s.payment_method) = @paymentMethod
      AND NOT EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = s.id))`,
    values: {
      paymentMethod,
      wayNames: listOf(ways, 'name'),
      wayCodes: listOf(ways, 'code'),
      wayStates: listOf(ways, 'status'),
    },
  }
}

/** The text in any of the sale's words, in the name of a payment, or in the number or key of a note. */
function searchedSales(db: Db, search: string, few: boolean): Matching {
  const text = foldSearchText(search)
  // Documents, notes and their keys are stored without the marks with which they are printed.
  const key = bareAccessKey(text)
  const digits = isAccessKey(key) ? key : /[()+]/.test(text) ? '' : numberSought(text)
  const ways = paymentWays(db).filter(({ name }) => foldSearchText(name).includes(text))
  const sources = [
    `${searchedSaleText('s.')} LIKE @search`,
    digits && digits !== text && `${searchedSaleText('s.')} LIKE @digits`,
    ways.length && salesWith('sale_payments', `${isOneOf('method_name', '@names')} AND ${counts('status')}`, few),
    digits && salesWith('fiscal_documents', 'number LIKE @digits', few),
    digits &&
      salesWith(
        'fiscal_documents',
        // An index holds the keys alone, and notes are long.
        few ? 'access_key LIKE @digits' : 'id IN (SELECT id FROM fiscal_documents WHERE access_key LIKE @digits)',
        few,
      ),
  ]
  return {
    where: `(${sources.filter(Boolean).join(' OR ')})`,
    values: { search: `%${text}%`, digits: `%${digits}%`, names: listOf(ways, 'name') },
  }
}
