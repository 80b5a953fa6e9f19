import { bareAccessKey } from '../../../common/fiscal/access-key'
import { statement } from '../../database/statements'
import { announceFiscalCancellation492 } from '../../fiscal/cancel/announce'
import { applyConfirmed, cancellationMessage } from '../../fiscal/cancel/confirmed'
import { withoutSecrets } from '../../fiscal/setup/without-secrets'
import type { FiscalDocumentRow } from '../../fiscal/types'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { type CloudRecord, serverRequest } from '../../server/request'
import type { SaleCancellation } from './cancel'

export type ConfirmedNote = CloudRecord & { documentId: number; accessKey: string }

/**
 * Has a sale's notes taken back, one after the other, each written down as soon as the tax office has confirmed it. The
 * first failure ends it, and a later call goes on with the notes that are left.
 */
export async function cancelNotesOfSale(
  sale: SaleRow,
  notes: readonly FiscalDocumentRow[],
  { approver, reason }: Pick<SaleCancellation, 'approver' | 'reason'>,
  assertCompany: () => void,
): Promise<ConfirmedNote[]> {
  const confirmed: ConfirmedNote[] = []
  for (const { id: documentId, access_key } of notes) {
    const accessKey = bareAccessKey(access_key)
    try {
      const answer = await serverRequest('/api/fiscal/cancel', {
        method: 'POST',
        body: { accessKey, reason },
        timeout: 90_000,
      })
      assertCompany()
      applyConfirmed(state.db, { accessKey, reason }, answer, now())
      confirmed.push({ ...withoutSecrets(answer), documentId, accessKey })
      announceFiscalCancellation492({ saleId: sale.id, accessKey })
    } catch (error) {
      assertCompany()
      if (confirmed.length) markRefundPending(sale.id, reason)
      audit(approver?.id, 'sale.fiscal_cancel_failed', {
        saleId: sale.id,
        documentId,
        confirmedDocuments: confirmed.length,
        reason,
      })
      throw new Error(
        `${cancellationMessage(error)} A venda não foi cancelada; estoque e financeiro não foram estornados.`,
      )
    }
  }
  return confirmed
}

/** Something of the sale is taken back already: nobody may sell, print or charge by it until the rest has followed. */
export function markRefundPending(saleId: number, reason: string): void {
  statement(
    state.db,
    `UPDATE sales SET status = 'refund_pending', cancellation_reason = ?, synced_at = NULL, updated_at = ? WHERE id = ?`,
  ).run(reason, now(), saleId)
  push('commerce:changed', { source: 'sale-refund-pending', saleId })
}
