/*
 * Reduces payment records to fixed lists of fields, for writing them to storage and for reading
 * them back. The function only does the copying, keptCharge puts a charge together from its nested
 * parts, and keptParked adds the sale and the agreement to that. A field that is on no list is
 * dropped without a word, so a new one that must outlast a reload has to be added here. The type
 * checks on the lists catch a wrong name, not a forgotten one.
 */
import { listOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import type { SaleAgreement } from '../../../../common/selling/agreement'
import type { CartLine, CreditTerms } from '../../../../common/selling/sale'
import { storedLine } from '../../../pos/stored-line'
import type { ParkedCharge, PaymentRow, PendingCharge, TablePartial } from '../../../pos/types'

/*
 * What of a payment stays on this computer, field by field: whoever can read the page's storage finds no PIN in it. The
 * same lists read what an earlier version has left there.
 */

const chargeFields = [
  'type',
  'provider',
  'index',
  'startedAt',
  'approved',
  'approvedAt',
  'manualOverride',
  'stepNumber',
  'stepTotal',
  'confirmedBefore',
  'remainingAfter',
  'paymentId',
  'payerSnapshot',
  'offline',
  'offlineReason',
  'externalReference',
  'retryOnReconnect',
  'canReceiveManual',
  'methodName',
  'manualWithoutQr',
  'deferredCredit',
  'methodId',
  'orderId',
] as const satisfies (keyof PendingCharge)[]

/**
 * These names are not checked against a type, so a renamed field must be changed here by hand.
 */
const pixFields = [
  'paymentId',
  'provider',
  'amountCents',
  'copyPaste',
  'qrCodeSvg',
  'qrCodeDataUrl',
  'qrCodeBase64',
  'offlineReason',
]

/**
 * The status and externalPaymentId of a part that was paid must come back with it:
 * completeParkedCharge hands all rows on to finalizeSale, and parkedMoneyBack works out from them
 * what the customer gets back.
 */
const rowFields = [
  'methodId',
  'methodCode',
  'methodKind',
  'provider',
  'amount',
  'receivedAmount',
  'installments',
  'externalPaymentId',
  'status',
  'manualOverride',
  'deferredConfirmed529',
  // Without it the customer's credit could not pay its part.
  'creditAuthorizationToken',
  'creditAuthorizationMode',
  'creditVoucherId',
  'creditCustomerId',
] as const satisfies (keyof PaymentRow)[]

const termsFields = [
  'installments',
  'dueDays',
  'firstDueDate',
  'installmentDueDates',
  'interestPercent',
  'interestMode',
  'whatsapp',
  'note',
  'printAgreement',
  'generateBooklet',
  'boletoStandalone',
  'bookletProvider',
  'bookletChargeType',
  'bookletIntervalDays',
  'bookletSendWhatsapp',
  'bookletInstructions',
  'confirmed',
] as const satisfies (keyof CreditTerms)[]

const partialFields = [
  'tableId',
  'amount',
  'receivedAmount',
  'methodId',
  'requestId',
  'payerName',
  'notes',
  'printAfterSale',
] as const satisfies (keyof TablePartial)[]

/**
 * The requestId belongs here because a sale is stored under the id that it had when it was parked,
 * and bringSaleBack gives the same id to the tab again.
 */
const saleFields = [
  'tabId',
  'tabNumber',
  'tabLabel',
  'cart',
  'discount',
  'returnableDepositMode',
  'manualDiscount',
  // The one discount that it allows is taken when the sale is stored.
  'discountAuthorizationToken',
  'surchargeMode',
  'surchargeValue',
  'surchargePercent',
  'surchargeAmount',
  'surchargeCategory',
  'surchargeLabel',
  'customer',
  'documentType',
  'creditFiscalChoice492',
  'fiscalChoiceConfirmed',
  'fiscalRequired',
  'cpfRequested',
  'vendorId',
  'fulfillmentType',
  'collectionMode',
  'deliveryCheckout524',
  'deliveryDriverId',
  'operationTableId',
  'operationTableName',
  'tablePartialPaid',
  'tableServerTotal',
  'kitchenSent',
  'preparationAfterPayment',
  'preparationTicketId',
  'checkoutSource',
  'printAfterSale',
  'requestId',
  'createdAt',
  'parked',
] as const satisfies (keyof ParkedCharge['context'])[]

const agreementFields = ['requestId', 'total', 'balance', 'seal'] as const satisfies (keyof SaleAgreement)[]

/**
 * The approvedExternalId has to outlast a reload: retryParkedSale finishes the sale with it, and
 * parkedMoneyBack puts it on the PIX row.
 */
const parkedFields = [
  'id',
  'tabId',
  'tabNumber',
  'tabLabel',
  'status',
  'parkedAt',
  'approvedExternalId',
  'paymentApproved',
  'error',
] as const satisfies (keyof ParkedCharge)[]

/**
 * Leaves out what is undefined but keeps null, 0, '' and false: { amount: 0, status: undefined }
 * becomes { amount: 0 }. What is not a record gives an empty object. The cast checks nothing, so a
 * field that the type requires may be missing, and a nested value such as the customer is taken
 * over whole, without a list of its own.
 */
function only<Kept>(record: unknown, fields: readonly string[]): Kept {
  const given = isRecord(record) ? record : {}
  return Object.fromEntries(
    fields.filter(field => given[field] !== undefined).map(field => [field, given[field]]),
  ) as Kept
}

/**
 * Null instead of an empty object, so that "there is none" can still be told from a record without
 * fields.
 */
const orNull = <Kept>(record: unknown, fields: readonly string[]): Kept | null =>
  isRecord(record) ? only<Kept>(record, fields) : null

/**
 * The order of the rows must stay, because the index of a charge points into this list.
 */
export const keptRows = (rows: unknown): PaymentRow[] => listOf(rows).map(row => only<PaymentRow>(row, rowFields))

/**
 * The cart is replaced after the copy, since each line has to go through storedLine as well.
 */
export function keptSale(sale: unknown): ParkedCharge['context'] {
  const kept = only<ParkedCharge['context']>(sale, saleFields)
  return { ...kept, cart: (listOf(kept.cart) as CartLine[]).map(storedLine) }
}

export const keptAgreement = (agreement: unknown): SaleAgreement | null => orNull(agreement, agreementFields)

export const keptPartial = (part: unknown): TablePartial | null => orNull(part, partialFields)

/**
 * creditTerms529 and tablePartial are null when there are none, while pix is left out altogether.
 * The nested parts are on no list of chargeFields, so each one needs its own line here.
 */
export const keptCharge = (charge: PendingCharge): PendingCharge => ({
  ...only<PendingCharge>(charge, chargeFields),
  payments: keptRows(charge.payments),
  creditTerms529: orNull<CreditTerms>(charge.creditTerms529, termsFields),
  tablePartial: keptPartial(charge.tablePartial),
  ...(charge.pix && { pix: only(charge.pix, pixFields) }),
})

export const keptParked = (charge: ParkedCharge): ParkedCharge => ({
  ...keptCharge(charge),
  ...only<ParkedCharge>(charge, parkedFields),
  context: keptSale(charge.context),
  agreement: keptAgreement(charge.agreement),
})
