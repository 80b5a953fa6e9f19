/*
 * Undoes in one durable step what a sale did in the local database, after the caller has dealt
 * with its notes and card payments. The checks run again inside that step, then stock, leftover
 * notes, the linked credit, the cash and the sale's own row follow, all under one time stamp. A
 * throw anywhere leaves the sale as it was. The result tells the caller which products changed and
 * what cash is to be handed over.
 */
import { noteStanding } from '../../../common/fiscal/standing'
import type { CashToHand } from '../../../common/selling/money-back'
import { settlingCash } from '../../cash/sale-cash'
import { type CreditCancellationResult, cancelLinkedCreditSaleForSale } from '../../credit/cancellation/cancellation'
import { durably } from '../../database/durable'
import { fiscalDocuments, sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { assertNoteKnown } from '../../fiscal/cancel/sale-documents'
import { documentsOfSale, isNote } from '../../fiscal/issue/documents'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { cancelOpenSaleReturnables } from '../../returns/containers/of-sale'
import { restoreCustomerCreditOfSale } from '../../returns/of-sale'
import { saleParts } from '../../sale/parts'
import { giveBackSaleStock } from '../../sale/stock/take-stock'
import type { SaleCancellation } from './cancel'
import { assertCancellable } from './checks'
import { cancelImmediateReceipts, freeReceiptsOfCost } from './receipt-sales'

type TakenBack = {
  credit: CreditCancellationResult | null
  returnablesCancelled: number
  productIds: number[]
  cash: CashToHand
}

/**
 * Everything that a sale did here is undone, or nothing. Null for a sale that somebody else has cancelled meanwhile.
 * While the tax office and the card terminal were asked, goods may have come back or the debt may have changed.
 */
export const takeSaleBack = (
  { saleId, approver, reason, source, fromElsewhere }: Required<SaleCancellation>,
  outside: { fiscal: boolean; tef: boolean },
): TakenBack | null =>
  durably(state.db, () => {
    const { plan, sale } = assertCancellable(saleId)
    if (plan.alreadyCancelled) return null
    // Has to come before closeNotes, which writes "cancelled" over notes that are neither
    // authorized nor cancelled.
    assertNoteKnown(sale.id)
    const stamp = now()
    // Without a root the entry is a receipt whose sale is not here, so no goods return and the
    // list stays empty.
    const productIds = plan.root ? giveBackSaleStock(sale.id, stamp) : []
    closeNotes(sale.id, reason, stamp)
    // Takes the id that was asked for, which may be a receipt's; the other steps work on sale.id,
    // the root where there is one.
    const credit = cancelLinkedCreditSaleForSale({ saleId, approver, reason, stamp, source })
    // A receipt of a debt that no sale here made stays: the money did come in.
    const { cash } = settlingCash([sale.id], { why: 'cancelled', atTill: !fromElsewhere, approver, stamp }, () => {
      if (!plan.root) return
      markCancelled(sale.id, { by: approver?.id ?? null, reason, stamp })
      for (const part of saleParts) part.takenBack?.(sale, { by: approver, reason, source, stamp })
    })
    const returnables = cancelOpenSaleReturnables(sale.id, approver, stamp)
    restoreCustomerCreditOfSale(sale.id, stamp)
    // Receipts with a payment by customer credit are cancelled here; those paid otherwise keep
    // their status, and the next line takes their cost and tax away.
    cancelImmediateReceipts(sale.id, stamp, 'customer_credit')
    if (plan.root) freeReceiptsOfCost(sale.id, stamp)
    // Written in the same step, so a cancellation that fails leaves no trail. An approver from
    // another computer may have no id, just a name.
    audit(approver?.id, 'sale.cancel', {
      saleId: sale.id,
      reason,
      source,
      approvedBy: approver?.name || 'Administrador',
      fiscalCancelled: outside.fiscal,
      tefCancelled: outside.tef,
      creditSaleCancelled: credit?.creditSaleId ?? null,
    })
    return { credit, returnablesCancelled: returnables.length, productIds, cash }
  })

/** Attempts that came to nothing end with the sale, and nobody tries again. */
function closeNotes(saleId: number, reason: string, stamp: string): void {
  const { db } = state
  statement(db, 'DELETE FROM fiscal_retry_queue WHERE sale_id = ?').run(saleId)
  for (const document of documentsOfSale(saleId).filter(isNote)) {
    // An authorized note stands at the tax office, so a local change of status would not end it.
    if (['authorized', 'cancelled'].includes(noteStanding(document.status))) continue
    // A time or reason that is already recorded wins over this cancellation's.
    updateRow(db, fiscalDocuments, document.id, {
      status: 'cancelled',
      cancelled_at: document.cancelled_at || stamp,
      cancel_reason: document.cancel_reason || reason,
      updated_at: stamp,
    })
  }
}

/**
 * Clears synced_at, so the row no longer counts as synced; "by" is null when the approver came
 * without an id.
 */
function markCancelled(saleId: number, { by, reason, stamp }: { by: number | null; reason: string; stamp: string }) {
  updateRow(state.db, sales, saleId, {
    status: 'cancelled',
    payment_status: 'cancelled',
    cancelled_at: stamp,
    cancelled_by: by,
    cancellation_reason: reason,
    fiscal_requested: 0,
    synced_at: null,
    updated_at: stamp,
  })
}
