/*
 * Stores the sales that registers push and serves them to the Host as history, as a filtered list
 * with totals, and one by one. keepSale gives each new or changed sale the next revision, and the
 * history route pages along these revisions. The list route turns stored sales into flat rows,
 * mixes in site orders, and computes totals, series, sessions and the report from that selection.
 * Stored records stay as they were sent; asSold lays the original figures over them where a sale
 * was altered afterwards.
 */
import { grouped } from '../../../common/grouped'
import { parsed } from '../../../common/json'
import { toCents } from '../../../common/money'
import { type CompanyRoutes, now, number, pageOf, Refusal, record, records, text } from '../../ask'
import { changedSince } from '../../in-order'
import type { Company, Json, Sale } from '../../state'
import { lastAction } from './sale-actions'
import { discountCents, registerName, salesReport } from './sales-report'
import { siteOrders } from './site-orders'

/** Sales of all registers: as a list, for the Host's copy, and a single one looked up by its id. */
export const saleRoutes: CompanyRoutes = {
  // In the order in which they arrived: a till that comes back tells of sales that are older than what the Host has read.
  'GET /api/sync/company-history544': ({ company, query }) => {
    // Despite its name, afterId carries a revision number here, the id of the cursor returned
    // below.
    const since = number(query.get('afterId'))
    const { saleRevision: latest, sales } = company
    const asked = { latest, changedAt: (sale: Sale) => sale.revision ?? 0, since, limit: 500 }
    const { page, hasMore } = changedSince(sales, asked)
    // Taken from the page before rows without a syncUuid are dropped. Otherwise a page made up of
    // such rows would leave the cursor standing still.
    const last = page.at(-1)
    return {
      ok: true,
      tenantId: company.tenantId,
      rows: page.filter(sale => sale.record.syncUuid).map(sale => historyRow(company, sale)),
      cursor: { at: (!last && text(query.get('after'))) || now(), id: last?.revision ?? since },
      hasMore,
      clear: false,
    }
  },
  'GET /api/sync/company-sales': ({ company, query }) => {
    // Unfiltered, and used again for the facets, so the filter choices do not shrink with the
    // selection.
    const known = [...company.sales.values()].filter(sale => sale.record.syncUuid)
    // Nothing was sold, or nothing has arrived yet: nobody could tell.
    if (!known.length) throw new Refusal(503, 'As vendas da empresa ainda não chegaram ao Cloud.')
    const sales = known.filter(asked(company, query))
    // Site orders enter the list, the summary and the series. The cash breakdown and the report
    // are built from register sales alone.
    const found = newestFirst([...sales.map(listRow), ...siteOrders(company, query)])
    return {
      ok: true,
      ...pageOf(found, query),
      total: found.length,
      summary: sumsOf(found),
      series: seriesOf(found),
      cashBreakdown: registersOf(company, sales),
      facets: facetsOf(company, known),
      // The same once more, in the form of the program's own overview.
      report: salesReport(company, sales),
      serverTime: now(),
    }
  },
  'GET /api/sync/company-sale-detail': ({ company, query }) => {
    const sale = company.sales.get(text(query.get('uuid')))
    if (!sale?.record.syncUuid) throw new Refusal(422, 'Venda não encontrada no Cloud.')
    const { items, payments, receiptSnapshot = null, computerName } = sale.record
    return {
      ok: true,
      sale: sale.record,
      items,
      payments,
      fiscalDocument: null,
      receiptSnapshot,
      device_name: computerName,
      last_action: lastAction(company, sale),
    }
  },
}

/**
 * Stores a pushed sale and returns its uuid, also when nothing changed, so push can confirm a
 * repeat.
 */
export function keepSale(company: Company, deviceId: string, sale: Json): string {
  const uuid = text(sale.syncUuid)
  // The device that sent the sale first stays its owner, even if another one pushes it later.
  const known = company.sales.get(uuid) ?? { uuid, deviceId, record: {}, taken: [] }
  // Compared as JSON text, so an identical repeat raises no revision and is not sent to the Host
  // again. The order of the fields matters for this.
  const changed = JSON.stringify(known.record) !== JSON.stringify(sale)
  // Spreading the known sale keeps what belongs to the cloud, such as taken and the last action;
  // the record itself is replaced as a whole.
  if (changed) company.sales.set(uuid, { ...known, record: sale, revision: ++company.saleRevision })
  return uuid
}

/** Lists show a sale as the register does: with what came back later. Reports count it without that. */
const asSold = (sale: Json): Json => (sale.originalSale447 ? { ...sale, ...record(sale.originalSale447) } : sale)

/**
 * The columns show the sale as it was made, while payload hands on the record just as the register
 * sent it.
 */
