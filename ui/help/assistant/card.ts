import { isDateOnly } from '../../../common/dates'
import { type Fields, listOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { currency } from '../../../common/money'
import { formatIsoDate } from '../../shell/words/dates'

type Kind = 'money' | undefined
export type Shown = { key: string; label: string; type?: unknown }
export type Figure = { label: string; value: unknown; type?: unknown }

const names: Readonly<Record<string, readonly [label: string, type?: Kind]>> = {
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
}

function named(key: string): Shown {
  const [label, type] = (Object.hasOwn(names, key) && names[key]) || [key.replaceAll('_', ' ')]
  return { key, label, type }
}

/** What the program itself goes by. */
const inner = new Set(['score', 'key', 'path', 'type', 'management'])
const mostColumns = 4
const mostFigures = 6

const isSimple = (value: unknown) => typeof value !== 'object' || value === null

export const rowsOf = (data: unknown): Fields[] => listOf(Array.isArray(data) ? data : recordOf(data).rows)

/** The columns that the answer names itself, or else the first ones that say something. */
export function columnsOf(data: unknown): Shown[] {
  const own = listOf(recordOf(data).columns).filter(({ key }) => key !== 'actions')
  if (own.length) return own.slice(0, mostColumns).map(({ key, label, type }) => ({ ...named(String(key)), label, type }) as Shown)
  const [first = {}] = rowsOf(data)
  return Object.keys(first)
    .filter(key => !inner.has(key) && isSimple(first[key]))
    .slice(0, mostColumns)
    .map(named)
}

export function figuresOf(data: unknown): Figure[] {
  const { summary, customerSummary, totals } = recordOf(data)
  if (Array.isArray(summary)) return (listOf(summary) as Figure[]).slice(0, mostFigures)
  const sums = isRecord(customerSummary) ? customerSummary : recordOf(totals)
  return Object.entries(sums)
    .filter(([, value]) => typeof value === 'number')
    .slice(0, mostFigures)
    .map(([key, value]) => ({ ...named(key), value }))
}

const plain = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 2 })
const longestText = 180

export function valueText(value: unknown, type?: unknown): string {
  if (value === null || value === undefined || value === '') return '—'
  if (type === 'money') return currency(value)
  if (typeof value === 'number') return plain.format(value)
  return isDateOnly(value) ? formatIsoDate(value) : String(value).slice(0, longestText)
}
