/*
 * Takes one stored invoice back at a user's request and reports what became of it. Lookup and PIN
 * come first, so a refusal there leaves the stock and the books untouched; the removal and its
 * audit entry then share one transaction. Photos, catalog notices and finance notices follow only
 * after the commit. What the transaction returns feeds these later steps and the answer.
 */
import { idOf, textOf } from '../../../common/fields'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import { afterCatalogChange } from '../../catalog/after-change'
import type { purchaseInvoices } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { financeChanged } from '../../finance/ledger/changed'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { removeStoredPhotos } from '../photos/remove-stored'
import { removeIncomingInvoiceForReplacement } from './remove'

type InvoiceDeletion = { id?: unknown; pin?: unknown; reason?: unknown }

type Invoice = Pick<RowOf<typeof purchaseInvoices>, 'id' | 'purchase_id' | 'access_key'>

/** Removes an invoice with everything that it did, once an owner or administrator has agreed to it. */
export function removeStoredInvoice({ id, pin, reason }: InvoiceDeletion) {
  const invoice = statement<Invoice>(
    state.db,
    'SELECT id, purchase_id, access_key FROM purchase_invoices WHERE id = ?',
  ).get(idOf(id))
  if (!invoice) throw new Error('Nota de entrada não encontrada. Atualize a lista e tente novamente.')
  const approver = authorizeOwnerAdminPin(pin, 'excluir e estornar esta nota de entrada')

  const removed = state.db
    .transaction(() => {
      // Asks for the products that the invoice created to be archived too, where nothing else uses
      // them.
      const result = removeIncomingInvoiceForReplacement(
        {
          invoiceId: invoice.id,
          purchaseId: invoice.purchase_id ?? 0,
          accessKey: invoice.access_key ?? '',
          reason: 'Exclusão autorizada da nota de entrada',
          archiveCreatedProducts: true,
        },
        now(),
      )
      // Inside the transaction, so that neither a removal without its entry nor an entry without
      // its removal can remain.
      audit(approver.id, 'purchase.invoice_removed', {
        ...result,
        reason: textOf(reason).slice(0, 500),
        accessKey: invoice.access_key,
      })
      return result
    })
    .immediate()

  const { photoAttachments, ...result } = removed
  // Deleted files cannot be rolled back, so they go only after the commit. Where the clean-up
  // yields nothing, every photo name is reported as still pending.
  const photoCleanupPending =
    quietly('Nota excluída; fotos pendentes', () => removeStoredPhotos(photoAttachments)) ??
    photoAttachments.map(({ name }) => name)
  // A created product whose stock was taken back can stand in both lists, hence the set below.
  const touched = [...result.affectedProducts, ...result.archivedCreatedProducts].map(product => product.id)
  afterCatalogChange({
    ids: [...new Set(touched)],
    reason: 'da exclusão segura da nota de entrada',
    source: 'purchase-removed',
    scopes: ['products', 'stock', 'suppliers'],
    marker: { removedInvoiceId: invoice.id },
  })
  if (result.removedPayables) financeChanged('purchase-removed')
  return { ok: true as const, ...result, photoCleanupPending }
}
