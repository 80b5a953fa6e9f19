import type { Fields } from '../../../../common/fields'
import { isDelivered } from '../../../../main/printing/delivered'
import { applyThermalPrintLayout } from '../../../../main/printing/layout/inject'
import { printConfiguredThermalDocument } from '../../../../main/printing/pipeline/print'
import { paperSettings } from '../../../../main/printing/settings'
import { deliveryOrder } from '../orders/read'
import { deliveryRoute } from '../routes/dispatch'
import { usualPaper } from './paper'
import { routeHtml } from './route-sheet'
import { receiptHtml } from './ticket'

/** On the receipt printer, or into a file where there is none. The order stands whatever becomes of the paper. */
async function print(html: string): Promise<{ ok: true; savedAs: string }> {
  const result = await printConfiguredThermalDocument(applyThermalPrintLayout(html), {
    silent: paperSettings().silentPrint,
    copies: 1,
    paperWidthMm: usualPaper().width,
    conferencePrint: true,
  })
  if (!isDelivered(result))
    throw new Error(
      'O Windows não confirmou a impressão. Confira a impressora em Equipamentos e use Reimprimir. O pedido permanece salvo.',
    )
  return { ok: true, savedAs: result.filePath ? result.printerName : '' }
}

export const printOrder = ({ id, copy }: Fields) =>
  print(receiptHtml(deliveryOrder(id), { copy: copy === 'customer' ? 'customer' : 'driver' }))

export const printRoute = ({ id }: Fields) => print(routeHtml(deliveryRoute(id)))
