import { byOwnerOnHost } from '../../access/guards'
import { importIncomingInvoice } from './import'

export const invoiceEntryChannels = {
  'fiscal:purchase:import': byOwnerOnHost('A importação da nota de entrada e o estoque', importIncomingInvoice),
}
