import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { addDaysDate, businessDate } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import { oldAccountsSheet } from './old-accounts'
import { payableSlipPdf } from './payable-slip'

/** A bill by mail and the accounts of the shop's former program, in the folder where people look for their files. */
export async function leaveFilesToTry(): Promise<void> {
  const leave = (name: string, content: Buffer) => writeFileSync(join(state.desktop.folder('documents'), name), content)
  const slip = {
    supplier: 'Embalagens Papagaio Ltda',
    supplierDocument: '12.345.678/0001-95',
    amount: 486.4,
    dueDate: addDaysDate(9),
    documentNumber: '4821-7',
  }
  leave('boleto.pdf', payableSlipPdf(slip))
  leave('contas-do-programa-antigo.xlsx', await oldAccountsSheet(businessDate()))
}
