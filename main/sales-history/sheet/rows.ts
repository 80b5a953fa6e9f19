import { documentOf } from '../../../common/documents'
import { importedDateTime } from '../../../common/import-dates'
import { roundCurrency, soundAmount } from '../../../common/money'
import { digitsOf, normalizedImportHeader } from '../../../common/text'
import { parseImportNumber } from '../../catalog/import/reading/numbers'
import { businessDate } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'

/** Words in the titles of a list of sales, whichever program wrote it. */
export const saleTitles = [
  'venda',
  'numero',
  'data',
  'hora',
  'cliente',
  'cpf',
  'cnpj',
  'documento',
  'telefone',
  'whatsapp',
  'total',
  'valor',
  'subtotal',
  'desconto',
  'pagamento',
  'metodo',
  'status',
  'operador',
  'funcionario',
]

/** A sale as a row of a sheet tells it. */
export type SheetSale = {
  number: string
  total: number
  discount: number
  subtotal: number
  date: string
  time: string
  created_at: string
  /** The sheet says nothing of a day: a sale that is known already keeps its own. */
  isUndated: boolean
  customer_name: string
  customer_document: string
  customer_phone: string
  payment_method: string
  payment_status: string
  status: 'completed' | 'cancelled'
  operator_name: string
}

/** The sales of a sheet, in its order. Null for a row that is none. A day that the calendar does not have ends it all. */
export function* salesOfRows(rows: readonly Record<string, string>[]): Generator<void, (SheetSale | null)[]> {
  const seen = new Map<string, number>()
  const sales: (SheetSale | null)[] = []
  for (const row of rows) {
    sales.push(saleOfRow(row, seen))
    yield
  }
  return sales
}

function saleOfRow(row: Record<string, string>, seen: Map<string, number>): SheetSale | null {
  const first = (...names: string[]) => names.map(name => row[name]?.trim()).find(Boolean) ?? ''
  const amount = (...names: string[]) => soundAmount(roundCurrency(Math.max(0, parseImportNumber(first(...names)))))
  const total = amount('total', 'valor total', 'valor')
  if (!total) return null
  const discount = amount('desconto')
  const day = first('data', 'data da venda')
  const hour = first('hora')
  const rounded = importedDateTime(day || businessDate(), hour)
  // Without a format, a spreadsheet shows a moment as a number of days: what stands after its comma is the time.
  const [, whole, part] = /^(\d{5})[.,](\d*[1-9]\d*)$/.exec(day) ?? []
  const { date, time, iso } = whole ? importedDateTime(whole, hour || `0.${part}`) : rounded
  const sale = {
    total,
    discount,
    subtotal: Math.max(total, amount('subtotal', 'valor bruto') || roundCurrency(total + discount)),
    date,
    time,
    created_at: iso,
    isUndated: !day,
    customer_name: first('cliente', 'nome cliente').slice(0, 180),
    customer_document: documentOf(first('cpf cnpj', 'documento cliente')).slice(0, 20),
    customer_phone: digitsOf(first('telefone', 'whatsapp')).slice(0, 20),
    payment_method: codeOf(first('pagamento', 'forma de pagamento', 'metodo')) || 'importado',
    payment_status: first('status pagamento').toLowerCase().slice(0, 40) || 'approved',
    status: statusOf(first('status')),
    operator_name: first('operador', 'funcionario').slice(0, 120) || 'Importação',
  }
  const number =
    first('venda', 'numero', 'numero da venda').slice(0, 80) ||
    // Names that were given by the rounded day go on meaning the same sale.
    numberOfContent({ ...sale, date: rounded.date, time: rounded.time }, seen)
  return { number, ...sale }
}

const codeOf = (method: string) => method.toLowerCase().replace(/\s+/g, '_').slice(0, 80)

const statusOf = (text: string): SheetSale['status'] =>
  ['cancelado', 'cancelled', 'canceled'].includes(normalizedImportHeader(text)) ? 'cancelled' : 'completed'

/**
 * A sheet without numbers may be read in again. What a sale is, and how many equal ones stand before it, names it each
 * time anew; what may have become of it since does not.
 */
function numberOfContent(sale: Omit<SheetSale, 'number'>, seen: Map<string, number>): string {
  const { status: _, payment_status: __, created_at: ___, date, isUndated, ...lasting } = sale
  const content = sha256(JSON.stringify([isUndated ? '' : date, lasting])).slice(0, 16)
  const before = seen.get(content) ?? 0
  seen.set(content, before + 1)
  return `IMP-${content.toUpperCase()}${before ? `-${before + 1}` : ''}`
}
