/*
 * Turns a checked checkout into rows: the sale, its lines and payments, and what hangs on them,
 * such as stock, debt, quote, table, delivery and the fiscal queue. `storeSale` runs it all in one
 * durable unit with one time stamp. `storeWithin` sets the order: guards and the lookup of a
 * repeated request first, then customer and payment figures, then the sale row, whose id the later
 * steps need. `paymentRows` and `insertSale` work out amounts from the checkout, `storeLine`
 * writes a line and takes its goods, and `storeCredit` books what stays owed.
 */
import { randomUUID } from 'node:crypto'
import { type Fields, idOf, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { calculatePaymentMethodFee, type PaymentMethodFee } from '../../common/pricing/method-fees'
import { cents } from '../../common/pricing/rounding'
import { attachSaleContext as attachVehicle } from '../../modules/autoparts/main/vehicle-context'
import { assertUnreservedStock, attachDelivery, gasCheckSaleContext522 } from '../../modules/gas/main/sale-hooks'
import { attachSaleContext as attachPets } from '../../modules/petshop/main/sale-context'
import { attachSale } from '../../modules/repairs/main/order-sale'
import { createCreditReceiptSale } from '../credit/receipt-sale'
import { storeCreditSale } from '../credit/sale-records'
import { assertWithinCreditLimit } from '../credit/sale-terms'
import { durably } from '../database/durable'
import { saleItems, salePayments, sales } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { queueFiscalRetry } from '../fiscal/sale-request'
import { audit } from '../frame/audit'
import { businessDate, businessTime, businessTimezone, now } from '../frame/clock'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { convertQuoteToSale } from '../quotes/checkout'
import { createSaleReturnableObligation } from '../returns/containers'
import { redeem } from '../returns/customer-credit'
import { settleTable } from '../tables/checkout'
import type { Payment } from './balance'
import { assertNewOnlineOrder, type Checkout } from './checkout'
import { type CustomerRow, saveCheckoutCustomer } from './checkout-customer'
import { consumeDiscountAuthorization } from './discount-authorization'
import type { LineResult } from './pricing/totals'
import type { SaleLine } from './sale-line'
import { nextSaleNumber } from './sale-number'
import { takeStock } from './stock/take-stock'

export type SaleRow = RowOf<typeof sales>
/**
 * `replay` is true when the request had already made a sale. Then `sale` is that earlier row and
 * the two other fields are null, even if the earlier sale was on credit, so null there does not
 * prove that no debt exists.
 */
export type StoredSale = {
  sale: SaleRow
  creditSaleId: number | null
  petshopFiscal: Record<string, unknown> | null
  replay: boolean
}

/** The sale that a request id has already made; a cancelled one does not count. */
export const saleOfRequest = (requestId: string): SaleRow | undefined =>
  requestId
    ? statement<SaleRow>(
        state.db,
        "SELECT * FROM sales WHERE request_id = ? AND COALESCE(request_id, '') <> '' AND status <> 'cancelled'",
      ).get(requestId)
    : undefined

/** Stores a checked sale with everything that follows from it, or nothing at all. */
export const storeSale = (checkout: Checkout): StoredSale => durably(state.db, () => storeWithin(checkout, now()))

/**
 * Each step uses the same `stamp`, so the sale, its payments, stock movements and audit-related
 * rows agree on the moment and on the business date derived from it. The steps throw to refuse;
 * nothing here catches, so the failure reaches the surrounding `durably`.
 */
function storeWithin(checkout: Checkout, stamp: string): StoredSale {
  const { db } = state
  const { payload, operator, requestId, quote, table, lines, results, credit, fiscal, token } = checkout
  // These two checks come before the search for a repeated request, so a retry has to pass them as
  // well. Without a token the order id handed on is 0.
  gasCheckSaleContext522(token)
  assertUnreservedStock(lines, token?.orderId ?? 0)
  // This has to stand before the first write. If a client sends the same request id twice, the
  // second call gets the first sale back, and stock, customer credit and the discount
  // authorization are not used a second time. An empty request id finds nothing and makes a new
  // sale.
  const known = saleOfRequest(requestId)
  if (known) return { sale: known, creditSaleId: null, petshopFiscal: null, replay: true }
  assertNewOnlineOrder(checkout.onlineOrderId)
  if (checkout.authorization) consumeDiscountAuthorization(checkout.authorization, stamp)

  // The customer is saved before the sale because the sale row, the credit and the returnables all
  // refer to its id. Without `saveCustomer` the checkout's own customer is used, which may be
  // null.
  const customer = checkout.saveCustomer ? savedCustomer(checkout) : checkout.customer
  // The payment rows are worked out here but inserted further down: `insertSale` needs their fees
  // and method codes for its totals, while the rows themselves need the id of the sale.
  const payments = paymentRows(checkout, customer, stamp)
  const number = nextSaleNumber()
  const saleId = insertSale(number, checkout, customer, payments, stamp)
  const sale = { id: saleId, number, business_date: businessDate(stamp) }

  // Runs after the sale is inserted, since the redemption is recorded against its id. It walks the
  // checkout's own payments, not the rows, because only those carry the credit token.
  for (const payment of checkout.payments)
    if (payment.method.code === 'customer_credit')
      redeem({
        token: payment.creditToken,
        amount: payment.amount,
        customerId: customer?.id ?? null,
        saleId,
        stamp,
      })
  const settled = { surchargeAmount: checkout.surcharge.amount, discount: checkout.discount, total: checkout.total }
  if (quote) convertQuoteToSale(quote, { saleId, number, onCredit: !!credit, lines, ...settled, stamp })
  if (checkout.technicalOrderId)
    attachSale(checkout.technicalOrderId, { id: saleId, number, stamp }, { subtotal: checkout.subtotal, ...settled })

  // `results` runs parallel to `lines`: the result at an index belongs to the line at the same
  // index. Reordering or filtering one without the other would store tax and profit on the wrong
  // item.
  for (const [index, line] of lines.entries()) storeLine(checkout, sale, line, results[index]!, customer, stamp)
  // The ids come back in the order of `payments`, and `storeCredit` relies on that to pair each id
  // with its payment by index.
  const paymentIds = payments.map(payment => insertRow(db, salePayments, { ...payment, sale_id: saleId }))
  linkCardTerminal(checkout.payments, saleId, stamp)

  // A debt needs somebody who owes it: without a customer nothing is booked and the id stays null.
  const creditSaleId = credit && customer ? storeCredit(checkout, sale, customer, payments, paymentIds, stamp) : null
  if (table) settleTable(table.id, saleId, table.partials, operator, stamp)
  // The full total counts as spent, including a part still owed. Rounding inside the update keeps
  // fractions of a cent from piling up over many sales.
  if (customer) {
    statement(
      db,
      `UPDATE customers SET last_purchase_at = ?, total_spent = ROUND(total_spent + ?, 2),
         purchase_count = purchase_count + 1 WHERE id = ?`,
    ).run(stamp, checkout.total, customer.id)
  }
  attachVehicle(saleId, payload.vehicleContext, stamp)
  const petshopFiscal = attachPets(saleId, payload.petshopContext, { stamp, operatorId: operator.id })
  attachDelivery(saleId, { token, delivery: payload.deliveryCheckout524 })
  // Queued together with the sale, so a sale that needs a fiscal document cannot be stored without
  // its entry in the queue.
  if (fiscal.required)
    queueFiscalRetry({
      saleId,
      documentType: fiscal.documentType,
      error: 'Aguardando primeira tentativa de emissão fiscal.',
      forcePending: true,
    })
  // Consumed near the start, but noted here because the entry names the sale. It is filed under
  // the approver, with the operator in the details, and shows just the last 8 characters of the
  // token.
  if (checkout.authorization)
    audit(checkout.authorization.approver_id, 'sale.discount_consumed', {
      saleId,
      saleNumber: number,
      operatorId: operator.id,
      manualDiscount: checkout.manualDiscount,
      token: textOf(payload.discountAuthorizationToken).slice(-8),
    })
  audit(operator.id, 'sale.created', { saleId, number, total: checkout.total })
  // Read again after all steps, so the caller gets the row as the database holds it, including
  // columns that a later step may have changed.
  const stored = statement<SaleRow>(db, 'SELECT * FROM sales WHERE id = ?').get(saleId)!
  return { sale: stored, creditSaleId, petshopFiscal, replay: false }
}

/**
 * With a known customer the id is passed along; otherwise it is undefined. The fields come from
 * what was entered at checkout, not from the existing record.
 */
function savedCustomer({ payload, customer }: Checkout): CustomerRow {
  const id = customer?.id
  return saveCheckoutCustomer(
    { db: state.db },
    {
      id,
      name: payload.customerName,
      document: payload.customerDocument,
      phone: payload.customerPhone,
      email: payload.customerEmail,
      address: payload.customerAddress,
      number: payload.customerNumber,
      complement: payload.customerComplement,
      neighborhood: payload.customerNeighborhood,
      city: payload.customerCity,
      cityCode: payload.customerCityCode,
      state: payload.customerState,
      zipCode: payload.customerZipCode,
      stateRegistration: payload.customerStateRegistration,
      taxpayerIndicator: payload.customerTaxpayerIndicator,
    },
  )
}

/**
 * Without `id` and `sale_id`, because these rows are built before the sale exists; `storeWithin`
 * adds the sale's id when it inserts them.
 */
type PaymentRow = Omit<RowOf<typeof salePayments>, 'id' | 'sale_id'>

const feeColumns = (fee: PaymentMethodFee) => ({
  fee_percent: fee.feePercent,
  fee_fixed: fee.feeFixed,
  fee_amount: fee.feeAmount,
  net_amount: fee.netAmount,
  installments: fee.installments,
  fee_mode: fee.feeMode,
})

/**
 * Builds one row for each payment of this checkout and one for each partial payment of the table.
 * Fees are calculated per payment, so a method with a fixed fee is charged again for every payment
 * made with it.
 */
function paymentRows(
  { payments, table, payload }: Checkout,
  customer: CustomerRow | null,
  stamp: string,
): PaymentRow[] {
  // The name on the customer's record wins over the one typed at checkout, the reverse of what
  // `customerColumns` does for the sale itself.
  const payer = textOf(customer?.name) || textOf(payload.customerName)
  const own = payments.map((payment): PaymentRow => {
    const { method, amount } = payment
    const onCredit = method.kind === 'credit'
    // Credit brings in nothing yet, cash brings what was handed over, and other methods bring
    // exactly their amount. For 37.50 in cash with 50.00 handed over, received is 50.00 and change
    // 12.50; on credit both are 0.
    const received = onCredit ? 0 : method.kind === 'cash' ? payment.received : amount
    // The prefix of the token decides under which name the payment is shown. Other customer credit
    // keeps the name of its method, and the method code is the same for both.
    const fromBalance = method.code === 'customer_credit' && payment.creditToken.startsWith('SC530-')
    return {
      payment_method_id: method.id,
      method_code: method.code,
      method_name: fromBalance ? 'Saldo do cliente' : method.name,
      amount,
      received_amount: received,
      change_amount: method.kind === 'cash' ? roundCurrency(received - amount) : 0,
      ...feeColumns(calculatePaymentMethodFee(method, amount, payment.installments)),
      provider: payment.provider || 'manual',
      external_payment_id: payment.externalId || null,
      status: onCredit ? 'pending' : 'approved',
      created_at: stamp,
      payer_name: payer,
    }
  })
  // What a table's guests paid ahead counts as payments of its final sale.
  const ahead = (table?.partials ?? []).map((partial): PaymentRow => {
    // The partial's own row supplies the amounts, but the fee follows the payment method as it
    // stands now. If the method no longer exists, the fee is calculated with mode `none`.
    const method = statement<Fields>(state.db, 'SELECT * FROM payment_methods WHERE id = ?').get(
      partial.payment_method_id,
    )
    // Amount, received and change are copied as they were taken at the table, not worked out
    // again. A partial without an external id gets one from its own id, such as
    // `table-partial-12`, so each of these rows carries a reference. `created_at` is the time of
    // the final sale, not of the partial payment.
    return {
      payment_method_id: partial.payment_method_id,
      method_code: textOf(partial.method_code) || 'custom',
      method_name: textOf(partial.method_name) || 'Pagamento parcial',
      amount: partial.amount,
      received_amount: partial.received_amount,
      change_amount: partial.change_amount,
      ...feeColumns(calculatePaymentMethodFee(method ?? { fee_mode: 'none' }, partial.amount, 1)),
      provider: textOf(partial.provider) || 'manual',
      external_payment_id: textOf(partial.external_payment_id) || `table-partial-${partial.id}`,
      status: 'approved',
      created_at: stamp,
      payer_name: textOf(partial.payer_name),
    }
  })
  // The table's payments come first. The order shows in the sale row, which takes the first
  // external id it finds.
  return [...ahead, ...own]
}

/**
 * Adds first and rounds once at the end, so three rows of 0.334 give 1.00 and not 0.99. No rows
 * give 0.
 */
const sumOf = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
  roundCurrency(rows.reduce((sum, row) => sum + amount(row), 0))

/**
 * Writes the sale row with its totals and answers its id. It expects payment rows that already
 * carry their fees, and reads nothing back from the lines or payments tables, which are still
 * empty for this sale.
 */
function insertSale(
  number: string,
  checkout: Checkout,
  customer: CustomerRow | null,
  payments: readonly PaymentRow[],
  stamp: string,
): number {
  const { db } = state
  const { payload, operator, requestId, lines, results, surcharge, total, credit, fiscal, table } = checkout
  // A cancelled sale gives its request id free for the one that replaces it.
  if (requestId)
    statement(
      db,
      "UPDATE sales SET request_id = '' WHERE request_id = ? AND COALESCE(request_id, '') <> '' AND +status = 'cancelled'",
    ).run(requestId)

  // Here `cost` is per unit, so 3 units at 4.10 count as 12.30.
  const cost = sumOf(lines, line => line.cost * line.quantity)
  const fees = sumOf(payments, payment => payment.fee_amount)
  const tax = sumOf(results, result => result.tax)
  const extra = sumOf(results, result => result.extraCosts.total)
  // A total of 100 less fees 3.50, tax 4 and extra costs 2.50 leaves 90; with goods that cost 60,
  // the profit is 30. Revenue stops at 0 but profit does not: a total of 5 with fees of 6 gives
  // revenue 0, and goods that cost 4 make the profit -4.
  const netRevenue = Math.max(0, roundCurrency(total - fees - tax - extra))
  // More than one payment makes the sale `mixed`, even when both used the same method. With no
  // payment at all the sale is stored as `cash`.
  const codes = payments.map(payment => payment.method_code)
  // Either a token or delivery data is enough to put the sale in the delivery channel, whatever
  // channel the payload names.
  const delivery = checkout.token || payload.deliveryCheckout524
  const { settlement } = fiscal
  // One `credit` decides status, type, origin and payment status together, so a sale paid partly
  // at once is still pending as a whole. `subtotal` and `gross_total` both hold the gross amount.
  // When a fiscal settlement is given, its state starts at `waiting_payment`; otherwise those
  // columns stay empty.
  return insertRow(db, sales, {
    number,
    customer_id: customer?.id ?? null,
    vendor_id: checkout.vendorId,
    cash_session_id: checkout.session.id,
    subtotal: checkout.gross,
    gross_total: checkout.gross,
    discount: checkout.discount,
    surcharge_percent: surcharge.percent,
    surcharge_amount: surcharge.amount,
    surcharge_mode: surcharge.mode,
    surcharge_value: surcharge.value,
    surcharge_category: surcharge.category,
    surcharge_label: surcharge.label,
    total,
    product_cost_total: cost,
    payment_fee_total: fees,
    tax_total: tax,
    additional_cost_total: extra,
    net_revenue: netRevenue,
    net_profit: roundCurrency(netRevenue - cost),
    payment_method: codes.length > 1 ? 'mixed' : (codes[0] ?? 'cash'),
    payment_status: credit ? 'pending' : 'approved',
    status: credit ? 'credit_receivable' : 'completed',
    sale_type: credit ? 'credit_origin' : 'sale',
    sale_origin: credit ? 'credit_sale' : 'windows',
    external_payment_id: payments.find(payment => payment.external_payment_id)?.external_payment_id ?? null,
    sync_uuid: randomUUID(),
    created_at: stamp,
    updated_at: stamp,
    business_date: businessDate(stamp),
    business_time: businessTime(stamp),
    business_timezone: businessTimezone(),
    operator_id: operator.id,
    operator_name: operator.name,
    operator_username: operator.username,
    operator_role: operator.role,
    ...customerColumns(payload, customer, !!credit),
    sale_channel: delivery ? 'gas_delivery' : textOf(payload.saleChannel) || 'pos',
    fulfillment_type: table ? 'table' : textOf(payload.fulfillmentType) || 'in_store',
    online_order_id: checkout.onlineOrderId,
    quote_id: checkout.quote?.id ?? null,
    request_id: requestId,
    receipt_print_requested: printRequested(payload) ? 1 : 0,
    fiscal_requested: fiscal.required ? 1 : 0,
    requested_document_type: fiscal.documentType,
    requested_fiscal_environment: fiscal.required ? 'production' : '',
    fiscal_payment_policy: settlement?.policy ?? '',
    fiscal_payment_document_type: settlement?.documentType ?? '',
    fiscal_payment_environment: settlement?.environment ?? '',
    fiscal_payment_state: settlement ? 'waiting_payment' : '',
    table_id: table?.id ?? null,
    table_partial_paid_total: table?.partialPaid ?? 0,
  })
}

/**
 * An explicit false from the checkout wins over the shop's setting, which is asked just when the
 * checkout says nothing. A setting that was never made counts as yes.
 */
export const printRequested = (payload: { printAfterSale?: boolean }): boolean =>
  payload.printAfterSale ?? getSetting('print_after_sale', '1') !== '0'

/** Who bought, as it was on the day. The document is noted only where the customer asked for it or owes the shop. */
function customerColumns(
  payload: Checkout['payload'],
  customer: CustomerRow | null,
  onCredit: boolean,
): Partial<SaleRow> {
  // What was typed at checkout wins, and an empty field falls back to the customer's record. A
  // field therefore cannot be blanked for one sale while the record has a value.
  const pick = (given: unknown, column: keyof CustomerRow) => textOf(given) || textOf(customer?.[column])
  const withDocument = payload.includeCustomerDocument === true || onCredit
  return {
    customer_name: pick(payload.customerName, 'name'),
    customer_document: withDocument ? pick(payload.customerDocument, 'document') : '',
    customer_reference: textOf(customer?.reference) || null,
    customer_email: pick(payload.customerEmail, 'email'),
    customer_phone: pick(payload.customerPhone, 'phone'),
    customer_address: pick(payload.customerAddress, 'address'),
    customer_number: pick(payload.customerNumber, 'number'),
    customer_complement: pick(payload.customerComplement, 'complement'),
    customer_neighborhood: pick(payload.customerNeighborhood, 'neighborhood'),
    customer_city: pick(payload.customerCity, 'city'),
    customer_city_code: pick(payload.customerCityCode, 'city_code'),
    customer_state: pick(payload.customerState, 'state'),
    customer_zip_code: pick(payload.customerZipCode, 'zip_code'),
    customer_state_registration: pick(payload.customerStateRegistration, 'state_registration'),
    customer_taxpayer_indicator: idOf(payload.customerTaxpayerIndicator) || customer?.taxpayer_indicator || 9,
  }
}

/**
 * The item has to be inserted before its goods are taken, because stock, recipe usage and lots are
 * noted against the item's id.
 */
function storeLine(
  checkout: Checkout,
  sale: { id: number; number: string; business_date: string },
  line: SaleLine,
  result: LineResult,
  customer: CustomerRow | null,
  stamp: string,
): void {
  const { db } = state
  const { product, variant } = line
  const service = line.product_type === 'service'
  // Product details are copied so that the sale keeps them when the product changes later;
  // `giveBackSaleStock` goes by the copied type. The promotion discount compares the regular price
  // with `base_unit_price`, not with the final unit price: 10.00 against 8.00 for 3 units gives
  // 6.00. The service tax rate and withholding are null for goods.
  const saleItemId = insertRow(db, saleItems, {
    sale_id: sale.id,
    product_id: line.id,
    description: line.description,
    quantity: line.quantity,
    unit: line.unit,
    unit_price: line.unit_price,
    total: line.total,
    cost: line.cost,
    regular_price: line.regular_price,
    promotion_discount: cents((line.regular_price - line.base_unit_price) * line.quantity),
    additional_cost_amount: result.extraCosts.total,
    additional_costs_json: JSON.stringify(result.extraCosts.rows),
    tax_rate: result.taxRate,
    tax_amount: result.tax,
    gross_profit: result.grossProfit,
    net_profit: result.netProfit,
    product_type_snapshot: line.product_type,
    fiscal_item_type_snapshot: line.fiscal_item_type,
    service_list_code_snapshot: textOf(product?.service_list_code),
    service_municipal_code_snapshot: textOf(product?.service_municipal_code),
    service_cnae_snapshot: textOf(product?.service_cnae),
    service_city_code_snapshot: textOf(product?.service_city_code),
    service_iss_rate_snapshot: service ? (product?.service_iss_rate ?? null) : null,
    service_iss_withheld_snapshot: service ? (product?.service_iss_withheld ?? null) : null,
    service_taxation_nature_snapshot: textOf(product?.service_taxation_nature) || 'within_city',
    service_description_snapshot: textOf(product?.service_description) || line.name,
    variant_id: variant?.id ?? null,
    variant_name: variant?.name ?? '',
    variant_sku: variant?.sku ?? '',
    variant_barcode: variant?.barcode ?? '',
    variant_cloud_sync_key: variant?.cloud_sync_key ?? '',
    stock_quantity: line.stock_quantity,
    table_added_at: checkout.table ? textOf(line.table_added_at) : '',
  })
  const { allowNegative } = checkout
  // The sale number matters beyond display: `takeOwnStock` writes it into the reason of the stock
  // adjustment, and `hasTaken` and `saleMovedStock` find the movement by those words.
  const taken = takeStock(line, { saleItemId, saleNumber: sale.number, stamp, allowNegative })
  // The note can be written only now, since taking the goods needed the item's id. An empty note
  // means there is nothing to remember, and the column stays as it was inserted.
  if (taken) statement(db, 'UPDATE sale_items SET lot_summary = ? WHERE id = ?').run(taken, saleItemId)
  // Containers to be returned are owed by somebody, so a sale without a customer creates no
  // obligation.
  if (customer && line.returnable_enabled)
    createSaleReturnableObligation({
      sale,
      saleItemId,
      item: line,
      customer,
      cashSession: checkout.session,
      depositMode: checkout.depositMode,
      allowNegativeStock: allowNegative,
      stamp,
    })
}

/** Card-terminal transactions were approved before there was a sale to name. */
function linkCardTerminal(payments: readonly Payment[], saleId: number, stamp: string): void {
  // Matches by the provider's reference and touches just transactions that are approved or
  // awaiting confirmation. A reference without a match changes nothing and raises no error. The
  // table's earlier payments are not passed in here.
  for (const { provider, externalId } of payments)
    if (provider === 'tef' && externalId)
      statement(
        state.db,
        `UPDATE tef_transactions SET sale_id = ?, updated_at = ?
         WHERE provider_reference = ? AND status IN ('approved', 'pending_confirmation')`,
      ).run(saleId, stamp, externalId)
}

/** The debt, and as receipts of their own the money that was paid down at once. */
function storeCredit(
  { credit, operator }: Checkout,
  sale: { id: number; number: string; business_date: string },
  customer: CustomerRow,
  payments: readonly PaymentRow[],
  paymentIds: readonly number[],
  stamp: string,
): number {
  // The customer may have turned out to be somebody with a limit only when the record was saved.
  assertWithinCreditLimit(customer, credit!.totalDue)
  // The debt comes before the receipts, because each receipt refers to its id.
  const creditSaleId = storeCreditSale(credit!, sale, customer, stamp)
  // `insertSale` makes the uuid while writing the row and answers only the id, so it is read back
  // here.
  const uuid = statement<{ sync_uuid: string }>(state.db, 'SELECT sync_uuid FROM sales WHERE id = ?').get(
    sale.id,
  )!.sync_uuid
  // The index ties a payment to its stored id, so pending rows are skipped inside the loop;
  // filtering them out beforehand would shift the ids.
  payments.forEach((payment, index) => {
    // A pending row is the part still owed. With 30 in cash and 70 on credit, one receipt of 30 is
    // made. Payments made ahead at a table are approved, so they get receipts too.
    if (payment.status === 'pending') return
    // The sale's uuid with the payment's id gives each payment a receipt number of its own, even
    // when two have the same method and amount.
    createCreditReceiptSale({
      customerId: customer.id,
      sourceSaleId: sale.id,
      creditSaleId,
      amount: payment.amount,
      paymentMethod: payment.method_name,
      paymentDate: sale.business_date,
      receiptNumber: `REC-IMED-${uuid}-${paymentIds[index]}`,
      approver: { id: operator.id, name: operator.name, role: operator.role },
      stamp,
    })
  })
  return creditSaleId
}
