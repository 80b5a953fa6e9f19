/*
 * Prints a remote order's ticket on the kitchen's printers or, where none is set up, on the
 * printer for receipts. The `skipped` of printKitchenOrder decides between the two routes. An
 * answer means that Windows took the print; otherwise the call throws.
 */
import type { Fields } from '../../common/fields'
import { getSetting } from '../frame/settings'
import { printConfiguredThermalDocument } from '../printing/pipeline/print'
import { kitchenOrderData } from './order'
import { type KitchenPrintResult, printKitchenOrder } from './print-order'
import { kitchenSettings } from './settings'
import { kitchenTicketHtml } from './ticket'

type Ticket = { order: Fields; source: string; printerSlot?: string }
type Printed = Pick<KitchenPrintResult, 'ok' | 'skipped' | 'printers' | 'results'> & { acceptedByWindows: true } & (
    | { route: 'kitchen'; jobs: KitchenPrintResult['jobs'] }
    | { route: 'receipt_printer'; printerName: string; spoolJobId: number | null }
  )

const kept = 'O pedido foi salvo e continua disponível para reimpressão.'

/** The ticket of an order that came from a phone: nobody stands here, so it says when no printer took it. */
export async function printRemoteTableOrderTicket({ order, source, printerSlot }: Ticket): Promise<Printed> {
  // requirePrinter is not passed, so a missing printer comes back as skipped. A printer that fails
  // throws instead, and the receipt printer is not tried.
  const kitchen = await printKitchenOrder({ order, source, printerSlot })
  if (!kitchen.skipped) {
    // One printer without confirmation is enough to fail, even if the other took its ticket.
    if (!kitchen.results.every(({ acceptedByWindows }) => acceptedByWindows))
      throw new Error(`O Windows não confirmou o pedido na fila da impressora de cozinha. ${kept}`)
    return { ...kitchen, acceptedByWindows: true, route: 'kitchen' }
  }
  // The width is that of the receipt roll, while the number of copies stays the kitchen's.
  const width = getSetting('printer_width') === '58' ? '58' : '80'
  const html = kitchenTicketHtml(kitchenOrderData({ order, source }), width)
  const print = await printConfiguredThermalDocument(html, { silent: true, copies: kitchenSettings().copies })
  if (!print.acceptedByWindows) throw new Error(`O Windows não confirmou o pedido na impressora principal. ${kept}`)
  const printerName = print.printerName || getSetting('printer_name') || 'Padrão do Windows'
  return {
    ...{ ok: true, skipped: false, printers: [printerName], results: [print] },
    ...{ acceptedByWindows: true, route: 'receipt_printer', printerName, spoolJobId: print.spoolJobId ?? null },
  }
}