function historyRow(company: Company, known: Sale) {
  const { uuid, deviceId, record: payload } = known
  const sale = asSold(payload)
  const device = company.devices.find(one => one.id === deviceId)
  const session = sessionOf(company, known)
  return {
    tenant_id: company.tenantId,
    local_uuid: uuid,
    device_id: deviceId,
    device_name: device?.alias || text(sale.computerName),
    device_fingerprint: sale.deviceFingerprint,
    register_code: sale.registerCode,
    shift_label: text(session.workShiftLabel),
    operator_name: sale.operatorName,
    cash_session_local_id: sale.cashSessionLocalId,
    cash_opened_at: text(session.openedAt),
    cash_closed_at: text(session.closedAt),
    sold_at: sale.createdAt,
    sale_number: sale.number,
    sale_status: sale.status,
    total_cents: toCents(sale.total),
    gross_cents: toCents(sale.grossTotal),
    discount_cents: discountCents(sale),
    net_revenue_cents: toCents(sale.netRevenue),
    profit_cents: toCents(sale.profit),
    product_cost_cents: toCents(sale.productCost),
    payment_fee_cents: toCents(sale.paymentFees),
    tax_cents: toCents(sale.taxTotal),
    customer_name: sale.customerName,
    payment_method: sale.paymentMethod,
    payload,
  }
}

/**
 * listRow sets neither of the two extra fields. They matter in sumsOf, where a charged row adds no
 * money and an online one counts as completed.
 */
type ListRow = ReturnType<typeof listRow> & { sale_channel?: string; charged?: boolean }

/**
 * The flat row that filters, sorting and sums work on. Two payments are labelled like 'Dinheiro +
 * Pix'; without named payments the sale's own method stands in. A missing business date falls back
 * to the day of createdAt.
 */
function listRow({ uuid, deviceId, record: payload }: Sale) {
  const sale = asSold(payload)
  const payments = records(sale.payments)
  const createdAt = text(sale.createdAt)
  return {
    id: `remote:${uuid}`,
    sync_uuid: uuid,
    number: text(sale.number),
    status: text(sale.status),
    total: number(sale.total),
    net_profit: number(sale.profit),
    created_at: createdAt,
    business_date: text(sale.businessDate) || createdAt.slice(0, 10),
    business_time: text(sale.businessTime),
    customer_name: text(sale.customerName),
    operator_name: text(sale.operatorName),
    payment_method: text(sale.paymentMethod),
    payment_status: text(sale.paymentStatus),
    payment_label: payments.map(payment => text(payment.methodName)).join(' + ') || text(sale.paymentMethod),
    device_id: deviceId,
    device_fingerprint: text(sale.deviceFingerprint),
    device_name: text(sale.computerName),
    register_code: text(sale.registerCode),
    updated_at: text(sale.updatedAt),
  }
}

/** When each was sold is put together once: sorting thousands compares each a dozen times. */
const newestFirst = (rows: readonly ListRow[]): ListRow[] =>
  rows
    .map(row => ({ row, at: soldAt(row) }))
    .sort((one, other) => (one.at > other.at ? -1 : 1))
    .map(({ row }) => row)

/**
 * Compared as text from the coarsest part to the finest; the uuid at the end gives sales of the
 * same moment a fixed order.
 */
const soldAt = (row: ListRow) => `${row.business_date} ${row.business_time} ${row.created_at} ${row.sync_uuid}`

/** Of the filters, those that somebody who tries things out is likely to use. They are read once for thousands of sales. */
function asked(company: Company, query: URLSearchParams): (sale: Sale) => boolean {
  // The choice 'all' becomes empty, which the checks below take as no filter.
  const one = (name: string) => text(query.get(name)).toLowerCase().replace(/^all$/, '')
  const [from, to, status, method, search] = ['dateFrom', 'dateTo', 'status', 'paymentMethod', 'search'].map(one) as [
    string,
    ...string[],
  ]
  const [source, cashScope] = [one('source'), one('cashScope')]
  /** One value of a kind, or a list of them. */
  const among = (name: string) => {
    // The plural parameter holds a JSON list, such as devices=["a","b"]; without one, the singular
    // is a list of one. Nothing wanted, or an empty list, lets everything through.
    const list = parsed(query.get(`${name}s`))
    const wanted = Array.isArray(list) ? list.map(text) : [text(query.get(name))].filter(Boolean)
    return (...values: string[]) => !wanted.length || values.some(value => wanted.includes(value))
  }
  const [ofDevice, ofOperator, inShift] = ['device', 'operator', 'shift'].map(among) as [
    ReturnType<typeof among>,
    ...ReturnType<typeof among>[],
  ]
  return sale => {
    const day = text(sale.record.businessDate) || text(sale.record.createdAt).slice(0, 10)
    // Register sales are never online, so that source drops them all here; siteOrders receives the
    // query itself. The day is tested first because it spares building a row and finding the
    // session. Both ends of the range are included.
    if (source === 'online' || (from && day < from) || (to && day > to)) return false
    const row = listRow(sale)
    // A sale paid in two ways is found by either method's code as well as by its overall method.
    const methods = [row.payment_method, ...records(sale.record.payments).map(payment => text(payment.methodCode))]
    const session = sessionOf(company, sale)
    // Without a status, cancelled, refunded and voided sales are hidden; asking for one of these
    // by name shows it. An empty search is contained in any text and so passes.
    return (
      (status ? row.status === status : !['cancelled', 'refunded', 'voided'].includes(row.status)) &&
      (!method || methods.includes(method)) &&
      (cashScope !== 'open' || session.status === 'open') &&
      (cashScope !== 'specific' || isOfSession(sale, query)) &&
      ofDevice(row.device_id, row.device_fingerprint) &&
      ofOperator!(row.operator_name, text(sale.record.operatorId)) &&
      inShift!(shiftOf(session)) &&
      `${row.number} ${row.customer_name} ${row.operator_name}`.toLowerCase().includes(search!)
    )
  }
}

