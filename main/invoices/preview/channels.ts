/*
 * Offers two ways to preview a supplier's invoice to operators; fetching by key is also kept to
 * the owner or an administrator and passes the host guard.
 */
import { byOperator, byOwner, onHost } from '../../access/guards'
import { fetchIncomingPurchaseInvoice } from './fetch-by-key'
import { chooseIncomingPurchaseInvoice } from './preview'

export const invoicePreviewChannels = byOperator({
  'fiscal:purchase:preview': chooseIncomingPurchaseInvoice,
  'fiscal:purchase:fetch-by-key': byOwner(
    'buscar a NF-e pela chave',
    onHost('A busca da NF-e pela chave', fetchIncomingPurchaseInvoice),
  ),
})
