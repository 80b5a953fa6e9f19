/*
 * Prints a table's bill on request from a phone and reports how it went. The request is resolved
 * to a table with open items, a page is built from the stored rows, and the print result decides
 * whether the bill is noted on the table and written to the audit log. It has its own page and
 * style, and shares only the frame and a few helpers with the till's bill.
 */
import { type Fields, textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { dishName } from '../../../common/selling/kitchen'
import { escapeHtml } from '../../../common/text'
import { productById } from '../../catalog/product-rows'
import { audit } from '../../frame/audit'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { applyThermalPrintLayout } from '../../printing/layout/inject'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import { paperSettings } from '../../printing/settings'
import type { PrintResult } from '../../printing/types'
import { openItems, paidAhead, unlinkedPartials } from '../open-bill'
import { namedTable } from '../phone/named-table'
import type { RestaurantTable } from '../types'
import { billOf } from './note-bill'
import { paperOf, quantityOf, shopName } from './page'

export type ConferencePrint = {
  ok: true
  printed: true
  tableId: number
  tableName: string
  /**
   * Open rows on the table, not the sum of their quantities.
   */
  itemCount: number
  printerName: string
  deliveryMode: 'escpos' | 'windows_driver'
  result: PrintResult
}

/** A waiter's phone asks for a table's bill on paper. Nobody stands at the till, so only a printer that took it counts. */
export async function printTableConferenceRemoteR2510(payload: Fields): Promise<ConferencePrint> {
  // The blank name stands after the spread, so it replaces whatever name the phone sent along.
  const table = namedTable({ ...payload, tableName: '' })
  if (!table) throw new Error('Mesa não encontrada no Host para imprimir a conferência.')
  const itemCount = openItems(table.id).length
  if (!itemCount) throw new Error('Esta mesa ainda não possui produtos para imprimir.')
  const requestedBy = textOf(payload.requestedBy) || 'Aplicativo Android'
  // These settings are read before printing, together with the printer's name, which serves as a
  // fallback if the result does not name one.
  const { silentPrint: silent, printerWidth } = paperSettings()
  const chosen = getSetting('printer_name')
  // Taken before the print is awaited, so it holds the table's revision as it was when the bill
  // was made. If an order arrives while the paper is printing, the note still carries the older
  // revision and does not cover that order.
  const noteBill = billOf(table)
  const result = await printConfiguredThermalDocument(applyThermalPrintLayout(billHtml(table, requestedBy)), {
    silent,
    copies: Number(getSetting('printer_copies')),
    paperWidthMm: Number(printerWidth) <= 60 ? 58 : 80,
  })
  // A finished call is not enough: without this confirmation the method throws, and neither the
  // note on the table nor the audit entry is written.
  if (!result.acceptedByWindows)
    throw new Error('O Windows não confirmou a entrada da conferência na fila de impressão.')
  noteBill()
  const printerName = result.printerName || chosen
  // No operator is behind this entry, hence the null; who asked is kept in the details instead.
  audit(null, 'table.remote_conference_print', {
    ...{ tableId: table.id, tableCode: table.code, requestedBy, printerName },
    ...{ spoolJobId: result.spoolJobId ?? null, acceptedByWindows: true },
  })
  // The table's code stands in for an empty name. The printer's name falls back twice: from the
  // result to the setting, then to a general label.
  return {
    ...{ ok: true, printed: true, tableId: table.id, tableName: table.name || table.code, itemCount },
    printerName: printerName || 'Padrão do Windows',
    deliveryMode: result.rawEscPos ? 'escpos' : 'windows_driver',
    result,
  }
}

/** What the waiter brings to the table: unlike the till's own paper it has the service on it. */
function billHtml(table: RestaurantTable, requestedBy: string): string {
  const items = openItems(table.id)
  const partials = unlinkedPartials(table.id)
  // Rounded once after adding up, so binary fractions from the single lines do not reach the
  // paper.
  const consumed = roundCurrency(items.reduce((sum, { total }) => sum + total, 0))
  const service = table.service_charge_amount
  // With 134.30 consumed, a service of 13.43 and 100.00 paid ahead, 47.73 is due. If more was paid
  // than is owed, the result stops at zero and does not go negative.
  const due = Math.max(0, roundCurrency(consumed + service - paidAhead(partials)))
  // Only the label is escaped here; values are expected to be formatted amounts. The extra class
  // brings its own leading space because it is appended directly to "row".
  const pair = (label: string, value: string, name = '') =>
    `<div class="row${name}"><span>${escapeHtml(label)}</span><b>${value}</b></div>`
  // The totals element is opened and closed by separate blocks so that the payments can be spread
  // in between. Without a service charge its row is false and is dropped by the frame.
  const body = [
    `<div class="company">${escapeHtml(shopName())}</div>`,
    `<div class="head">CONFERÊNCIA • ${escapeHtml(table.name || table.code || table.id)}</div>`,
    '<div class="center">MESA / COMANDA • NÃO É DOCUMENTO FISCAL</div>',
    `<div class="center">Solicitado por ${escapeHtml(requestedBy)}<br>${formatBusinessDateTime(now())}</div>`,
    ...items.map(item => {
      const notes = textOf(item.notes)
      const dish = dishName(item.item_name || 'Produto', item, productById(item.product_id ?? 0))
      // Notes follow the price only when there are some, for example "2 × R$ 64,90 • sem cebola".
      // They are typed text and are escaped before they join the markup.
      const ordered = `${quantityOf(item.quantity)} × ${currency(item.unit_price)}${notes && ` • ${escapeHtml(notes)}`}`
      return `<div class="row item"><div><b>${escapeHtml(dish)}</b><small>${ordered}</small></div><b>${currency(item.total)}</b></div>`
    }),
    '<div class="totals">',
    pair('Subtotal', currency(consumed)),
    service > 0 && pair('Serviço', `+ ${currency(service)}`),
    ...partials.map(({ payer_name, method_name, method_code, amount }) =>
      pair(textOf(payer_name) || textOf(method_name) || textOf(method_code) || 'Pagamento', `- ${currency(amount)}`),
    ),
    pair('A CONFERIR', currency(due), ' grand'),
    '</div>',
    '<div class="footer">Confira os itens antes do pagamento.<br>QuorvoOnline</div>',
  ]
  return paperOf(body, style)
}

/**
 * The last child of a row neither shrinks nor wraps, which keeps amounts whole while the text
 * beside them breaks.
 */
const style = `
@page { size: 80mm auto; margin: 1.5mm }
* { box-sizing: border-box }
body { margin: 0; color: #000; background: #fff; font: bold 9.4px/1.2 Arial, Helvetica, sans-serif }
.company { font-size: 13px; font-weight: 900; text-align: center; overflow-wrap: anywhere }
.head { margin: 3px 0; padding: 2px 0; border: solid; border-width: 2px 0 1px; font-size: 14px; font-weight: 800; text-align: center }
.center, .footer { font-size: 9.4px; text-align: center }
.row { display: flex; justify-content: space-between; gap: 6px; padding: 2px 0; font-size: 9.4px; overflow-wrap: anywhere }
.row > :last-child { flex: none; white-space: nowrap }
.item { border-bottom: 1px dotted; break-inside: avoid }
small { display: block; font-size: 8.4px }
.totals { margin-top: 4px; border-top: 2px solid }
.grand { font-size: 15px; font-weight: 900 }
.footer { margin-top: 4px; padding-top: 3px; border-top: 1px dashed; font-size: 8px }`
