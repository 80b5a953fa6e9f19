import './run.css'
import { ArrowUpRight, ReceiptText } from 'lucide-react'
import { type Fields, idOf, numberOf } from '../../../common/fields'
import type { ReportColumn } from '../../../common/reports/result'
import { useLeads } from '../../dashboard/Way'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Tag } from '../../shell/kit/figures/Tag'
import { useFollow } from '../frame/use-follow'
import { formatReportValue } from './values'

type Way = { route: string; title: string }

/** The record that a name stands for. */
const ways: Record<string, (row: Fields) => Way | undefined> = {
  product_name: toProduct,
  group_key: toProduct,
  supplier_name: row =>
    idOf(row.supplier_id)
      ? { route: `/fornecedores?detail=${idOf(row.supplier_id)}`, title: 'Abrir fornecedores' }
      : undefined,
  customer_name: row =>
    idOf(row.customer_id) ? { route: `/clientes?detail=${idOf(row.customer_id)}`, title: 'Abrir clientes' } : undefined,
}

function toProduct(row: Fields): Way | undefined {
  const id = idOf(row.product_id)
  return id ? { route: `/produtos?edit=${id}`, title: 'Abrir cadastro do produto' } : undefined
}

/** How good or bad a figure is, where that can be said. */
const tones: Record<string, (value: number) => string | undefined> = {
  margin_percent: value => (value >= 30 ? 'gain' : value >= 15 ? 'waits' : 'loss'),
  gross_profit: value => (value < 0 ? 'loss' : 'gain'),
  stock_display: stock => (stock < 0 ? 'loss' : stock === 0 ? 'waits' : undefined),
}

/** One cell of a result: its value, or the way to the record that it names. */
export function ReportCell({ row, column: { key, type } }: { row: Fields; column: ReportColumn }) {
  const leads = useLeads()
  const follow = useFollow()
  if (key === 'actions') return <RowWays of={row} />
  const text = formatReportValue(row[key], type)
  if (key === 'stock_status') return <Tag type={text === 'Normal' ? undefined : 'warning'}>{text}</Tag>
  if (Object.hasOwn(tones, key))
    return <b className={tones[key]!(numberOf(row[key === 'stock_display' ? 'stock' : key]))}>{text}</b>
  if (key === 'revenue') return <b>{text}</b>
  if (type === 'date') return <span className="moment">{text}</span>
  if (key === 'operator_name') return <span className="seller">{text}</span>
  // It is the widest of all, and the least read.
  if (key === 'number') return <small className="long-number">{text}</small>
  const way = Object.hasOwn(ways, key) ? ways[key]!(row) : undefined
  if (!way || !leads(way.route)) return <Unbroken>{text}</Unbroken>
  return (
    <button type="button" className="way" title={way.title} onClick={() => follow(way.route)}>
      {text}
    </button>
  )
}

const longNumber = /(\b[A-Z]*\d{12,}\b)/

/** The number of a sale or of a note is compared with another one: it stays in one line, whatever stands around it. */
const Unbroken = ({ children: text }: { children: string }) =>
  longNumber.test(text)
    ? text.split(longNumber).map((part, at) =>
        at % 2 ? (
          <span key={part} className="long-number">
            {part}
          </span>
        ) : (
          part
        ),
      )
    : text

/** To the product or the supplier of a row, and to the last sale that it counts. */
function RowWays({ of: row }: { of: Fields }) {
  const leads = useLeads()
  const follow = useFollow()
  const record = (toProduct(row) ?? ways.supplier_name!(row))?.route
  const sale = idOf(row.latest_sale_id) ? `/vendas?sale=${idOf(row.latest_sale_id)}` : undefined
  const shown = [record, sale].filter(route => route && leads(route))
  if (!shown.length) return '—'
  return (
    <span className="row-ways">
      {shown.includes(record) && (
        <IconButton icon={ArrowUpRight} label="Ver cadastro" onClick={() => follow(record!)} />
      )}
      {shown.includes(sale) && <IconButton icon={ReceiptText} label="Venda" onClick={() => follow(sale!)} />}
    </span>
  )
}
