import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { stockPackageLabel } from '../../../common/pricing/boxes'
import { sellsByPackage } from '../../../common/pricing/package'
import type { ReportColumn, ReportResult, ReportSummaryItem, ReportValueType } from '../../../common/reports/result'
import { weekdayOf } from '../../dashboard/words'
import { formatQuantity3 } from '../../shell/words/formats'

/** A page of groups, with the sums of all of them. */
type Answer = Pick<ReportResult, 'total' | 'page' | 'pages' | 'pageSize' | 'totals' | 'groupBy' | 'generatedAt'> & {
  rows: readonly Fields[]
  greatest?: Fields[]
}

const column = (key: string, label: string, type?: ReportValueType): ReportColumn => ({ key, label, type })
const figure = (label: string, value: unknown, type: ReportSummaryItem['type'] = 'number'): ReportSummaryItem => ({
  label,
  value: numberOf(value),
  type,
})

/** What a group of goods has in common. */
const goods: Record<string, string> = {
  category: 'Categoria',
  subcategory: 'Subcategoria',
  collection: 'Coleção',
  gender: 'Público',
  size: 'Tamanho',
  color: 'Cor',
}
const soldBy: Record<string, string> = { date: 'Movimento do dia', hour: 'Faixa de horário', ...goods }
const nameIn = (names: Record<string, string>, groupBy: string): string =>
  (Object.hasOwn(names, groupBy) && names[groupBy]) || 'Produto'

const earned = [
  column('revenue', 'Faturamento', 'money'),
  column('gross_profit', 'Lucro bruto', 'money'),
  column('margin_percent', 'Margem', 'percent'),
  column('actions', 'Detalhes'),
]

function soldColumns(groupBy: string): ReportColumn[] {
  const sold = [
    column('quantity', 'Qtd. vendida', 'number'),
    column('sales_count', 'Vendas', 'number'),
    column('avg_unit_price', 'Preço médio', 'money'),
  ]
  if (groupBy === 'supplier')
    return [
      column('supplier_name', 'Fornecedor'),
      column('product_count', 'Produtos', 'number'),
      ...sold,
      column('cost', 'Custo total', 'money'),
      ...earned,
    ]
  return [
    column('product_name', nameIn(soldBy, groupBy)),
    ...(groupBy === 'product'
      ? [column('category', 'Categoria'), column('subcategory', 'Subcategoria'), column('supplier_name', 'Fornecedor')]
      : []),
    // Each category has goods without one, and may have one of the same name.
    ...(groupBy === 'subcategory' ? [column('category', 'Categoria')] : []),
    ...sold,
    column('avg_cost', 'Custo médio', 'money'),
    ...earned,
  ]
}

/** All the days have one name, and all the hours: what tells them apart is the key of their group. */
function nameOf(row: Fields, groupBy: string): string {
  const key = textOf(row.group_key)
  if (groupBy === 'date') return `${weekdayOf(key)}/${key.slice(2, 4)}`
  return groupBy === 'hour' ? `${key} às ${key.slice(0, 2)}:59` : textOf(row.product_name)
}

export function shapeProductsSold(answer: Answer): ReportResult {
  const { groupBy = 'product', totals: of = {}, rows, greatest = [...rows] } = answer
  const named = (row: Fields): Fields => ({ ...row, product_name: nameOf(row, groupBy) })
  return {
    ...answer,
    greatest: greatest.map(named),
    rows: rows.map(row => ({
      ...named(row),
      // A day or a category has goods of many suppliers: that of one of them leads nowhere.
      ...(!['product', 'supplier'].includes(groupBy) && { supplier_id: 0 }),
    })),
    summary: [
      figure('Linhas encontradas', answer.total ?? rows.length),
      // A part of a debt brings a part of its goods: a third of a bag of rice has to be explained.
      { ...figure('Quantidade vendida', of.quantity), hint: 'Vendas a fiado entram aos poucos, conforme são pagas' },
      figure('Faturamento bruto', of.revenue, 'money'),
      figure('Lucro bruto', of.gross_profit, 'money'),
      figure('Margem bruta', of.margin_percent, 'percent'),
      figure('Preço médio', of.avg_unit_price, 'money'),
    ],
    columns: soldColumns(groupBy),
  }
}

const stockText = (row: Fields, groupBy: string): string =>
  groupBy === 'product' && sellsByPackage(row) ? stockPackageLabel(row) : formatQuantity3(row.stock)

function balanceColumns(groupBy: string): ReportColumn[] {
  const grouped = Object.hasOwn(goods, groupBy)
  return [
    column('product_name', nameIn(goods, groupBy)),
    ...(grouped
      ? [column('product_count', 'Produtos', 'number')]
      : [
          column('sku', 'Código / SKU'),
          column('category', 'Categoria'),
          column('subcategory', 'Subcategoria'),
          column('supplier_name', 'Fornecedor'),
        ]),
    column('stock_display', 'Quantidade em estoque'),
    column('unit', 'Unidade'),
    ...(grouped ? [] : [column('min_stock', 'Estoque mínimo', 'number'), column('barcode', 'Código de barras')]),
    column('cost', grouped ? 'Custo médio' : 'Custo unitário', 'money'),
    column('price', grouped ? 'Venda média' : 'Preço de venda', 'money'),
    column('cost_value', 'Custo total', 'money'),
    column('sale_value', 'Venda total', 'money'),
    column('gross_gain', 'Ganho projetado', 'money'),
    column('margin_percent', 'Margem', 'percent'),
    column('stock_status', 'Situação'),
  ]
}

/** Pieces and kilos are never added up. */
const unitsText = (units: unknown): string =>
  listOf(units)
    .map(({ stock, unit }) => `${formatQuantity3(stock)} ${textOf(unit)}`)
    .join(' • ') || '0'

export function shapeInventoryBalance(answer: Answer): ReportResult {
  const { groupBy = 'product', totals: of = {}, rows } = answer
  return {
    ...answer,
    rows: rows.map(row => ({ ...row, stock_display: stockText(row, groupBy) })),
    summary: [
      figure('Produtos no balanço', of.products),
      {
        label: 'Saldo por unidade',
        value: unitsText(of.units),
        hint: 'Quantidades separadas por unidade de medida',
      },
      figure('Custo total do estoque', of.cost_value, 'money'),
      figure('Valor total de venda', of.sale_value, 'money'),
      figure('Ganho bruto projetado', of.gross_gain, 'money'),
      figure('Estoque baixo', of.low_stock),
      figure('Estoque negativo', of.negative_stock),
    ],
    columns: balanceColumns(groupBy),
  }
}
