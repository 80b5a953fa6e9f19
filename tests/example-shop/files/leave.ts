import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { addDaysDate, businessDate } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import { oldAccountsSheet } from './old-accounts'
import { payableSlipPdf } from './payable-slip'
import { supplierInvoices } from './supplier-invoices'

const barcodeOf = (name: string): string =>
  state.db.prepare<[string], string>("SELECT barcode FROM products WHERE name LIKE ? || '%' LIMIT 1").pluck().get(name)!

/** A bill by mail, three suppliers' invoices and the accounts of the shop's former program, where people look for files. */
export async function leaveFilesToTry(): Promise<void> {
  const leave = (name: string, content: Buffer | string) =>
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
  leave('contas-do-programa-antigo.xlsx', await oldAccountsSheet(businessDate()))
}
