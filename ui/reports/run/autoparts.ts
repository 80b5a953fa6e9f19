/*
 * Asks the main process for the parts shop's reports and turns the answer into the one that is
 * shown. A table gives each report its columns and its extra totals; the catalogue says which list
 * of the answer holds its rows. Rows are labelled first, then totalled, then returned with the
 * table's own column array. That array also serves as the report's identity when the next request
 * decides whether the result on the page can be kept.
 */
import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { roundCurrency } from '../../../common/money'
import { partsListOf } from '../../../common/reports/catalogue'
import type { ReportColumn, ReportResult, ReportSummaryItem, ReportValueType } from '../../../common/reports/result'
import { VEHICLE_TYPES } from '../../../modules/autoparts/common/vehicle'
import { ORDER_STATUSES, WARRANTY_STATUSES } from '../../../modules/autoparts/common/workshop'
import { rendererApi } from '../../shell/client'
import { reports } from '../store'

/**
 * What sets one report apart from another. The count of rows stands first in every summary, so
 * more gives just the figures after it; it gets the labelled rows and the whole answer.
 */
type Definition = {
  columns: ReportColumn[]
  more?: (rows: readonly Fields[], answer: Fields) => ReportSummaryItem[]
}

/** "make Montadora", "units Peças vendidas:number". */
const columns = (...written: string[]): ReportColumn[] =>
  written.map(column => {
    // The key runs to the first space, and a word after a colon at the very end is the type. So
    // "units Peças vendidas:number" gives units, "Peças vendidas" and number, while "make
    // Montadora" gets no type at all. A label must not itself end in a colon and a word.
    const [, key = '', label = '', type] = /^(\S+) (.*?)(?::(\w+))?$/.exec(column) ?? []
    return { key, label, ...(type && { type: type as ReportValueType }) }
  })

type Kind = 'number' | 'money'
/**
 * Made once in the table and run later on the rows. The total is rounded after adding, not row by
 * row, and counts pass through the same rounding as money.
 */
const sum =
  (label: string, key: string, type: Kind = 'number', hint?: string) =>
  (rows: readonly Fields[]): ReportSummaryItem => ({
    label,
    value: roundCurrency(rows.reduce((total, row) => total + numberOf(row[key]), 0)),
    type,
    hint,
  })
const sums =
  (...of: ReturnType<typeof sum>[]): Definition['more'] =>
  rows =>
    of.map(one => one(rows))

/**
 * These figures come from the answer's own summary and not from the rows. Just the number of parts
 * falls back on the rows, and only where the summary leaves it out: a 0 given there stays 0.
 */
function stockSummary(rows: readonly Fields[], answer: Fields): ReportSummaryItem[] {
  const of = recordOf(answer.summary)
  return [
    { label: 'Peças cadastradas', value: numberOf(of.products ?? rows.length), type: 'number' },
    { label: 'Estoque baixo', value: numberOf(of.low_stock), type: 'number' },
    { label: 'Estoque negativo', value: numberOf(of.negative_stock), type: 'number' },
    { label: 'Custo em estoque', value: numberOf(of.inventory_cost), type: 'money' },
    { label: 'Venda potencial', value: numberOf(of.inventory_sale_value), type: 'money' },
  ]
}

