/*
 * Turns a stored workshop order into HTML and sends that to the configured printer or into a PDF.
 * Both ways out look the order up with knownOrder and pass its row to orderHtml, which unpacks the
 * checklist and item columns, builds the cards and leaves the page around them to orderSheet. The
 * kind of paper is chosen by the caller and decides how the items are laid out and whether the
 * table styles go along.
 */
import type { Fields } from '../../../../../common/fields'
import { currency } from '../../../../../common/money'
import { phoneText, escapeHtml as text } from '../../../../../common/text'
import { letterhead } from '../../../../../main/company/letterhead'
import { thermalLayoutConfig } from '../../../../../main/printing/layout/layout'
import {
  card,
  checkRow,
  itemRows,
  orDash,
  orderSheet,
  pair,
  quantityText,
  row,
  wide,
} from '../../../../../main/printing/page/order-sheet'
import { type SavedPdf, saveHtmlAsPdf } from '../../../../../main/printing/page/pdf'
import { printConfiguredThermalDocument } from '../../../../../main/printing/pipeline/print'
import type { PrintResult } from '../../../../../main/printing/types'
import { plateText } from '../../../common/plate'
import { checklistOf, type OrderItem, orderItems, orderLineTotal, orderStatusText } from '../../../common/workshop'
import type { WorkshopOrderRow } from '../../records'
import { knownOrder } from './list'

type Paper = 'sheet' | 'roll'

/**
 * Whatever is not marked as a service is labelled a part, an item without a type included.
 */
const kindOf = ({ type }: OrderItem) => (type === 'service' ? 'Mão de obra / serviço' : 'Peça / material')

/** On a sheet each figure has its column; a roll is too narrow for five. */
const itemLines: Record<Paper, (items: readonly OrderItem[]) => string> = {
  // An empty list joins to an empty text, which is falsy, so the row that spans all five columns
  // takes its place.
  sheet: items =>
    `<table><thead><tr><th>#</th><th>PEÇAS E SERVIÇOS</th><th>QTD.</th><th>UNITÁRIO</th><th>TOTAL</th></tr></thead><tbody>${
      items
        .map((item, at) => {
          const cells = [
            String(at + 1),
            `<b>${text(item.description)}</b><small>${kindOf(item)}</small>`,
            quantityText(item.quantity),
            currency(item.unitPrice),
            currency(orderLineTotal(item)),
          ]
          return `<tr>${cells.map(cell => `<td>${cell}</td>`).join('')}</tr>`
        })
        .join('') || '<tr><td colspan="5">Nenhum item lançado.</td></tr>'
    }</tbody></table>`,
  // Kind, quantity and unit price share one text here, while the line total is handed over apart,
  // so that it can stand out from them.
  roll: items =>
    items
      .map((item, at) =>
        itemRows(
          at,
          item.description,
          currency(orderLineTotal(item)),
          `${kindOf(item)} • ${quantityText(item.quantity)} × ${currency(item.unitPrice)}`,
        ),
      )
      .join('') || row('Nenhum item lançado.'),
}

/**
 * Numbers and descriptions, the first two columns, align left and the figures right. The
 * description takes the width that is left and alone may wrap, so long texts never break a figure.
 * No row is split between two pages.
 */
const columns = `table { width: 100%; border-collapse: collapse }
th, td { padding: 4px 6px; border-bottom: 1px solid #ccc; text-align: right; vertical-align: top; white-space: nowrap }
th { font-size: 10px }
th:nth-child(-n + 2), td:nth-child(-n + 2) { text-align: left }
th:nth-child(2), td:nth-child(2) { width: 100%; white-space: normal }
td small { display: block; font-size: 10px }
tr { break-inside: avoid }
`

/** What shop and customer sign when the vehicle is left, and take home when it is fetched. */
export function orderHtml(order: WorkshopOrderRow, paper: Paper): string {
  // Groups digits the Brazilian way: 45000 with 'km' gives "45.000 km". A zero is printed as "0
  // km", not as a dash.
  const whole = (figure: number, unit: string) => `${figure.toLocaleString('pt-BR')} ${unit}`
  const checklist = checklistOf(order.checklist_json)
  // Without checklist entries the array holds false in that place, so orderSheet has to pass over
  // such a value.
  const body = [
    card(
      'CLIENTE',
      row(text(order.customer_name) || 'Consumidor', 'strong'),
      row(text(phoneText(order.customer_phone))),
    ),
    card(
      'VEÍCULO',
      pair(text(order.vehicle_description) || 'Não informado', plateText(order.plate), 'row strong'),
      pair('Quilometragem', whole(order.mileage, 'km')),
      pair('Combustível', orDash(order.fuel_level)),
    ),
    wide(
      'RELATO E DIAGNÓSTICO',
      row(`<b>Relato:</b> ${orDash(order.reported_issue)}`),
      row(`<b>Diagnóstico:</b> ${orDash(order.diagnosis)}`),
    ),
    checklist.length > 0 && wide('CHECKLIST DE ENTRADA', ...checklist.map(checkRow)),
    wide(
      // The columns of a sheet have names of their own.
      paper === 'roll' ? 'PEÇAS E SERVIÇOS' : '',
      itemLines[paper](orderItems(order.items_json)),
      pair('Subtotal', currency(order.subtotal)),
      pair('Desconto', currency(order.discount)),
      pair('Total', currency(order.total), 'grand'),
    ),
    card(
      'EXECUÇÃO',
      pair('Mecânico', orDash(order.mechanic_name)),
      pair('Box', orDash(order.workshop_box)),
      pair('Tempo previsto', whole(order.estimated_minutes, 'min')),
    ),
    card(
      'PRÓXIMA MANUTENÇÃO',
      pair('Data', orDash(order.next_service_date)),
      pair('Quilometragem', whole(order.next_service_mileage, 'km')),
      pair('Garantia do serviço', whole(order.service_warranty_days, 'dias')),
    ),
  ]
  // An empty status reads as 'checkin', the same default that saving gives.
  return orderSheet({
    number: order.order_number,
    standing: orderStatusText(order.status || 'checkin'),
    company: letterhead('QuorvoOnline Autopeças'),
    body,
    signers: ['Responsável pela loja', 'Cliente / responsável pelo veículo'],
    css: paper === 'sheet' ? columns : '',
  })
}

/**
 * The layout setting is read at each call, so a change of paper counts from the next print on.
 */
export const printOrder = (request: Fields): Promise<PrintResult> =>
  printConfiguredThermalDocument(orderHtml(knownOrder(request), thermalLayoutConfig().isSheet ? 'sheet' : 'roll'), {
    silent: false,
  })

export function saveOrderPdf(request: Fields): Promise<SavedPdf> {
  const order = knownOrder(request)
  // Each run of characters other than plain letters and digits becomes one hyphen, accented
  // letters included: "José da Silva" gives "Jos-da-Silva". Only an empty name becomes 'cliente'.
  const customer = order.customer_name.replace(/[^a-z\d]+/gi, '-') || 'cliente'
  // A PDF is laid out as a sheet, whatever paper the printer is set to.
  return saveHtmlAsPdf(orderHtml(order, 'sheet'), `${order.order_number}-${customer}.pdf`)
}
