/*
 * Turns loose answer data into what a card can show: a few columns, a few figures and the text of
 * a single value. columnsOf and figuresOf first take what the answer names itself; failing that,
 * they let tellingOf pick members from the first row or from a record of sums, and named adds the
 * label and type. valueText writes one value by its type.
 */
import { isDateOnly } from '../../../common/dates'
import { type Fields, listOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import type { ReportValueType } from '../../../common/reports/result'
import { formatReportValue } from '../../reports/run/values'

type Named = { label: string; type?: ReportValueType }
export type Shown = Named & { key: string }
export type Counted = Named & { value: unknown }

/** What people know, the most telling first. */
const names: Readonly<Record<string, readonly [label: string, type?: ReportValueType]>> = {
  name: ['Nome'],
  product_name: ['Produto'],
  customer_name: ['Cliente'],
  total: ['Total'],
  balance: ['Saldo', 'money'],
  amount: ['Valor', 'money'],
  paid_amount: ['Pago', 'money'],
  remaining_amount: ['Em aberto', 'money'],
  due_date: ['Vencimento'],
  stock: ['Estoque'],
  price: ['Preço', 'money'],
  sku: ['Código'],
  quantity: ['Quantidade'],
  units: ['Unidades'],
  revenue: ['Receita', 'money'],
  sales_count: ['Vendas'],
  open: ['Em aberto', 'money'],
  overdue: ['Vencido', 'money'],
  id: ['Código'],
  number: ['Número'],
  title: ['Título'],
  steps: ['Como fazer'],
  overdueCount: ['Parcelas vencidas'],
  dueSoon: ['Vence em breve', 'money'],
  purchases: ['Compras'],
  spent: ['Total comprado', 'money'],
  profit: ['Lucro', 'money'],
}

function named(key: string): Shown {
  // Object.hasOwn keeps a key such as constructor from finding a member that objects inherit. A
  // key without a name is its own label, so some_thing becomes "some thing" with no type.
  const [label, type] = (Object.hasOwn(names, key) && names[key]) || [key.replaceAll('_', ' ')]
  return { key, label, type }
}

/** What the program itself goes by. */
const inner = new Set(['score', 'key', 'path', 'type', 'management'])

/** A record may have fifty members: where some have a name for people, the others are left out. */
function tellingOf(record: Fields, isShown: (value: unknown) => boolean): Shown[] {
  const shown = Object.keys(record).filter(key => !inner.has(key) && isShown(record[key]))
  // Going through the table of names, not the record, puts the most telling member first whatever
  // order the data came in.
  const known = Object.keys(names).filter(key => shown.includes(key))
  return (known.length ? known : shown).map(named)
}

const mostColumns = 4
const mostFigures = 6

const isSimple = (value: unknown) => typeof value !== 'object' || value === null

export const rowsOf = (data: unknown): Fields[] => listOf(Array.isArray(data) ? data : recordOf(data).rows)

/** The columns that the answer names itself, or else what its rows tell. */
export function columnsOf(data: unknown): Shown[] {
  const own = listOf(recordOf(data).columns).filter(({ key }) => key !== 'actions')
  if (own.length) return own.slice(0, mostColumns) as Shown[]
  // The first row speaks for the rest: a member that only later rows have gets no column. Without
  // rows the empty record gives no columns.
  const [first = {}] = rowsOf(data)
  return tellingOf(first, isSimple).slice(0, mostColumns)
}

export function figuresOf(data: unknown): Counted[] {
  const { summary, customerSummary, totals } = recordOf(data)
  if (Array.isArray(summary)) return (listOf(summary) as Counted[]).slice(0, mostFigures)
  const sums = isRecord(customerSummary) ? customerSummary : recordOf(totals)
  // An id can be a number too and has a name, so it must go before the cut, or it would take the
  // place of a real sum.
  return tellingOf(sums, value => typeof value === 'number')
    .filter(({ key }) => key !== 'id')
    .slice(0, mostFigures)
    .map(({ key, ...shown }) => ({ ...shown, value: sums[key] }))
}

const plain = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 2 })
const longestText = 180

export function valueText(value: unknown, type?: ReportValueType): string {
  if (value === null || value === undefined || value === '') return '—'
  // A number without a type gets two decimals at most, so 1234.567 reads 1.234,57 and 5.2 reads
  // 5,2, where as money it would be 5,20.
  if (typeof value === 'number' && (!type || type === 'number')) return plain.format(value)
  return formatReportValue(value, type ?? (isDateOnly(value) ? 'date' : undefined)).slice(0, longestText)
}
