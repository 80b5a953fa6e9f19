/*
 * Draws the report of a period as one complete HTML page with its own styles, so it needs nothing
 * else to be printed or saved. Four cards show the totals worked out beforehand, and below them
 * each order becomes a table row. Free text is escaped before it is put into the markup.
 */
import { currency } from '../../../../common/money'
import { escapeHtml as text } from '../../../../common/text'
import { formatBusinessDateTime, now } from '../../../../main/frame/clock'
import { isCharged, statusLabel } from '../../common/states'
import type { RepairReport, ReportedOrder } from '../records'
import type { Company } from './company'

/**
 * The stylesheet's grid has four columns, one for each of these pairs; a fifth would wrap onto a
 * second row.
 */
const cards = ({ totals }: RepairReport): [string, string][] => [
  ['ORDENS', String(totals.orders)],
  ['EM ABERTO', String(totals.open)],
  ['COBRADO', currency(totals.billed)],
  ['A COBRAR', currency(totals.pending)],
]

/**
 * Both texts go in as markup, so the caller escapes them first. An empty second text leaves out
 * the small line altogether.
 */
const two = (first: string, second: string) => `${first}${second && `<small>${second}</small>`}`

/**
 * A sale still linked to the order comes first, as its number can be shown. An order that counts
 * as charged without such a link is just "Pago".
 */
const chargeOf = (order: ReportedOrder): string =>
  order.sale_id ? `Venda #${order.sale_id}` : isCharged(order) ? 'Pago' : 'Pendente'

function line(order: ReportedOrder): string {
  // Blank parts are dropped before joining, so no bullet stands beside nothing.
  const device = [order.device_type, order.brand, order.model].filter(Boolean).map(text).join(' • ')
  const returned = order.returned_total ? `Devolvido: ${currency(order.returned_total)}` : ''
  const created = formatBusinessDateTime(order.created_at, { timeStyle: 'short' })
  // These cells follow the order of the headings in reportHtml. The net total counts even when it
  // is zero: an order of 70 that was paid back in full shows 0 with "Devolvido" 70 beneath, and
  // only a missing net total falls back to 70.
  const cells = [
    two(text(order.order_number), created),
    two(text(order.customer_name), device),
    text(statusLabel(order.status)),
    two(currency(order.net_total ?? order.total), returned),
    chargeOf(order),
  ]
  return `<tr>${cells.map(cell => `<td>${cell}</td>`).join('')}</tr>`
}

/** For an office printer: five columns don't fit a receipt. */
export function reportHtml(report: RepairReport, company: Company): string {
  const { from, to, rows } = report
  // The row for an empty period spans five columns, so its colspan changes along with this list.
  const head = ['OS / DATA', 'CLIENTE / APARELHO', 'STATUS', 'TOTAL', 'COBRANÇA']
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>Relatório da assistência</title>
<style>
@page { size: A4 landscape; margin: 10mm }
body { margin: 0; color: #111; background: #fff; font: 12px/1.35 Arial, sans-serif }
header { display: flex; justify-content: space-between; align-items: end }
h1 { margin: 0; font-size: 20px }
small { display: block; color: #555; font-size: 10px }
.cards { display: grid; grid-template-columns: repeat(4, 1fr); gap: 8px; margin: 12px 0 }
.cards > div { padding: 8px; border: 1px solid #999; border-radius: 4px }
.cards b { font-size: 16px }
table { width: 100%; border-collapse: collapse }
th, td { padding: 5px 6px; border-bottom: 1px solid #ccc; text-align: left; vertical-align: top }
tr { break-inside: avoid }
footer { margin-top: 10px; color: #555; font-size: 10px }
</style>
</head>
<body>
<header><div><small>QUORVOONLINE • ASSISTÊNCIA TÉCNICA</small><h1>${text(company.name) || 'Relatório da assistência'}</h1></div>
<b>${text(from) || 'Início'} até ${text(to) || 'Hoje'}</b></header>
<div class="cards">${cards(report)
    .map(([name, value]) => `<div><small>${name}</small><b>${value}</b></div>`)
    .join('')}</div>
<table><thead><tr>${head.map(name => `<th>${name}</th>`).join('')}</tr></thead>
<tbody>${rows.map(line).join('') || '<tr><td colspan="5">Nenhuma ordem no período.</td></tr>'}</tbody></table>
<footer>Gerado pelo QuorvoOnline em ${formatBusinessDateTime(now())}</footer>
</body>
</html>`
}
