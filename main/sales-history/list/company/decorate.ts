import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { statement } from '../../../database/statements'
import { businessDate, businessTime } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { saleAccessDescriptor } from '../../access'
import { localRows } from '../local-rows'
import { onlineRows } from '../online-orders'
import type { SaleListRow, SalesPage } from '../types'
import { type CompanySales, isCurrent, type LocalSales, uuidOf } from './consistency'

/** The company's sales with this computer's own among them as they are stored here; its own alone while the cloud lags. */
export function decorateCompanySalesResponse(answer: Fields, local: SalesPage): SalesPage {
  const company = isCompanySales(answer) ? answer : null
  const stored = company && storedHere(company.rows)
  if (!company || !stored || !isCurrent(company, local, stored))
    return {
      ...local,
      cloudManaged: false,
      cloudRefreshing: true,
      localSnapshot526: true,
      consistencyMessage: 'Vendas deste computador atualizadas. Aguardando a consolidação dos outros caixas.',
    }
  const orders = ordersHere(company.rows)
  const rows = company.rows.flatMap(row => {
    const order = orders.get(textOf(row.id))
    if (order) return [{ ...row, ...order }]
    const sale = stored.get(uuidOf(row))
    if (!sale?.access?.canManage) return [ofAnotherRegister(row)]
    return isWanted(sale, local.filterStatus) ? [{ ...row, ...sale, remote: false, local: true }] : []
  })
  const facets = isRecord(company.facets) ? company.facets : {}
  return {
    ...local,
    pages: Math.max(1, Math.ceil(numberOf(company.total) / local.pageSize)),
    ...company,
    rows,
    // The cloud adds up sales. What is left of their debts is known here.
    summary: { ...company.summary, pending: local.summary.pending },
    facets: { ...local.facets, ...facets, paymentMethods: local.facets.paymentMethods },
    cloudManaged: true,
    cloudRefreshing: false,
  } as SalesPage
}

const isCompanySales = (answer: Fields): answer is CompanySales =>
  Array.isArray(answer.rows) && answer.rows.every(isRecord) && isRecord(answer.summary)

function storedHere(rows: readonly Fields[]): LocalSales {
  const ids = statement<number>(state.db, 'SELECT id FROM sales WHERE sync_uuid IN (SELECT value FROM json_each(?))')
    .pluck()
    .all(JSON.stringify(rows.map(uuidOf).filter(Boolean))) as number[]
  return new Map(localRows(state.db, ids).map(sale => [textOf(sale.sync_uuid), sale]))
}

/** An order of the shop's site belongs to no register: each computer knows it, with what was done to it since. */
function ordersHere(rows: readonly Fields[]): ReadonlyMap<unknown, SaleListRow> {
  const ids = rows.map(row => textOf(row.id)).filter(id => id.startsWith('online:'))
  return new Map(ids.length ? onlineRows(state.db, ids).map(order => [order.id, order]) : [])
}

/** A sale that was cancelled here a moment ago is still whole in the cloud. */
function isWanted({ status }: SaleListRow, filter: string): boolean {
  const asked = filter.toLowerCase()
  return asked && asked !== 'all'
    ? status.toLowerCase() === asked
    : !['cancelled', 'refunded', 'voided'].includes(status.toLowerCase())
}

function ofAnotherRegister(row: Fields): Fields {
  const uuid = uuidOf(row)
  const access = saleAccessDescriptor(row, { remote: true, saleUuid: uuid })
  const soldAt = textOf(row.created_at)
  // A phone tells no hour, and late in the evening the cloud's date for it is tomorrow's.
  const isUntimed = soldAt !== '' && !textOf(row.business_time)
  return {
    ...row,
    ...(isUntimed && { business_date: businessDate(soldAt), business_time: businessTime(soldAt) }),
    id: textOf(row.id) || `remote:${uuid}`,
    remote: true,
    local: false,
    access,
    originDevice: access.origin,
  }
}
