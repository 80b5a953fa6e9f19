/*
 * Reads a product's sales and its other stock movements from the local database and gives both the
 * same row fields. Shared SQL fragments settle a sale's date, register and device, so the sales
 * query and the register list agree on them. Sales lines first get a proportional share of the
 * sale's amounts, and then a second pass corrects that share where parts of the sale were paid
 * separately. The other kinds of movement come from a table of recipes, each turned into its own
 * query.
 */
import type { HistoryKind, HistoryRow, ProductCashOption } from '../../../../common/catalog/records'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { paidByParts } from '../../../sale/parts'

/* What this computer's database knows of a product's life. */

export type HistoryFilter = { productId: number; from: string; to: string; cash: string }

/** A line says how many boxes were sold; the stock, and whoever sums up, counts what they held. */
export type SoldRow = HistoryRow & { stock_quantity: number }

/**
 * Empty text is made NULL so that `COALESCE` moves on to the next value, and the closing '' keeps
 * the result from being NULL. Plain words must be passed with their SQL quotes.
 */
const first = (...values: string[]) => `COALESCE(${values.map(value => `NULLIF(${value}, '')`).join(', ')}, '')`
const saleDate = first('s.business_date', 'substr(s.created_at, 1, 10)')
/**
 * Used for the row's key, the register condition and the option list alike, so that a chosen
 * option finds exactly its own sales.
 */
const cashKey = first('s.origin_device_id', 's.origin_device_fingerprint', 'c.device_fingerprint', "'local'")
const register = first('s.origin_register_code', 'c.register_code', "'Principal'")
const device = first('s.origin_device_name', 'c.device_name', "'Este computador'")
const origin = first('s.sale_origin', "'windows'")
/**
 * Sales without a cash session stay in through the left join, and the expressions above then use
 * their fallbacks.
 */
const soldAt = `sale_items i JOIN sales s ON s.id = i.sale_id LEFT JOIN cash_sessions c ON c.id = s.cash_session_id`

