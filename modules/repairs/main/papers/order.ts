import { currency } from '../../../../common/money'
import { escapeHtml as text } from '../../../../common/text'
import { formatBusinessDateTime, now } from '../../../../main/frame/clock'
import { promisedText } from '../../common/promised'
import { statusLabel } from '../../common/states'
import type { RepairItem, RepairOrder } from '../records'
import type { Company } from './company'

/*
 * What the customer takes home when the device is left and when it is fetched. Its rows carry the names that a printer
 * without pictures reads, so it comes out of every receipt printer.
 */

const joined = (separator: string, ...parts: string[]) => parts.filter(Boolean).map(text).join(separator)
const orDash = (value: string) => text(value) || '—'

const heading = (title: string) => `<h2>${title}</h2>`
const row = (content: string, name = '') => `<div class="row${name && ` ${name}`}"><span>${content}</span></div>`
const pair = (label: string, value: string, name = 'row') =>
  `<div class="${name}"><span>${label}</span><b>${value}</b></div>`
const card = (title: string, ...rows: string[]) =>
  `<section class="card">${heading(title)}${rows.filter(Boolean).join('')}</section>`
const wide = (title: string, ...rows: string[]) => card(title, ...rows).replace('"card"', '"card wide"')

const quantities = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 })

const itemRow = (item: RepairItem, at: number) =>
  pair(`${at + 1}. ${text(item.description)}`, currency(item.total), 'row item') +
  row(
    `${item.item_type === 'service' ? 'Serviço / mão de obra' : 'Peça / material'} • ${quantities.format(item.quantity)} × ${currency(item.unit_price)}`,
    'small',
  )

export function orderHtml(order: RepairOrder, company: Company): string {
  const device = joined(' • ', order.device_type, order.brand, order.model, order.color)
  const body = [
    `<section class="wide"><h1>${text(company.name) || 'Assistência Técnica'}</h1>`,
    company.document && `<div class="center">${text(company.document)}</div>`,
    `<div class="center">${joined(' • ', company.phone, company.address)}</div>`,
    pair('ORDEM DE SERVIÇO', text(order.order_number), 'row number'),
    pair('Situação', text(statusLabel(order.status))),
    '</section>',
    card(
      'CLIENTE',
      row(text(order.customer_name), 'strong'),
      row(joined(' • ', order.customer_phone, order.customer_document)),
    ),
    card('APARELHO', row(device || 'Não informado', 'strong'), row(`IMEI / série: ${orDash(order.imei_serial)}`)),
    wide(
      'DEFEITO RELATADO E ESTADO DE ENTRADA',
      row(`<b>Relato:</b> ${orDash(order.reported_defect)}`),
      row(`<b>Condição:</b> ${orDash(order.device_condition)}`),
      row(`<b>Acessórios:</b> ${orDash(order.accessories)}`),
    ),
    order.checklist.length > 0 &&
      wide(
        'CHECKLIST DE ENTRADA',
        ...order.checklist.map(({ label, checked }) =>
          row(`${checked ? '✓' : '○'} ${text(label)}`, checked ? 'check strong' : 'check'),
        ),
      ),
    wide(
      'DIAGNÓSTICO E SOLUÇÃO',
      row(`<b>Diagnóstico:</b> ${text(order.diagnosis) || 'Aguardando análise'}`),
      row(`<b>Serviço executado:</b> ${orDash(order.solution)}`),
    ),
    wide(
      'PEÇAS E SERVIÇOS',
      order.items.map(itemRow).join('') || row('Nenhum item lançado.'),
      pair('Subtotal', currency(order.subtotal)),
      pair('Desconto', currency(order.discount)),
      pair('TOTAL', currency(order.total), 'grand'),
    ),
    card(
      'ATENDIMENTO',
      pair('Técnico', orDash(order.technician_name)),
      pair('Previsão', orDash(promisedText(order.estimated_delivery_at))),
    ),
    card(
      'GARANTIA',
      pair('Prazo do serviço', `${order.warranty_days} dias`),
      row('A garantia cobre o serviço e as peças descritas, observadas as condições registradas nesta OS.', 'small'),
    ),
    '<section class="signatures wide"><div class="center">Responsável pela assistência</div><div class="center">Cliente / responsável pelo aparelho</div></section>',
    `<div class="center wide small">Documento gerado pelo QuorvoOnline • ${formatBusinessDateTime(now())}</div>`,
  ]
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>${text(order.order_number)}</title>
<style>
@page { margin: 8mm }
body { display: grid; grid-template-columns: 1fr 1fr; gap: 8px; margin: 0; color: #000; background: #fff; font: 12px/1.35 Arial, sans-serif; overflow-wrap: anywhere }
h1 { margin: 0; font-size: 17px; text-align: center }
h2 { margin: 0 0 4px; font-size: 10px }
.wide { grid-column: 1 / -1 }
.card { padding: 6px 8px; border: 1px solid #777; border-radius: 4px; break-inside: avoid }
.center { text-align: center }
.row, .grand { display: flex; justify-content: space-between; gap: 8px }
.row > b, .grand > b { white-space: nowrap }
.row > span { white-space: pre-line }
.grand { margin-top: 4px; padding-top: 4px; border-top: 1px solid; font-size: 15px; font-weight: bold }
.number { margin-top: 6px; font-size: 14px }
.item { margin-top: 3px }
.strong { font-weight: bold }
.small { font-size: 10px }
.signatures { display: grid; grid-template-columns: 1fr 1fr; gap: 24px; margin-top: 34px }
.signatures > div { padding-top: 4px; border-top: 1px solid }
@media (max-width: 499px) {
  body, .signatures { grid-template-columns: 1fr }
  .signatures > div + div { margin-top: 24px }
}
</style>
</head>
<body data-thermal-report="repair">
${body.filter(Boolean).join('\n')}
</body>
</html>`
}
