/*
 * Answers a request for a product's history with one page of rows, the totals and the registers to
 * choose from. It checks the operator and the computer, builds the filter, gathers local and cloud
 * rows, removes the sales that appear in both, and then sorts and cuts the list. Totals rest on
 * sales alone and ignore the chosen kind and page, so they stay the same while the user leafs
 * through the rows.
 */
import type { HistoryKind, HistoryRow, ProductCashOption } from '../../../../common/catalog/records'
import { wholeDate } from '../../../../common/dates'
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { currentOperatorCanViewManagementFinancials } from '../../../access/rights'
import { deviceRoleState } from '../../../computer/role'
import { clampWindowValue } from '../../../frame/values'
import { decorateProductRow } from '../../decorate'
import { productById } from '../../product-rows'
import { cloudSales, remoteSale } from './elsewhere'
import { type HistoryFilter, localCashOptions, localSales, otherMovements, type SoldRow } from './here'

/**
 * `productId` goes before `id`. An unknown `kind` is the same as none, and a missing `pageSize`
 * means 25.
 */
export type HistoryRequest = {
  productId?: number
  id?: number
  dateFrom?: string
  dateTo?: string
  /** One cash register: then only its sales are told. */
  cash?: string
  kind?: string
  page?: number
  pageSize?: number
}

const kinds: readonly HistoryKind[] = ['sale', 'purchase', 'adjustment', 'consumption', 'return']

/** Everything that ever moved a product or earned money with it, on all computers of the company. */
export async function productHistory(request: HistoryRequest) {
  if (!currentOperatorCanViewManagementFinancials())
    throw new Error('Somente gerente ou administrador pode consultar o histórico completo do produto.')
  if (!deviceRoleState().isHost)
    throw new Error('O histórico financeiro completo do produto fica disponível no computador Host.')
  const product = productById(idOf(request.productId ?? request.id))
  if (!product) throw new Error('Produto não encontrado.')
  const filter: HistoryFilter = {
    productId: product.id,
    from: wholeDate(request.dateFrom),
    to: wholeDate(request.dateTo),
    cash: textOf(request.cash),
  }

  const sales = localSales(filter)
  // Other movements belong to no selling register and their query does not test for one, so they
  // are skipped when one is chosen.
  const others = filter.cash ? [] : otherMovements(filter)
  const localOptions = localCashOptions(product.id)
  const cloud = await cloudSales(product, filter)
  // Local rows win over their cloud copies. Blank uuids are removed so that they cannot match
  // cloud sales with a blank id.
  const known = new Set(sales.map(row => row.sale_uuid).filter(Boolean))
  const remote = cloud.transactions.filter(sale => !known.has(textOf(sale.saleId))).map(remoteSale(product))

  const all = [...sales, ...remote, ...others]
  const kind = kinds.find(name => name === request.kind)
  // The sort comes after the merge because the sources overlap in time. It has to run before the
  // slice, or a page would hold the wrong rows.
  const rows = (kind ? all.filter(row => row.kind === kind) : all).sort(newestFirst)
  const pageSize = request.pageSize === undefined ? 25 : clampWindowValue(request.pageSize, 10, 100)
  const pages = Math.max(1, Math.ceil(rows.length / pageSize))
  const page = clampWindowValue(request.page, 1, pages)
  // Page 2 with 25 to a page starts at offset 25 and, with 40 rows in all, is told as 26 to 40.
  const offset = (page - 1) * pageSize
  return {
    product: decorateProductRow(product),
    summary: summaryOf([...sales, ...remote]),
    cashOptions: mergedOptions(localOptions, cloud.options),
    rows: rows.slice(offset, offset + pageSize),
    total: rows.length,
    page,
    pages,
    pageSize,
    from: rows.length ? offset + 1 : 0,
    to: Math.min(rows.length, offset + pageSize),
    cloudWarning: cloud.warning,
    consolidated: true as const,
  }
}

/**
 * Compares moments as text, newest first, and settles equal moments by event id so that the paging
 * stays steady.
 */
const newestFirst = (one: HistoryRow, other: HistoryRow) => {
  const key = (row: HistoryRow) => [row.occurred_at, String(row.event_id)] as const
  const [a, b] = [key(one), key(other)]
  if (a[0] !== b[0]) return a[0] < b[0] ? 1 : -1
  return a[1] < b[1] ? 1 : a[1] > b[1] ? -1 : 0
}

const undone = new Set(['cancelled', 'canceled', 'void', 'voided', 'refunded'])

/**
 * Takes `SoldRow`, which stock movements are not, so the compiler keeps them out of the totals.
 * Sales that were undone stay visible in the rows but add nothing here.
 */
function summaryOf(rows: readonly SoldRow[]) {
  const sales = rows.filter(row => !undone.has(textOf(row.status).toLowerCase()))
  // Quantities are summed in stock units, because a box and a single piece cannot be added as they
  // are: 2 boxes of 12 and 3 pieces make 27, not 5.
  const sum = (field: 'stock_quantity' | (`${string}_value` & keyof SoldRow)) =>
    sales.reduce((total, row) => total + numberOf(row[field]), 0)
  const [quantity, gross, revenue, profit] = [
    sum('stock_quantity'),
    sum('gross_value'),
    sum('total_value'),
    sum('profit_value'),
  ]
  // The average is therefore the price of one stock unit: gross 270 over 27 gives 10. Distinct
  // sale ids are counted, so a sale with several lines of the product counts once.
  return {
    sale_count: new Set(sales.map(row => row.sale_uuid || row.source_id || row.reference || row.event_id)).size,
    quantity,
    gross_revenue: gross,
    revenue,
    discounts: sum('discount_value'),
    fees: sum('fee_value'),
    cost: sum('cost_value'),
    profit,
    average_unit_price: quantity > 0 ? gross / quantity : 0,
    margin_percent: revenue > 0 ? (profit / revenue) * 100 : 0,
  }
}

/**
 * Keeps the local names of a register known to both sides and the higher of the two sales counts,
 * since adding them could count a sale twice. Cloud options without a key are passed over.
 */
function mergedOptions(local: readonly ProductCashOption[], remote: readonly Fields[]): ProductCashOption[] {
  const options = new Map(local.map(option => [option.value, option]))
  for (const option of remote) {
    const value = textOf(option.value) || textOf(option.deviceId)
    if (!value) continue
    const known = options.get(value)
    const name = textOf(option.name) || textOf(option.device_name) || 'Caixa'
    const from = textOf(option.origin) || 'Windows'
    options.set(value, {
      value,
      register_code: textOf(option.register_code),
      device_name: name,
      origin: from,
      label: textOf(option.label) || `${name} • ${from}`,
      ...known,
      sales: Math.max(known?.sales ?? 0, numberOf(option.sales)),
    })
  }
  // Most sales first, then by label in Portuguese alphabetical order.
  return [...options.values()].sort(
    (one, other) => other.sales - one.sales || one.label.localeCompare(other.label, 'pt-BR'),
  )
}