/** The line's share of what the whole sale brought in: discounts and fees are the sale's, not the line's. */
export function localSales(filter: HistoryFilter): SoldRow[] {
  // A line of 60 in a subtotal of 100 takes 0.6 of each amount of the sale. With a subtotal near
  // zero the share is 0, which avoids the division.
  const share = 'CASE WHEN abs(s.subtotal) > 0.000001 THEN i.total / s.subtotal ELSE 0 END'
  // The subtotal is selected only for the correction afterwards and is taken off each row again in
  // `map`. A `stock_quantity` that is NULL or 0 falls back to the quantity sold, as if one unit
  // sold were one unit of stock. The newest 5000 lines are kept.
  return statement<SoldRow & { subtotal: number }>(
    state.db,
    `SELECT s.subtotal, 'sale' AS kind, i.id AS event_id, s.id AS source_id, COALESCE(s.sync_uuid, '') AS sale_uuid,
       s.number AS reference, ${saleDate} AS business_date,
       ${first('s.business_time', 'substr(s.created_at, 12, 8)')} AS business_time, s.created_at AS occurred_at,
       i.quantity, COALESCE(NULLIF(i.stock_quantity, 0), i.quantity) AS stock_quantity,
       ${first('i.unit', 'p.unit', "'UN'")} AS unit, i.unit_price AS unit_value, i.total AS gross_value,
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
  )
    .all(filter)
    .map(({ subtotal, ...row }) => withoutOthersPlans(row, subtotal))
}

/** What a prepaid plan or the like paid of a line lessens that line alone, and none of those beside it. */
function withoutOthersPlans(row: SoldRow, subtotal: number): SoldRow {
  // What was paid by parts, keyed by the id of the sale line, which is why the row's `event_id`
  // looks up its own amount below.
  const paid = paidByParts(Number(row.source_id))
  // The same proportion the query used, so dividing a row's value by it gives back the amount of
  // the whole sale.
  const spread = row.gross_value / subtotal
  // The query's even split stands when nothing was paid by parts. Written as `!(spread > 0)`, the
  // test also catches the NaN of 0 divided by 0, which `spread <= 0` would let through.
  if (!paid.size || !(spread > 0)) return row
  const own = paid.get(Number(row.event_id)) ?? 0
  const all = [...paid.values()].reduce((sum, amount) => sum + amount, 0)
  // The new share compares what is left of the line with what is left of the sale. Lines of 60 and
  // 40, with 40 paid by parts on the second, give 60 / 60 = 1 and 0 / 60 = 0. When the parts cover
  // the whole subtotal there is nothing left to divide, and the share is 0; the small margin
  // absorbs rounding.
  const share = subtotal - all > 0.004 ? (row.gross_value - own) / (subtotal - all) : 0
  const ofLine = (value: number) => (value / spread) * share
  // The line's own part counts wholly as its discount, and only the rest of the sale's discount is
  // shared: with a discount of 40, all of it the part, the lines get 0 and 40. For profit, the
  // cost is added back first to recover net revenue, and is taken off again after the new split,
  // because a line's cost does not depend on how it was paid.
  return {
    ...row,
    total_value: ofLine(row.total_value),
    fee_value: ofLine(row.fee_value),
    discount_value: own + (row.discount_value / spread - all) * share,
    profit_value: ofLine(row.profit_value + row.cost_value) - row.cost_value,
  }
}

/**
 * One kind of movement as pieces of SQL. The item table must be aliased `i`; `date` is given only
 * where the day to filter by is not the day in `at`.
 */
type Source = {
  tables: string
  /** Of the document, as text: the first ten signs are its date. */
  at: string
  date?: string
  columns: Partial<Record<keyof HistoryRow, string>>
  condition?: string
}

/**
 * Stands first in each `columns`, so that values written after it prevail, as with the device of a
 * return.
 */
const windows = { cash_key: "'inventory'", device_name: "'Computador Host'", origin: "'windows'" }

/**
 * A new kind in `HistoryKind` will not compile until it has an entry here. The defaults in
 * `otherMovements` refer to `d` and `i.unit`, so an entry whose tables lack them has to override
 * those columns, as adjustments do. The space added to an adjustment's reason lets a reason of
 * just one word match a pattern that ends in a space and `%`. Returns show their loss as cost and
 * as negative profit.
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

/**
 * Runs one query for each entry and strings the results together, so rows are ordered within a
 * kind but not across kinds; the caller has to sort. The register in the filter is not looked at
 * here.
 */
export function otherMovements(filter: HistoryFilter): HistoryRow[] {
  return Object.entries(sources).flatMap(([kind, { tables, at, date = at, columns, condition = 'TRUE' }]) => {
    const day = `substr(${date}, 1, 10)`
    // The spread at the end lets an entry replace a default, and each key becomes a result column
    // through `AS`.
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
    // Only the filter values are bound; the rest of the text is put together from the constants
    // above. Each kind may give up to 2500 rows.
    return statement<HistoryRow>(
      state.db,
      `SELECT ${selected.join(', ')} FROM ${tables}
       WHERE i.product_id = @productId AND ${condition} AND (@from = '' OR ${day} >= @from) AND (@to = '' OR ${day} <= @to)
       ORDER BY ${at} DESC, i.id DESC LIMIT 2500`,
    ).all(filter)
  })
}

/** The registers that sold it. */
export function localCashOptions(productId: number): ProductCashOption[] {
  // Covers all dates, as only the product is given. `GROUP BY 1` means the register key, the first
  // column, and `max` picks one name out of several for the same key.
  const rows = statement<Omit<ProductCashOption, 'label'>>(
    state.db,
    `SELECT ${cashKey} AS value, max(${register}) AS register_code, max(${device}) AS device_name,
       max(${origin}) AS origin, count(DISTINCT s.id) AS sales
     FROM ${soldAt} WHERE i.product_id = ? GROUP BY 1`,
  ).all(productId)
  return rows.map(row => ({ ...row, label: `Caixa ${row.register_code} • ${row.device_name}` }))
}
