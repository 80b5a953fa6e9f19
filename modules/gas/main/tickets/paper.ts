import { currency } from '../../../../common/money'
import { escapeHtml } from '../../../../common/text'
import { formatBusinessDateTime } from '../../../../main/frame/clock'
import { getSetting } from '../../../../main/frame/settings'
import { valueRowCss } from '../../../../main/printing/layout/styles'
import { thermalTextLabel } from '../../../../main/printing/receipt/elements'
import { orderStates } from '../../common/states'
import type { DeliveryItem, DeliveryOrderDetail } from '../records'

/*
 * What a driver carries: an order's ticket and the sheet of a whole round. Each row is an element of its own, in sections
 * that no page breaks apart; a printer that knows only text reads the same rows by their classes.
 */

export type Paper = { company?: string; width?: number }

export const usualPaper = (): Required<Paper> => ({
  company: getSetting('company_name') || 'QuorvoOnline',
  width: Number(getSetting('printer_width')) || 80,
})

export const text = escapeHtml
export const reais = (cents: number): string => currency(cents / 100).replace(/\u00a0/g, ' ')
export const moment = (at: string | null): string =>
  formatBusinessDateTime(at, { dateStyle: 'short', timeStyle: 'short' }) || '—'
export const stateOf = ({ status }: Pick<DeliveryOrderDetail, 'status'>): string => orderStates[status] ?? status

type Row = string | false | null | undefined

export const rows = (...found: Row[]): string => found.filter(Boolean).join('')
export const section = (...found: Row[]): string => `<section>${rows(...found)}</section>`
export const line = (content: string, name = ''): string =>
  `<div class="row${name && ` ${name}`}"><span>${content}</span></div>`
export const center = (content: string, name = ''): string =>
  `<div class="center${name && ` ${name}`}">${content}</div>`
/** Goods are no labels: without a separator of its own the row gets a colon on its way to the printer. */
export const pair = (label: string, amount: string, name = 'row'): string =>
  `<div class="${name}"><span>${label}${thermalTextLabel('', '')}</span><b>${amount}</b></div>`

export const nameOf = ({ quantity, name, variant_name }: DeliveryItem): string =>
  `${quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} × ${text(name)}${variant_name && ` · ${text(variant_name)}`}`

export const joined = (separator: string, ...parts: string[]): string => parts.filter(Boolean).join(separator)

/** Where the driver rings. */
export function addressRows({ customer }: DeliveryOrderDetail): string {
  const place = joined('/', customer.city, customer.state)
  const lines = [
    joined(', ', customer.address, customer.number),
    customer.complement,
    joined(' · ', customer.neighborhood, place),
    customer.zip_code && `CEP ${customer.zip_code}`,
  ]
  return rows(...lines.map(one => one && line(text(one), 'address')))
}

/** What is to be collected at the door, and the change that has to be in the car. */
export function paymentBox(order: DeliveryOrderDetail): string {
  const { status, payment_state, total_cents: total, change_for_cents: changeFor, change_cents: change } = order
  const cancelled = status === 'cancelled'
  const paid = payment_state === 'paid'
  const heading = cancelled
    ? 'CANCELADO — NÃO COBRAR'
    : paid
      ? 'PAGO — NÃO COBRAR NOVAMENTE'
      : `COBRAR DO CLIENTE: ${reais(total)}`
  const timing = order.payment_timing === 'now' ? 'Pagamento na hora' : 'Pagamento na entrega'
  const rest = cancelled
    ? line(`Motivo: ${text(order.cancel_reason)}`)
    : paid
      ? line(`Recebido ${moment(order.paid_at)}${change > 0 ? ` · Troco ${reais(change)}` : ''}`, 'small')
      : changeFor > total
        ? line(`<b>Levar troco: ${reais(changeFor - total)}</b> · para ${reais(changeFor)}`)
        : line('Sem troco solicitado')
  return `<section class="collect">${line(heading, 'strong')}${line(`${text(order.method_name)} · ${timing}`)}${rest}</section>`
}

export function paper(body: string, width: number): string {
  const narrow = width <= 58
  const page = narrow ? 58 : 80
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>Pedido de entrega</title>
<style>
@page { size: ${page}mm auto; margin: 2mm }
html { font-size: ${narrow ? 11 : 12}px }
body { width: ${page - 6}mm; margin: 0 auto; color: #000; background: #fff; font: 1rem/1.18 Arial, sans-serif; overflow-wrap: anywhere }
section { padding: 3px 0; border-bottom: 1px dashed #000; break-inside: avoid }
h1, h2 { margin: 0; font-size: 14px; text-align: center }
h2 { text-align: left }
.center { text-align: center }
${valueRowCss(':is(.row, .grand):has(> b)')}
.grand { font-size: 15px; font-weight: bold }
.strong { font-weight: bold }
.number { font-size: 14px; font-weight: bold }
.name { font-size: 13px; font-weight: bold }
.address { font-size: 13px; font-weight: bold }
.small { font-size: 10px }
.notes { white-space: pre-line }
.collect { margin: 4px 0; padding: 3px; border: 1px solid #000 }
.foot { padding-top: 3px; font-size: 9px }
</style>
</head>
<body data-thermal-report="delivery">
${body}
${center('NÃO É DOCUMENTO FISCAL', 'foot')}
</body>
</html>`
}