// biome-ignore format: a table is read line by line.
const definitions: Record<string, Definition> = {
  autoparts_vehicle_sales: {
    columns: columns('vehicle_type_label Tipo', 'make Montadora', 'model Modelo', 'year Ano', 'sales_count Vendas:number', 'units Peças vendidas:number', 'revenue Faturamento:money'),
    more: sums(sum('Vendas', 'sales_count'), sum('Peças vendidas', 'units'), sum('Faturamento', 'revenue', 'money')),
  },
  autoparts_makes: {
    columns: columns('vehicle_type_label Tipo', 'make Montadora', 'models Modelos:number', 'products Peças vinculadas:number', 'fitments Aplicações:number'),
  },
  autoparts_customer_vehicles: {
    columns: columns('vehicle_type_label Tipo', 'make Montadora', 'model Modelo', 'vehicles Veículos:number', 'customers Clientes:number', 'coverage_products Peças disponíveis:number'),
  },
  autoparts_unlinked: {
    columns: columns('name Peça', 'brand Fabricante', 'part_number Código da peça', 'oem_code Código OEM', 'stock Estoque:number', 'price Preço:money'),
    // Written out because its first figure is the number of rows itself, which no sum over a key
    // would give.
    more: rows => [
      { label: 'Sem aplicação', value: rows.length, type: 'number', hint: 'Vincule carro ou moto no cadastro da peça' },
      sum('Saldo sem vínculo', 'stock')(rows),
    ],
  },
  autoparts_stock: {
    columns: columns('name Peça', 'brand Fabricante', 'part_number Código da peça', 'oem_code Código OEM', 'application_count Aplicações:number', 'stock Estoque:number', 'min_stock Mínimo:number', 'suggested_quantity Comprar:number', 'cost Custo:money', 'price Venda:money', 'margin_percent Margem:percent'),
    more: stockSummary,
  },
  autoparts_abc: {
    columns: columns('name Peça', 'brand Fabricante', 'category Categoria', 'part_number Código da peça', 'stock Estoque:number', 'units Unidades vendidas:number', 'revenue Faturamento:money', 'profit Lucro:money', 'last_sale_at Última venda:date'),
    more: sums(sum('Unidades vendidas', 'units'), sum('Faturamento', 'revenue', 'money'), sum('Lucro', 'profit', 'money')),
  },
  autoparts_locations: {
    columns: columns('store_name Loja', 'warehouse Depósito', 'products Peças:number', 'stock Saldo:number', 'reserved_stock Reservado:number', 'low_stock Estoque baixo:number'),
    more: sums(sum('Peças localizadas', 'products'), sum('Saldo', 'stock'), sum('Estoque baixo', 'low_stock')),
  },
  autoparts_supplier_prices: {
    columns: columns('product_name Peça', 'part_number Código da peça', 'oem_code Código OEM', 'supplier_name Fornecedor', 'supplier_code Cód. fornecedor', 'current_cost Custo atual:money', 'unit_cost Custo ofertado:money', 'cost_difference_percent Diferença:percent', 'min_order_quantity Pedido mínimo:number', 'last_purchase_at Última compra:date'),
  },
  autoparts_purchases: {
    columns: columns('supplier_name Fornecedor', 'purchase_count Compras:number', 'item_count Itens:number', 'units Unidades:number', 'items_total Total dos itens:money', 'purchase_total Total comprado:money', 'last_entry_date Última entrada:date'),
    more: sums(sum('Compras', 'purchase_count'), sum('Unidades', 'units'), sum('Total comprado', 'purchase_total', 'money')),
  },
  autoparts_inventory: {
    columns: columns('counted_at Contagem:date', 'product_name Peça', 'store_name Loja', 'warehouse Depósito', 'aisle Corredor', 'shelf Prateleira', 'bin_location Posição', 'previous_quantity Saldo anterior:number', 'counted_quantity Contado:number', 'difference Diferença:number', 'reason Motivo'),
  },
  autoparts_workshop: {
    columns: columns('status_label Status', 'count Ordens:number', 'total Valor:money', 'estimated_minutes Tempo previsto (min):number', 'actual_minutes Tempo realizado (min):number'),
    more: sums(sum('Ordens', 'count'), sum('Valor das ordens', 'total', 'money'), sum('Tempo realizado', 'actual_minutes', 'number', 'minutos')),
  },
  autoparts_warranties: {
    columns: columns('status_label Status', 'count Atendimentos:number', 'quantity Peças:number'),
    more: sums(sum('Atendimentos', 'count'), sum('Peças em garantia', 'quantity')),
  },
}

/** Most states are called as in the workshop; here an order and a warranty share a list. */
const statuses = {
  ...ORDER_STATUSES,
  ...WARRANTY_STATUSES,
  checkin: 'Entrada / diagnóstico',
  completed: 'Concluída',
  cancelled: 'Cancelada',
  open: 'Aberta',
  pending: 'Pendente',
  resolved: 'Resolvida',
  rejected: 'Rejeitada',
}
/**
 * Takes the label, else the code as it came, else the word for none. Asking for an own property
 * keeps a code such as "constructor" from finding what every object inherits.
 */
const labelOf = (labels: Record<string, string>, code: string, none: string): string =>
  (Object.hasOwn(labels, code) && labels[code]) || code || none

/**
 * The catalogue decides, not the table above: a type that it gives a list for needs an entry in
 * definitions too, or shaping it throws.
 */
export const isAutopartsReport = (type: string): boolean => partsListOf(type) !== undefined

/** All reports of the line come in one answer; each shows one of its lists. */
export function shapeAutopartsReport(type: string, answer: Fields): ReportResult {
  const { columns, more } = definitions[type]!
  // The row is spread first, so that the labels and the emptied year win over fields of the same
  // name. A year of 0 becomes null, and other years stay as they are.
  const rows = listOf(answer[partsListOf(type)!]).map(row => ({
    ...row,
    // Nobody knows it.
    ...(row.year === 0 && { year: null }),
    vehicle_type_label: labelOf(VEHICLE_TYPES, textOf(row.vehicle_type), '—'),
    status_label: labelOf(statuses, textOf(row.status), 'Sem status'),
  }))
  // The columns go out as the very array of the table. A copy would look the same on the page, but
  // askAutopartsReport would no longer recognise the result as its own.
  return {
    printable: true,
    summary: [{ label: 'Linhas encontradas', value: rows.length, type: 'number' }, ...(more?.(rows, answer) ?? [])],
    columns,
    rows,
    // What other registers sold is not among it.
    ...(columns.some(({ key }) => key === 'revenue') && { dataScopeLabel: textOf(answer.dataScopeLabel) }),
  }
}

/**
 * The mark travels with the result, so that the next request can say which answer the page already
 * has.
 */
type Known = ReportResult & { mark?: string }

/** One answer holds every list of the shop: where nothing changed it is not sent again, unless another list was shown. */
export async function askAutopartsReport(type: string, last: Known | null): Promise<Known> {
  const { dateFrom, dateTo } = reports()
  // Going from autoparts_makes to autoparts_abc, the arrays differ, so no mark is sent and the
  // lists come in full. With the old mark the answer might be "unchanged", with nothing in it to
  // shape the new report from.
  const same = last?.columns === definitions[type]!.columns ? last : null
  const answer = await rendererApi.invoke('autoparts:reports', { dateFrom, dateTo, known: same?.mark ?? '' })
  // Where nothing changed the same object comes back, not an equal one, so a caller can tell by
  // identity. Otherwise the new mark is stored with the newly shaped result.
  return answer.unchanged && same ? same : { ...shapeAutopartsReport(type, answer), mark: answer.mark }
}