/**
 * Compares the sale's own device and local session id, the same pair that makes up cash_session_id
 * in the breakdown.
 */
const isOfSession = ({ deviceId, record: sale }: Sale, query: URLSearchParams): boolean =>
  deviceId === query.get('cashDevice') && text(sale.cashSessionLocalId) === query.get('cashSession')

/** The session names its register, which may be another one by now than the sale's. */
function sessionOf(company: Company, { deviceId, record: sale }: Sale): Json {
  // The part before the first colon is the fingerprint: 'abc:7' gives 'abc'. If no device has it,
  // the sale's own device is used.
  const [fingerprint] = text(sale.cashSessionId).split(':')
  const device = company.devices.find(one => one.fingerprint === fingerprint)?.id ?? deviceId
  return record(company.cashSessions.get(`${device}:${text(sale.cashSessionLocalId)}`)?.details)
}
/**
 * A sale whose session is unknown falls under 'morning' too, both in the filter and in the facets.
 */
const shiftOf = (session: Json): string => text(session.workShift) || 'morning'

/** By day, and by month where that is too much to look at. */
function seriesOf(found: readonly ListRow[]) {
  // Counts days that have rows, not the span between them. Up to 62 the key is a day like
  // 2024-05-31; from 63 on it is cut to 2024-05.
  const days = new Set(found.map(row => row.business_date))
  const letters = days.size > 62 ? 7 : 10
  return grouped(found, row => row.business_date.slice(0, letters))
    .map(([key, some]) => ({ key, ...sumsOf(some) }))
    .sort((one, other) => (one.key < other.key ? -1 : 1))
}

/** What each cash session brought in. */
function registersOf(company: Company, sales: readonly Sale[]) {
  // Sales are grouped by the device that sent them, although sessionOf may find the session under
  // another one.
  const keyOf = (sale: Sale) => `${sale.deviceId}:${text(sale.record.cashSessionLocalId)}`
  return grouped(sales, keyOf).map(([key, some]) => {
    // The first sale stands for its group, since the sales share device and local session id.
    const session = sessionOf(company, some[0]!)
    const { device_id, device_name, register_code, operator_name } = listRow(some[0]!)
    // sumsOf counts completed sales, so sale_count can be lower than the number of sales in the
    // group.
    const { count: sale_count, sold, profit } = sumsOf(some.map(listRow))
    return {
      cash_session_id: key,
      ...{ device_id, device_name, register_code, operator_name, sale_count, sold, profit },
      opened_at: text(session.openedAt),
      cash_status: text(session.status) || 'closed',
    }
  })
}

function facetsOf(company: Company, known: readonly Sale[]) {
  // Names that are empty are dropped, so no blank choice is offered. The devices below are listed
  // even if they sold nothing.
  const distinct = (values: string[]) => [...new Set(values)].filter(Boolean).map(value => ({ value, label: value }))
  return {
    devices: company.devices.map(({ id }) => ({ value: id, label: registerName(company, id) })),
    operators: distinct(known.map(({ record }) => text(record.operatorName))),
    registers: distinct(known.map(({ record }) => text(record.registerCode))),
    shifts: distinct(known.map(sale => shiftOf(sessionOf(company, sale)))),
  }
}

/**
 * Adds up rows for the summary, the series and the cash breakdown. Sales on credit stay out of
 * count and sold and appear as pending until paid, unlike in salesReport, which counts them as
 * sold.
 */
function sumsOf(rows: readonly ListRow[]) {
  // A charged row adds 0 because its money is already in the till's sale, yet it remains in the
  // counts.
  const sum = (some: readonly ListRow[], field: 'total' | 'net_profit') =>
    some.reduce((cents, row) => cents + (row.charged ? 0 : toCents(row[field])), 0) / 100
  const isOnline = (row: ListRow) => row.sale_channel === 'online'
  const online = rows.filter(isOnline).length
  // An online order counts here whatever its status says.
  const completed = rows.filter(row => row.status === 'completed' || isOnline(row))
  const isPaid = (row: ListRow) => ['paid', 'approved', 'authorized', 'received'].includes(row.payment_status)
  const paid = completed.filter(isPaid)
  // An unpaid online order is both sold and pending: with a paid till sale of 10 and an unpaid
  // order of 10, sold is 20, received 10 and pending 10.
  const open = rows.filter(row => (row.status === 'credit_receivable' || isOnline(row)) && !isPaid(row))
  return {
    ...{ count: completed.length, pdv: completed.length - online, online },
    ...{ sold: sum(completed, 'total'), received: sum(paid, 'total'), pending: sum(open, 'total') },
    profit: sum(completed, 'net_profit'),
  }
}
