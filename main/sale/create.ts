import { isSet, textOf } from '../../common/fields'
import type { SoldLine } from '../../common/selling/agreement'
import type { DocumentType, SalePayload, SaleResult, StockUpdate } from '../../common/selling/sale'
import { shownStocks } from '../catalog/decorate'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { automaticReceiptResponse518 } from '../printing/queue/background'
import { saleForOperatorsEyes } from '../sales-history/profit'
import { isCloudSilent } from '../server/memory'
import { checkoutOf } from './agreement/as-agreed'
import { cashIn } from './checkout/balance'
import type { Checkout } from './checkout/checkout'
import { newsOfDocument } from './checkout/document'
import { currentSession, requestIdOf } from './checkout/prepare'
import { orderOfSale } from './parts'
import { afterSale } from './store/after-sale'
import { type SaleRow, type StoredSale, saleOfRequest, storeSale } from './store/store-sale'

/**
 * Prices, checks and stores a sale exactly once. From the first check to the commit nothing waits, so nothing can come in
 * between.
 */
export async function createSale(payload: SalePayload): Promise<SaleResult> {
  currentSession()
  const items = Array.isArray(payload?.items) ? payload.items : []
  const known = saleOfRequest(requestIdOf(payload))
  if (known) return replayOf(known)
  const news = isMoneyIn(payload) ? null : newsOfDocument(payload)
  if (news) await news

  const checkout = checkoutOf({ ...payload, items }, currentSession())
  const stored = storeSale(checkout)
  if (stored.replay) return replayOf(stored.sale)
  const answer = resultOf(stored, checkout)

  const { whatsappAutomationScheduled, receiptPrintJob, paidTwice } = afterSale(checkout, stored)
  return {
    ...answer,
    whatsappAutomationScheduled,
    ...(paidTwice && { paidTwice }),
    ...(receiptPrintJob ? { receiptPrintHandled: true as const, receiptPrintJob } : {}),
  }
}

/** Marks of money that can still be handed back, or was never taken: counted cash and the customer's credit. */
const atCounter = /^(cash-confirmed|credit-authorized)-|^$/

/** A charge was confirmed outside: whoever else has paid, the sale is stored at once. */
const isMoneyIn = ({ payments }: SalePayload): boolean =>
  Array.isArray(payments) && payments.some(payment => !atCounter.test(textOf(payment?.externalPaymentId)))

function answerOf(sale: SaleRow): SaleResult {
  const fiscalRequired = isSet(sale.fiscal_requested)
  return {
    ...saleForOperatorsEyes(sale),
    stockUpdates: [],
    fiscalRequired,
    requestedDocumentType: sale.requested_document_type as DocumentType,
    // Nobody at the till waits for a note that can't come now: the queue sends it.
    fiscalQueuedOffline: fiscalRequired && isCloudSilent(),
    fiscalPending: fiscalRequired,
    printAfterSale: isSet(sale.receipt_print_requested),
    creditSaleId: null,
    whatsappAutomationScheduled: false,
    quoteId: sale.quote_id || null,
    technicalOrderId: null,
    petshopFiscal: null,
  }
}

/** The same request again: the sale that it made, and nothing is done a second time. */
function replayOf(sale: SaleRow): SaleResult {
  const credit = statement<{ id: number }>(state.db, 'SELECT id FROM credit_sales WHERE sale_id = ?').get(sale.id)
  return {
    ...answerOf(sale),
    creditSaleId: credit?.id ?? null,
    technicalOrderId: orderOfSale(sale.id)?.id ?? null,
    whatsappAutomationScheduled: true,
    idempotentReplay: true,
    soldLines: soldLines(sale.id),
    ...(automaticReceiptResponse518(sale.id) as object),
  }
}

/** The cart may hold other goods by now: the screen has to see which of them this sale took. */
const soldLines = (saleId: number): SoldLine[] =>
  statement<SoldLine>(
    state.db,
    `SELECT product_id AS productId, variant_id AS variantId, description AS name, quantity, total
     FROM sale_items WHERE sale_id = ? ORDER BY id`,
  ).all(saleId)

const resultOf = ({ sale, creditSaleId, answer }: StoredSale, checkout: Checkout): SaleResult => ({
  ...answerOf(sale),
  creditSaleId,
  ...answer,
  stockUpdates: stockUpdatesOf(sale.id, checkout),
  cash: cashIn(checkout.payments),
})

/** The stock that the screens show now, of everything that this sale moved. */
function stockUpdatesOf(saleId: number, { lines }: Checkout): StockUpdate[] {
  const components = statement<{ id: number }>(
    state.db,
    `SELECT DISTINCT u.component_product_id AS id FROM sale_items i
     JOIN sale_item_recipe_usage u ON u.sale_item_id = i.id WHERE i.sale_id = ?`,
  ).all(saleId)
  const ids = [...lines.flatMap(line => line.id ?? []), ...components.map(component => component.id)]
  return shownStocks(ids)
}
