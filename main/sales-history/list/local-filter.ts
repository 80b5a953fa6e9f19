import { daysFromTo } from '../../../common/dates'
import { digitsOf, foldSearchText } from '../../../common/text'
import type { Db } from '../../database/connection'
import { paymentWays } from './payment-ways'
import type { SalesFilter } from './query'
import { businessDay, paidStates, searchedSaleText } from './schema'
import type { SalesRange } from './types'

/** Compared with a state in small letters. */
export const cancelledStates =
  "('cancelled', 'canceled', 'voided', 'refunded', 'estornada', 'estornado', 'cancelada', 'cancelado')"

export const day = businessDay('s.')

/** Sales, or the sums of sales, with the session in which they were made and whoever made them. */
export const withSession = (sales: 'sales' | 'sales_sums') =>
  `${sales} s LEFT JOIN cash_sessions c ON c.id = s.cash_session_id LEFT JOIN users u ON u.id = s.operator_id`

/** A payment that was taken back counts no more. */
export const counts = (status: string) => `lower(COALESCE(${status}, 'approved')) <> 'cancelled'`

export const saysPaid = `lower(s.payment_status) IN ${paidStates}`
export const isPaid = `(${saysPaid} OR s.total > 0 AND s.total <= COALESCE(
  (SELECT sum(p.received_amount) FROM sale_payments p WHERE p.sale_id = s.id AND ${counts('p.status')}), 0))`

export const inRange = ({ dateFrom, dateTo }: Pick<SalesRange, 'dateFrom' | 'dateTo'>) =>
  [dateFrom && `${day} >= @dateFrom`, dateTo && `${day} <= @dateTo`].filter(Boolean).join(' AND ') || 'TRUE'

const isShort = ({ dateFrom, dateTo }: SalesRange) => dateFrom !== '' && daysFromTo(dateFrom, dateTo) < 100

/** A condition on sales with their session, and the values that it names. */
export type Matching = { where: string; values: Record<string, unknown> }

/** Cancelled sales are listed when they are asked for. */
export function matchingSales(db: Db, filter: SalesFilter, few = isShort(filter.range)): Matching {
  const { where, values } = salesOfEveryStatus(db, filter, few)
  const status = filter.status ? 'lower(s.status) = @status' : `lower(s.status) NOT IN ${cancelledStates}`
  return { where: `${where} AND ${status}`, values: { ...values, status: filter.status } }
}

export function salesOfEveryStatus(db: Db, filter: SalesFilter, few: boolean): Matching {
  const { range, search, payment, paymentMethod, operatorId, cashSessionId, device, register, shift } = filter
  const found = search ? searchedSales(db, search, few) : null
  const paid = paymentMethod ? salesPaidBy(db, paymentMethod, few) : null
  const conditions = [
    inRange(range),
    operatorId && 'COALESCE(NULLIF(s.operator_id, 0), c.operator_id) = @operatorId',
    cashSessionId ? 's.cash_session_id = @cashSessionId' : filter.requireCashSession && 'FALSE',
    filter.openCashOnly && "c.status = 'open'",
    device && "COALESCE(NULLIF(c.device_fingerprint, ''), 'local') = @device",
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
      ...{ operatorId, cashSessionId, device, register, shift },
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

/** A part of the sale was paid in this way; a sale without payments says it itself. */
function salesPaidBy(db: Db, paymentMethod: string, few: boolean): Matching {
  const ways = paymentWays(db).filter(({ code }) => code.toLowerCase() === paymentMethod)
  const paid = salesWith(
    'sale_payments',
    `method_name IN (SELECT value FROM json_each(@wayNames)) AND method_code IN (SELECT value FROM json_each(@wayCodes))
     AND lower(COALESCE(status, 'approved')) NOT IN ('cancelled', 'canceled', 'voided', 'refunded', 'failed')`,
    few,
  )
  return {
    where: `(${paid} OR lower(s.payment_method) = @paymentMethod
      AND NOT EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = s.id))`,
    values: {
      paymentMethod,
      wayNames: JSON.stringify(ways.map(({ name }) => name)),
      wayCodes: JSON.stringify(ways.map(({ code }) => code)),
    },
  }
}

/** The text in any of the sale's words, in the name of a payment, or in the number or key of a note. */
function searchedSales(db: Db, search: string, few: boolean): Matching {
  const text = foldSearchText(search)
  // Documents, notes and their keys are stored without the marks with which they are printed.
  const digits = /^[\d\s./-]+$/.test(text) ? digitsOf(text) : ''
  const names = paymentWays(db)
    .map(({ name }) => name)
    .filter(name => foldSearchText(name).includes(text))
  const sources = [
    `${searchedSaleText('s.')} LIKE @search`,
    digits && digits !== text && `${searchedSaleText('s.')} LIKE @digits`,
    names.length &&
      salesWith('sale_payments', `method_name IN (SELECT value FROM json_each(@names)) AND ${counts('status')}`, few),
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
    values: { search: `%${text}%`, digits: `%${digits}%`, names: JSON.stringify(names) },
  }
}
