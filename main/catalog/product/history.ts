/*
 * Builds one page of a product's history together with totals over the whole filtered period. The
 * request is checked and turned into one filter object, which drives the local sales query, the
 * stock movement queries and the cloud request. Cloud sales already held locally are dropped by
 * their uuid, and the remaining ones are reshaped into the same row form as the local ones. Totals
 * are taken from the merged list before the choice of kind and the paging narrow it. If the cloud
 * request fails, its message travels in the result as a warning beside the local rows.
 */
import type { HistoryKind, HistoryRow, ProductCashOption } from '../../../common/catalog/records'
import { wholeDate } from '../../../common/dates'
import { type Fields, idOf, isSet, listOf, numberOf, textOf } from '../../../common/fields'
import { currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { serverRequest } from '../../access/server/request'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { clampWindowValue } from '../../frame/values'
import { sharedCatalogKeyForProduct } from '../../sync/catalog/keys'
import { deviceRoleState } from '../../sync/device-role'
import { decorateProductRow } from '../decorate'
import { type ProductRow, productById } from '../product-rows'

/**
 * Either `productId` or `id` names the product, and `productId` wins when both are given. A `kind`
 * that is not in the list below filters nothing.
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

type Filter = { productId: number; from: string; to: string; cash: string }

const kinds: readonly HistoryKind[] = ['sale', 'purchase', 'adjustment', 'consumption', 'return']

/** Everything that ever moved a product or earned money with it, on all computers of the company. */
export async function productHistory(request: HistoryRequest) {
  // Both refusals come before any read, so a caller without the right, or on a computer that is
  // not the host, learns nothing about the product, not even whether it exists.
  if (!currentOperatorCanViewManagementFinancials())
    throw new Error('Somente gerente ou administrador pode consultar o histórico completo do produto.')
  if (!deviceRoleState().isHost)
    throw new Error('O histórico financeiro completo do produto fica disponível no computador Host.')
  // `??` passes over only null and undefined, so a `productId` of 0 is used and does not fall back
  // to `id`.
  const product = productById(idOf(request.productId ?? request.id))
  if (!product) throw new Error('Produto não encontrado.')
  const filter: Filter = {
    productId: product.id,
    from: wholeDate(request.dateFrom),
    to: wholeDate(request.dateTo),
    cash: textOf(request.cash),
  }

  const sales = localSales(filter)
  // Stock movements carry the fixed key 'inventory' or no register of their own, and their query
  // has no register condition. With a register chosen they would all slip through, so they are not
  // read.
  const others = filter.cash ? [] : otherMovements(filter)
  // Takes the product alone, not the filter, so the list of registers stays whole while one of
  // them is selected.
  const localOptions = localCashOptions(product.id)
  const cloud = await cloudSales(product, filter)
  // Empty uuids are left out: a single local sale without one would otherwise put '' in the set
  // and drop each cloud sale that came without an id.
  const known = new Set(sales.map(row => row.sale_uuid).filter(Boolean))
  const remote = cloud.transactions.filter(sale => !known.has(textOf(sale.saleId))).map(remoteSale(product))

  const all = [...sales, ...remote, ...others]
  // The request's kind is matched against the known names, so an unknown word gives undefined and
  // leaves all rows in.
  const kind = kinds.find(name => name === request.kind)
  // Sorting has to follow the merge, since each source is ordered only within itself. Without a
  // kind this sorts `all` in place, which does not matter to the totals because they only add up.
  const rows = (kind ? all.filter(row => row.kind === kind) : all).sort(newestFirst)
  const pageSize = request.pageSize === undefined ? 25 : clampWindowValue(request.pageSize, 10, 100)
  // At least one page even for an empty result, so the upper bound for `page` never falls below
  // its lower bound of 1.
  const pages = Math.max(1, Math.ceil(rows.length / pageSize))
  const page = clampWindowValue(request.page, 1, pages)
  // With 51 rows and 25 to a page there are 3 pages; page 3 starts at offset 50, and the result
  // says from 51 to 51, as `to` is capped by the row count. With no rows both ends are 0.
  const offset = (page - 1) * pageSize
  return {
    product: decorateProductRow(product),
    summary: summaryOf(all),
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
 * Descending by moment, then by event id. Ids are turned into text because local ones come from
 * the database and cloud ones may look like `cloud:…`; the second key keeps rows of the same
 * moment in a fixed order, so that they do not move between pages.
 */
const newestFirst = (one: HistoryRow, other: HistoryRow) => {
  const key = (row: HistoryRow) => [row.occurred_at, String(row.event_id)] as const
  const [a, b] = [key(one), key(other)]
  if (a[0] !== b[0]) return a[0] < b[0] ? 1 : -1
  return a[1] < b[1] ? 1 : a[1] > b[1] ? -1 : 0
}

/**
 * Builds SQL that yields the first value that is neither NULL nor empty, and '' when there is
 * none. `NULLIF` is what makes an empty text count as absent. The arguments are SQL expressions,
 * so a literal must bring its own single quotes, as in "'local'".
 */
const first = (...values: string[]) => `COALESCE(${values.map(value => `NULLIF(${value}, '')`).join(', ')}, '')`
const saleDate = first('s.business_date', 'substr(s.created_at, 1, 10)')
/**
 * The same expression makes the row's key, the register condition and the option values. They must
 * stay alike, or a register picked from the list would find no sales.
 */
const cashKey = first('s.origin_device_id', 's.origin_device_fingerprint', 'c.device_fingerprint', "'local'")
const register = first('s.origin_register_code', 'c.register_code', "'Principal'")
const device = first('s.origin_device_name', 'c.device_name', "'Este computador'")
const origin = first('s.sale_origin', "'windows'")
/**
 * The aliases `i`, `s` and `c` are what the expressions above refer to. The left join keeps sales
 * that belong to no cash session, for which the later fallbacks then apply.
 */
const soldAt = `sale_items i JOIN sales s ON s.id = i.sale_id LEFT JOIN cash_sessions c ON c.id = s.cash_session_id`

/** The line's share of what the whole sale brought in: discounts and fees are the sale's, not the line's. */
function localSales(filter: Filter): HistoryRow[] {
  // A line of 30 in a sale with subtotal 120 has a share of 0.25, so of a sale total of 108 it
  // gets 27. A subtotal of practically zero gives a share of 0 in place of a division by zero.
  const share = 'CASE WHEN abs(s.subtotal) > 0.000001 THEN i.total / s.subtotal ELSE 0 END'
  // Profit is the line's share of net revenue less its own cost: share 0.25 of 100 is 25, and 2
  // pieces at cost 5 leave 15. Cancelled sales are returned too, with their status, and are left
  // out only when the totals are made. The limit keeps the newest 5000 lines, so totals cover no
  // more local lines than that.
  return statement<HistoryRow>(
    state.db,
    `SELECT 'sale' AS kind, i.id AS event_id, s.id AS source_id, COALESCE(s.sync_uuid, '') AS sale_uuid,
       s.number AS reference, ${saleDate} AS business_date,
       ${first('s.business_time', 'substr(s.created_at, 12, 8)')} AS business_time, s.created_at AS occurred_at,
       i.quantity, ${first('i.unit', 'p.unit', "'UN'")} AS unit, i.unit_price AS unit_value, i.total AS gross_value,
       s.total * ${share} AS total_value, i.cost * i.quantity AS cost_value,
       s.net_revenue * ${share} - i.cost * i.quantity AS profit_value, s.discount * ${share} AS discount_value,
       (s.payment_fee_total + s.tax_total) * ${share} AS fee_value,
       ${first('s.operator_name', 'u.name', "'Não informado'")} AS operator_name, s.operator_id,
       ${cashKey} AS cash_key, ${register} AS register_code, ${device} AS device_name, ${origin} AS origin,
       s.status, ${first('s.payment_method', "'Não informado'")} AS detail, COALESCE(s.cancellation_reason, '') AS notes
     FROM ${soldAt} LEFT JOIN products p ON p.id = i.product_id LEFT JOIN users u ON u.id = s.operator_id
     WHERE i.product_id = @productId AND (@from = '' OR ${saleDate} >= @from) AND (@to = '' OR ${saleDate} <= @to)
       AND (@cash = '' OR ${cashKey} = @cash)
     ORDER BY s.created_at DESC, i.id DESC LIMIT 5000`,
  ).all(filter)
}

/**
 * The recipe for one kind of movement, from which `otherMovements` writes a query. In `tables` the
 * item must be called `i` and have a `product_id`; the document is called `d` unless `columns`
 * replaces what refers to it.
 */
type Source = {
  tables: string
  /** Of the document, as text: the first ten signs are its date. */
  at: string
  /**
   * The day to filter by, where it differs from the moment in `at`. A purchase is sorted by when
   * it was recorded but filtered by its entry date.
   */
  date?: string
  columns: Partial<Record<keyof HistoryRow, string>>
  condition?: string
}

/**
 * Spread first into each entry's columns, so an entry can still replace a value after it, as
 * returns do with the device name and origin.
 */
const windows = { cash_key: "'inventory'", device_name: "'Computador Host'", origin: "'windows'" }

/**
 * The record type demands an entry for each kind but sales. Adjustments have no document `d`, so
 * they give their own `source_id`. Their reasons get a space appended before matching, so the bare
 * word 'venda' matches 'venda %' while 'vendaval' does not. An adjustment of -3 at a product cost
 * of 4 shows a cost of 12, because the quantity is taken without its sign. Columns hold SQL, hence
 * the inner quotes.
 */
const sources: Record<Exclude<HistoryKind, 'sale'>, Source> = {
  purchase: {
    tables: 'purchase_items i JOIN purchases d ON d.id = i.purchase_id LEFT JOIN suppliers s ON s.id = d.supplier_id',
    at: first('d.created_at', "d.entry_date || 'T12:00:00'"),
    date: 'd.entry_date',
    columns: {
      ...windows,
      reference: first('d.invoice_number', "'Compra #' || d.id"),
      unit_value: 'i.unit_cost',
      gross_value: 'i.total',
      total_value: 'i.total',
      cost_value: 'i.total',
      operator_name: "'Entrada de estoque'",
      register_code: "'Estoque'",
      status: first('d.status', "'received'"),
      detail: first('s.name', "'Fornecedor não informado'"),
      notes: "COALESCE(d.notes, '')",
    },
    condition: "COALESCE(d.status, 'received') <> 'cancelled'",
  },
  adjustment: {
    tables: 'stock_adjustments i JOIN products p ON p.id = i.product_id LEFT JOIN users u ON u.id = i.user_id',
    at: 'i.created_at',
    columns: {
      ...windows,
      source_id: 'i.id',
      reference: "'AJ-' || i.id",
      unit: first('p.unit', "'UN'"),
      unit_value: 'p.cost',
      cost_value: 'abs(i.quantity) * p.cost',
      operator_name: first('u.name', "'Ajuste administrativo'"),
      operator_id: 'COALESCE(i.user_id, 0)',
      register_code: "'Estoque'",
      status: "'completed'",
      detail: "'Ajuste de estoque'",
      notes: "COALESCE(i.reason, '')",
    },
    // What sales, purchases, consumption and returns moved is told by themselves.
    condition: `NOT (pdv_fold(i.reason) || ' ' LIKE 'venda %' OR pdv_fold(i.reason) || ' ' LIKE 'compra %'
      OR pdv_fold(i.reason) || ' ' LIKE 'consumo interno %' OR pdv_fold(i.reason) || ' ' LIKE 'devolucao %')`,
  },
  consumption: {
    tables: 'internal_consumption_items i JOIN internal_consumptions d ON d.id = i.consumption_id',
    at: 'd.consumption_at',
    columns: {
      ...windows,
      reference: 'd.reference',
      unit_value: 'i.unit_cost',
      gross_value: 'i.quantity * i.unit_cost',
      cost_value: 'i.quantity * i.unit_cost',
      operator_name: first('d.created_by_name', "'Não informado'"),
      operator_id: 'COALESCE(d.created_by_user_id, 0)',
      register_code: "'Consumo'",
      status: 'd.status',
      detail: first('d.subject_name', "'Consumo interno'"),
      notes: "COALESCE(d.notes, '')",
    },
  },
  return: {
    tables: 'product_return_items i JOIN product_returns d ON d.id = i.return_id',
    at: 'd.created_at',
    columns: {
      ...windows,
      reference: 'd.return_number',
      unit_value: 'i.unit_cost',
      gross_value: 'i.quantity * i.unit_cost',
      cost_value: 'i.loss_amount',
      profit_value: '-i.loss_amount',
      operator_name: first('d.operator_name', 'd.approved_by_name', "'Não informado'"),
      operator_id: 'COALESCE(d.operator_id, 0)',
      register_code: "'Devoluções'",
      device_name: first('d.origin_device_name', "'Computador Host'"),
      origin: "CASE WHEN lower(d.origin_device_name) LIKE '%android%' THEN 'android' ELSE 'windows' END",
      status: 'd.status',
      detail: `CASE i.destination WHEN 'restock' THEN 'Voltou ao estoque' WHEN 'loss' THEN 'Perda'
        WHEN 'quarantine' THEN 'Quarentena' ELSE 'Devolução' END`,
      notes: first('d.reason_notes', 'i.reason_code'),
    },
  },
}

function otherMovements(filter: Filter): HistoryRow[] {
  // `date` may default to `at` because `at` is unpacked before it. The default condition 'TRUE'
  // lets the fixed `AND` in the query stand for kinds that exclude nothing.
  return Object.entries(sources).flatMap(([kind, { tables, at, date = at, columns, condition = 'TRUE' }]) => {
    const day = `substr(${date}, 1, 10)`
    // Defaults for the columns an entry does not name; `columns` must stay last to win over them.
    // The keys become the column names of the result, so they have to be the field names of
    // `HistoryRow`.
    const all = {
      kind: `'${kind}'`,
      event_id: 'i.id',
      source_id: 'd.id',
      sale_uuid: "''",
      business_date: day,
      business_time: `substr(${at}, 12, 8)`,
      occurred_at: at,
      quantity: 'i.quantity',
      unit: first('i.unit', "'UN'"),
      gross_value: '0',
      total_value: '0',
      profit_value: '0',
      discount_value: '0',
      fee_value: '0',
      operator_id: '0',
      ...columns,
    }
    const selected = Object.entries(all).map(([name, value]) => `${value} AS ${name}`)
    // Names and expressions put into the text come from the constants above, while the request's
    // values are bound as parameters. The limit of 2500 holds for each kind separately.
    return statement<HistoryRow>(
      state.db,
      `SELECT ${selected.join(', ')} FROM ${tables}
       WHERE i.product_id = @productId AND ${condition} AND (@from = '' OR ${day} >= @from) AND (@to = '' OR ${day} <= @to)
       ORDER BY ${at} DESC, i.id DESC LIMIT 2500`,
    ).all(filter)
  })
}

/**
 * An empty `warning` means there is nothing to tell the user.
 */
type CloudAnswer = { transactions: Fields[]; options: Fields[]; warning: string }

async function cloudSales(product: ProductRow, { from, to, cash }: Filter): Promise<CloudAnswer> {
  const nothing = { transactions: [], options: [] }
  // Without a token no request is made, and the history shows local data with no warning.
  if (!getSetting('auth_token')) return { ...nothing, warning: '' }
  // The product is described by several marks besides its local id. The stored cloud key is
  // preferred, and one is derived only when it is empty.
  const query = new URLSearchParams({
    fingerprint: deviceFingerprint(),
    productId: String(product.id),
    catalogKey: textOf(product.cloud_sync_key) || sharedCatalogKeyForProduct(product),
    barcode: textOf(product.barcode),
    sku: textOf(product.sku),
    dateFrom: from,
    dateTo: to,
    deviceId: cash,
    limit: '5000',
  })
  // Taken before the wait, so that the catch below checks against the context in which the request
  // began.
  const company = tenantRequestContext()
  try {
    const answer = await serverRequest(`/api/sync/product-transactions?${query}`, { timeout: 30_000, retries: 1 })
    const limit = numberOf(answer.limit) || 5000
    const cut = `A Cloud retornou o limite de ${limit} transações. Use período e caixa para refinar.`
    return {
      transactions: listOf(answer.transactions),
      options: listOf(answer.deviceOptions),
      warning: isSet(answer.truncated) ? cut : '',
    }
  } catch (error) {
    // Must come before the return: if this check throws, its error reaches the caller and is not
    // turned into a mere warning.
    assertTenantRequestContext(company)
    return { ...nothing, warning: messageOf(error) || 'Não foi possível consultar outros caixas agora.' }
  }
}

/**
 * Takes the product first and returns a function that fits `map`, whose index serves as
 * `position`.
 */
const remoteSale =
  (product: ProductRow) =>
  (sale: Fields, position: number): HistoryRow => {
    // Takes the first amount that is present and turns cents into reais, so 1999 becomes 19.99. A
    // 0 counts as present and stops the search, which `||` would not do.
    const reais = (...amounts: unknown[]) =>
      numberOf(amounts.find(amount => amount !== undefined && amount !== null)) / 100
    const at = textOf(sale.soldAt)
    const saleId = textOf(sale.saleId)
    const quantity = numberOf(sale.quantity)
    // Without an event id, the position tells two lines of the same sale apart. Without a total
    // cost it is worked out from the unit: 250 cents times 3 gives 7.50. Date and time are cut
    // from fixed places in the text, so '2024-05-01T14:30:00' gives '2024-05-01' and '14:30:00'.
    return {
      kind: 'sale',
      event_id: textOf(sale.eventId) || `cloud:${saleId}:${position}`,
      source_id: `remote:${saleId}`,
      sale_uuid: saleId,
      reference: textOf(sale.saleNumber) || saleId || 'Venda sincronizada',
      business_date: at.slice(0, 10),
      business_time: at.slice(11, 19),
      occurred_at: at,
      quantity,
      unit: textOf(sale.unit) || textOf(product.unit) || 'UN',
      unit_value: reais(sale.unitPriceCents),
      gross_value: reais(sale.grossCents, sale.totalCents),
      total_value: reais(sale.totalCents),
      cost_value: reais(sale.costCents, numberOf(sale.unitCostCents) * quantity),
      profit_value: reais(sale.profitCents),
      discount_value: reais(sale.discountCents),
      fee_value: reais(sale.feeCents),
      operator_name: textOf(sale.operatorName) || 'Não informado',
      operator_id: 'Cloud',
      cash_key: textOf(sale.deviceId) || 'cloud',
      register_code: textOf(sale.registerCode) || 'Sincronizado',
      device_name: textOf(sale.deviceName) || 'Caixa sincronizado',
      origin: textOf(sale.origin) || 'windows',
      status: textOf(sale.status),
      detail: textOf(sale.paymentMethod) || 'Não informado',
      notes: 'Venda consolidada em tempo real',
    }
  }

const undone = new Set(['cancelled', 'canceled', 'void', 'voided', 'refunded'])

/**
 * Accepts rows of mixed kinds and counts only sales that still stand; the status is lower-cased
 * first because the set holds lower-case words.
 */
function summaryOf(rows: readonly HistoryRow[]) {
  const sales = rows.filter(row => row.kind === 'sale' && !undone.has(textOf(row.status).toLowerCase()))
  const sum = (field: 'quantity' | (`${string}_value` & keyof HistoryRow)) =>
    sales.reduce((total, row) => total + numberOf(row[field]), 0)
  const [quantity, gross, revenue, profit] = [
    sum('quantity'),
    sum('gross_value'),
    sum('total_value'),
    sum('profit_value'),
  ]
  // Lines of one sale share a uuid and so count once; the other ids step in where it is empty. The
  // average price uses the gross value and the margin uses revenue: gross 120 over 4 pieces is 30,
  // and profit 25 on revenue 100 is 25 percent. Both give 0 when the divisor is not positive.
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
 * Groups by the register key alone, and `max` settles on one name when a register's sales carry
 * several. Sales are counted by distinct id, so two lines of one sale add 1.
 */
function localCashOptions(productId: number): ProductCashOption[] {
  const rows = statement<Omit<ProductCashOption, 'label'>>(
    state.db,
    `SELECT ${cashKey} AS value, max(${register}) AS register_code, max(${device}) AS device_name,
       max(${origin}) AS origin, count(DISTINCT s.id) AS sales
     FROM ${soldAt} WHERE i.product_id = ? GROUP BY 1`,
  ).all(productId)
  return rows.map(row => ({ ...row, label: `Caixa ${row.register_code} • ${row.device_name}` }))
}

/**
 * Joins both lists by register key. What is known locally wins over the cloud's names because
 * `known` is spread after them, and only `sales` is set again afterwards.
 */
function mergedOptions(local: readonly ProductCashOption[], remote: readonly Fields[]): ProductCashOption[] {
  const options = new Map(local.map(option => [option.value, option]))
  for (const option of remote) {
    const value = textOf(option.value) || textOf(option.deviceId)
    if (!value) continue
    const known = options.get(value)
    const name = textOf(option.name) || textOf(option.device_name) || 'Caixa'
    const from = textOf(option.origin) || 'Windows'
    // The larger count is taken, not the sum, since both sides may count the same sales: 12 here
    // and 15 in the cloud give 15.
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
  // Registers with the most sales come first, and equal ones follow the alphabet.
  return [...options.values()].sort(
    (one, other) => other.sales - one.sales || one.label.localeCompare(other.label, 'pt-BR'),
  )
}
