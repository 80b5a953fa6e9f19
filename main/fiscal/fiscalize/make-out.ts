/*
 * Writes another CPF/CNPJ onto a sale before its note is made. The same number, or a sale taken
 * back, ends the call before anything is asked. Otherwise a lost answer is cleared up first,
 * because it decides whether the sale may still change.
 */
import { documentOf } from '../../../common/documents'
import { sales } from '../../database/schema/sales'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { authorizedFiscalDocumentsForSale, isProduction } from '../issue/documents'
import { askAgainInTurn } from '../issue/doubt'
import { isTakenBack } from '../issue/sale-status'
import { assertRecipientEditable, namesAnother } from './recipient'

/** Whom the coming note names. One that exists keeps its own, and nobody is told that it names another. */
export async function makeOutTo(sale: SaleRow, document: string): Promise<void> {
  if (document === documentOf(sale.customer_document) || isTakenBack(sale.status)) return
  await askAgainInTurn(sale.id)
  if (authorizedFiscalDocumentsForSale(sale.id).some(isProduction)) {
    // Only a typed number is refused; an empty one leaves sale and note as they are.
    if (document) throw new Error(namesAnother)
    return
  }
  assertRecipientEditable(sale.id)
  updateRow(state.db, sales, sale.id, { customer_document: document, synced_at: null, updated_at: now() })
}
