import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { addDaysDate, businessDate } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import { productNamed } from '../named'
import { oldAccountsSheet } from './old-accounts'
import { paperInvoiceXml, photographInvoice } from './paper-invoice'
import { payableSlipPdf } from './payable-slip'
import { supplierInvoices } from './supplier-invoices'

const barcodeOf = (name: string): string => productNamed(name).barcode!

/**
 * Where people look for files: a bill by mail, three suppliers' invoices, photos of one that came on paper with the file
 * that follows it a day later, and the accounts of the shop's former program.
 */
export async function leaveFilesToTry(): Promise<void> {
  const leave = (name: string, content: Uint8Array | string) =>
    writeFileSync(join(state.desktop.folder('documents'), name), content)
  const slip = {
    supplier: 'Embalagens Papagaio Ltda',
    supplierDocument: '12.345.678/0001-95',
    amount: 486.4,
    dueDate: addDaysDate(9),
    documentNumber: '4821-7',
  }
  leave('boleto.pdf', payableSlipPdf(slip))
  for (const { name, xml } of supplierInvoices({ barcodeOf, day: addDaysDate })) leave(name, xml)
  const paperFrom = `${addDaysDate(0)}T07:10:00-03:00`
  // While the weeks before kept this process busy, its browser may have counted as stuck: a moment later there is another.
  // All the rest is there without photos, too.
  const take = () => photographInvoice(state.desktop, paperFrom)
  const taken = take().catch(() => pause(1000).then(take))
  const photos = await Promise.race([taken, pause(30_000, [])]).catch(() => [])
  for (const [at, photo] of photos.entries()) leave(`nota-de-papel-foto-${at + 1}.jpg`, photo)
  leave('nota-de-papel-xml-do-dia-seguinte.xml', paperInvoiceXml(paperFrom))
  leave('contas-do-programa-antigo.xlsx', await oldAccountsSheet(businessDate()))
}
