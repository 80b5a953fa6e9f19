/*
 * Turns a sale request into a checked and priced Checkout, or throws at the first rule that is
 * broken. Control runs through prepareCheckout: origin documents and customer first, then lines,
 * totals, payments, credit terms, the fiscal document and stock. Each step feeds later ones, so
 * the payment methods are read before pricing and the balance is known before the payments are
 * fitted to it. For a table the lines come from the database, not from the request. The helpers
 * share state.db, and an operator has to be logged in.
 */
import { isValidCpfCnpj } from '../../common/documents'
import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import type { OperatorView } from '../../common/people/operator'
import type { CashSession } from '../../common/selling/cash'
import type { DocumentType, SalePayload } from '../../common/selling/sale'
import {
  type DeliverySaleToken,
  deliveryPreview524,
  gasSaleToken522,
  validateDeliveryCheckout,
} from '../../modules/gas/main/sale-hooks'
import { validateSaleContext } from '../../modules/petshop/main/sale-context'
import { validateCheckout } from '../../modules/repairs/main/order-sale'
import { getCurrentOpenCashSession } from '../cash/sessions'
import { type CreditPlan, creditPlanForSale } from '../credit/sale-terms'
import { statement } from '../database/statements'
import {
  assertProductionFiscalRequest,
  deviceFiscalConfiguration,
  requiresFiscalForSale,
  type SettlementPolicy,
  selection,
  serviceMessage,
} from '../fiscal/sale-request'
import { state } from '../frame/state'
import { type QuoteForSale, quoteForSale } from '../quotes/checkout'
import { linkedReturnProduct, reconcileReturnableSaleItems } from '../returns/containers'
import { openTableItems, type TableItem, type TablePartial, unlinkedPartials } from '../tables/checkout'
import { resolveVendor } from '../team/vendor'
import {
  assertCovered,
  creditPrincipal,
  onlyMethod,
  type Payment,
  readPayments,
  reconcileTablePayment,
  withoutExcess,
} from './balance'
import type { CustomerRow } from './checkout-customer'
import { type DiscountAuthorization, discountAuthorization } from './discount-authorization'
import { priceLines } from './pricing/price-lines'
import {
  discountOf,
  type LineResult,
  lineResults,
  planCreditOf,
  type Surcharge,
  surchargeOf,
  withSurcharge,
} from './pricing/totals'
import type { SaleLine } from './sale-line'
import { saleAllowsNegativeStock, validateSaleStockPolicy } from './stock/stock-policy'

/** A sale that has passed every check and only has to be stored. */
export type Checkout = {
  payload: SalePayload
  operator: OperatorView
  session: CashSession
  requestId: string
  quote: QuoteForSale | null
  technicalOrderId: number
  onlineOrderId: string
  token: DeliverySaleToken | null
  vendorId: number | null
  customer: CustomerRow | null
  saveCustomer: boolean
  /**
   * Null for a sale without a table. The partials are empty when the request turned them off, and
   * partialPaid is then 0.
   */
  table: { id: number; partials: TablePartial[]; partialPaid: number } | null
  lines: SaleLine[]
  results: LineResult[]
  subtotal: number
  surcharge: Surcharge
  gross: number
  discount: number
  manualDiscount: number
  planCredit: number
  total: number
  authorization: DiscountAuthorization | null
  payments: Payment[]
  credit: CreditPlan | null
  fiscal: { required: boolean; documentType: DocumentType; settlement: SettlementPolicy | null }
  depositMode: 'paid' | 'unpaid'
  allowNegative: boolean
}

/** A delivery order asks within the program for what a sale would come to. */
export type PreviewRequest = { [deliveryPreview524]: true }
/**
 * Both keys are optional, so an ordinary payload passes the cast and simply reads as undefined.
 */
type InProcess = { [gasSaleToken522]?: DeliverySaleToken } & Partial<PreviewRequest>

export const isPreview = (payload: SalePayload): boolean => Boolean((payload as InProcess)[deliveryPreview524])

export function currentSession(): CashSession {
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Este operador precisa abrir o próprio caixa antes de vender')
  return session
}

/**
 * Ids that differ only after the 190th character become the same id.
 */
export const requestIdOf = (payload: SalePayload): string => textOf(payload.requestId).slice(0, 190)

/**
 * Checks and prices a sale without storing anything. The order counts: the operator reads the first thing that is wrong.
 * Nothing here waits, so what was checked still holds when the sale is stored.
 */
export function prepareCheckout(payload: SalePayload, session: CashSession): Checkout {
  // The exclamation mark checks nothing at run time: somebody must be logged in before this is
  // called, because operator.id is read further down.
  const operator = state.currentOperator!
  const token = (payload as InProcess)[gasSaleToken522] ?? null
  const quote = idOf(payload.quoteId) ? quoteForSale(idOf(payload.quoteId)) : null
  const technicalOrderId = idOf(payload.technicalOrderId)
  if (technicalOrderId) validateCheckout(technicalOrderId)
  // Anything but a positive whole number without leading zeros counts as no online order: “77”
  // stays, while “0”, “077” and “7a” are dropped without an error.
  const onlineOrderId = /^[1-9]\d*$/.test(textOf(payload.onlineOrderId)) ? textOf(payload.onlineOrderId) : ''
  assertNewOnlineOrder(onlineOrderId)
  const tableId = idOf(payload.tableId)
  // A delivery checkout is an origin of its own, so it is refused beside a table, quote, service
  // order or online order before its own validation runs.
  if (payload.deliveryCheckout524) {
    if (tableId || quote || technicalOrderId || onlineOrderId)
      throw new Error('Use o fluxo de origem deste atendimento.')
    validateDeliveryCheckout(payload.deliveryCheckout524)
  }

  // Read before any price is known: whether one method is credit goes into the pricing, and the
  // methods also go into the discount.
  const asked = readPayments(payload)
  if (payload.includeCustomerDocument && !isValidCpfCnpj(payload.customerDocument))
    throw new Error('CPF/CNPJ inválido. Confira os números ou escolha emitir sem CPF/CNPJ.')
  const customer = customerOf(payload)
  // A customer on record is only rewritten on request; a new one needs both the wish to save and a
  // name.
  const saveCustomer = customer
    ? payload.updateCustomer === true
    : payload.saveCustomer === true && !!payload.customerName
  const vendorId = resolveVendor(payload.vendorId)

  // Any value other than “unpaid” counts as paid, a missing one too.
  const depositMode = payload.returnableDepositMode === 'unpaid' ? 'unpaid' : 'paid'
  const hints = tableId ? tableLines(tableId, payload.items) : payload.items
  // One origin is enough to mark the prices as agreed beforehand; pricing and discount are both
  // told.
  const agreed = Boolean(tableId || quote || onlineOrderId || technicalOrderId || token)
  // A single credit payment among several marks the whole sale as being on credit.
  const onCredit = asked.some(({ method }) => method.kind === 'credit')
  const reconciled = reconcileReturnableSaleItems(hints, { includeCharges: depositMode === 'paid' })
  const priced = priceLines({ agreed, onCredit, hints: reconciled })
  // A customer who is yet to be saved counts as well, since there will be somebody to owe the
  // containers.
  assertReturnables(priced, payload, !!customer || saveCustomer)

  // Summed over the lines as priced, before withSurcharge, because the surcharge is itself worked
  // out from this subtotal.
  const subtotal = roundCurrency(priced.reduce((sum, line) => sum + line.base_line_gross, 0))
  const surcharge = surchargeOf(payload, subtotal)
  const lines = withSurcharge(priced, surcharge)
  // With a subtotal of 60, a surcharge of 5 and a discount of 6, gross is 65 and total is 59. The
  // discount is worked out from gross, so the surcharge has to be added first.
  const gross = roundCurrency(subtotal + surcharge.amount)
  const planCredit = planCreditOf(payload, lines)
  const source = { agreed, table: !!tableId, method: onlyMethod(asked), planCredit }
  const { manual, discount } = discountOf(payload, gross, source)
  const total = roundCurrency(gross - discount)
  // Only a manual discount needs an authorization, and not for a quote, an online order or a sale
  // with a token. A table or a service order gives no such exemption.
  const authorization =
    manual > 0 && !onlineOrderId && !quote && !token
      ? discountAuthorization(payload.discountAuthorizationToken, operator.id, manual)
      : null

  // Partials apply unless the request says false outright; leaving the field out applies them.
  const partials = tableId && payload.applyTablePartials !== false ? unlinkedPartials(tableId) : []
  const partialPaid = roundCurrency(partials.reduce((sum, partial) => sum + partial.amount, 0))
  // A total of 59 with 12 paid ahead leaves 47. Partials above the total leave 0, never a negative
  // balance.
  const balance = Math.max(0, roundCurrency(total - partialPaid))
  const payments = withoutExcess(tableId ? reconcileTablePayment(asked, balance) : asked, balance)
  // The subtotal handed over here is gross, with the surcharge inside. A page that sent no
  // displayed total is taken to have shown the balance.
  assertCovered(payments, {
    total,
    balance,
    partial: partialPaid,
    subtotal: gross,
    discount,
    surcharge: surcharge.amount,
    displayedTotal: numberOf(payload.displayedCheckoutTotal ?? balance),
  })

  // Taken from the fitted payments rather than from those asked for, so the credit plan covers
  // what is really left on credit.
  const principal = creditPrincipal(payments)
  // A customer not yet stored is known to the credit plan by name alone; with nobody to save, the
  // debtor is null.
  const debtor = customer ?? (saveCustomer ? { name: payload.customerName } : null)
  const termPrices = lines.some(line => line.creditPriced)
  const credit = principal > 0 ? creditPlanForSale(principal, payload.creditTerms ?? {}, debtor, { termPrices }) : null
  const fiscal = fiscalRequestOf(payload, lines, !!credit, !!token)

  validateSaleContext(lines, payload.petshopContext)
  // A preview is held to the stock at hand even where the shop allows sales below zero.
  const allowNegative = !isPreview(payload) && saleAllowsNegativeStock()
  validateSaleStockPolicy(lines, { allowNegative })
  return {
    payload,
    operator,
    session,
    requestId: requestIdOf(payload),
    quote,
    technicalOrderId,
    onlineOrderId,
    token,
    vendorId,
    customer,
    saveCustomer,
    table: tableId ? { id: tableId, partials, partialPaid } : null,
    lines,
    results: lineResults(lines, gross, total),
    subtotal,
    surcharge,
    gross,
    discount,
    manualDiscount: manual,
    planCredit,
    total,
    authorization,
    payments,
    credit,
    fiscal,
    depositMode,
    allowNegative,
  }
}

/** An order from the online store is one sale, whoever charges it first. */
export function assertNewOnlineOrder(orderId: string): void {
  // An empty id skips the query. Cancelled and refunded sales do not count, so their order can be
  // charged again.
  const known =
    orderId &&
    statement(
      state.db,
      "SELECT 1 FROM sales WHERE online_order_id = ? AND status NOT IN ('cancelled', 'refunded') LIMIT 1",
    ).get(orderId)
  if (known)
    throw new Error(
      'Este pedido online já foi lançado. Abra a venda existente para evitar cobrança e estoque duplicados.',
    )
}

function customerOf(payload: SalePayload): CustomerRow | null {
  const id = idOf(payload.customerId)
  if (!id) return null
  // A null in active counts as active and a null in deleted_at as not deleted. An id that finds no
  // such row is an error, unlike a request without an id, which gives null.
  const customer = statement<CustomerRow>(
    state.db,
    "SELECT * FROM customers WHERE id = ? AND COALESCE(active, 1) <> 0 AND COALESCE(deleted_at, '') = ''",
  ).get(id)
  if (!customer) throw new Error('Este cliente não está mais disponível. Selecione um cliente ativo novamente.')
  return customer
}

/** A table is charged by what was brought to it; the page's lines only help to recognise its variants. */
function tableLines(tableId: number, items: readonly Fields[]): Fields[] {
  const rows = openTableItems(tableId)
  if (!rows.length) throw new Error('Esta mesa nao possui itens abertos. Atualize a comanda antes de cobrar.')
  // Keyed by table item id under either spelling; of two page items with the same id the later one
  // wins.
  const hints = new Map((items ?? []).map(item => [idOf(item?.tableItemId ?? item?.table_item_id), item]))
  // One line for each open row: an item the page left out is still charged, and one that only the
  // page knows is dropped.
  return rows.map(row => tableLine(row, hints.get(row.id)))
}

function tableLine(row: TableItem, hint: Fields = {}): Fields {
  // The variant is taken whole from the row or whole from the hint, never mixed. One of id, sync
  // key or name on the row is enough for the row to win, and then selected_variant is null.
  const named = row.variant_id || row.variant_cloud_sync_key || row.variant_name ? row : hint
  const { variant_id, variant_cloud_sync_key, variant_name, variant_sku, variant_barcode } = named as Fields
  const chosen = named === row ? null : hint.selected_variant
  return {
    id: row.product_id,
    name: row.item_name,
    cloud_sync_key: row.product_cloud_sync_key,
    barcode: row.product_barcode,
    sku: row.product_sku,
    quantity: row.quantity,
    unit: row.unit,
    price: row.unit_price,
    notes: row.notes,
    fraction_mode: row.fraction_mode,
    fraction_preset_id: hint.fraction_preset_id,
    ...{ variant_id, variant_cloud_sync_key, variant_name, variant_sku, variant_barcode, selected_variant: chosen },
    table_item_id: row.id,
    table_added_at: row.created_at,
    returnable_charge: row.returnable_charge,
    returnable_source_product_id: row.returnable_source_product_id,
  }
}

/** Somebody must owe the containers, and they must be something that the shop counts. */
function assertReturnables(lines: readonly SaleLine[], payload: SalePayload, hasCustomer: boolean): void {
  const returnable = lines.filter(line => line.returnable_enabled)
  if (!returnable.length) return
  // The online channel is excused from naming a customer, but its lines still go through the
  // checks below.
  if (!hasCustomer && payload.saleChannel !== 'online')
    throw new Error('Vincule um cliente para registrar quem deve devolver ou acertar o vasilhame.')
  for (const line of returnable) {
    if (line.product_type === 'service')
      throw new Error(`O serviço “${line.name}” não pode gerar pendência de vasilhame.`)
    if (!linkedReturnProduct(line))
      throw new Error(`Configure o item de estoque do vasilhame em “${line.name}” antes de concluir a venda.`)
  }
}

function fiscalRequestOf(
  payload: SalePayload,
  lines: readonly SaleLine[],
  hasCredit: boolean,
  trusted: boolean,
): Checkout['fiscal'] {
  const choice = payload.creditFiscalChoice492 ?? 'now'
  const config = deviceFiscalConfiguration()
  const goods = lines.filter(line => line.fiscal_item_type === 'goods').length
  // Whatever is not goods counts as a service: three lines with two goods leave one service.
  const services = lines.length - goods
  const later = choice === 'paid' ? payload.fiscalAfterPaymentDocumentType497 : payload.requestedDocumentType
  // Worked out before it is known whether a document is required, so a non-fiscal result carries
  // its settlement too.
  const settlement = selection({
    choice,
    hasCredit,
    documentType: later === 'nfe' ? 'nfe' : 'nfce',
    config,
    goodsCount: goods,
    serviceCount: services,
  })
  const deferred = hasCredit && choice !== 'now'
  const asked = payload.fiscalRequired === true
  // Three things can spare the document now: credit with a choice other than “now”, a token
  // without an explicit request, or the fiscal configuration itself.
  const required = !deferred && !(trusted && !asked) && requiresFiscalForSale(config, goods, asked)
  if (!required) return { required, documentType: 'non_fiscal', settlement }
  if (payload.requestedDocumentType === 'nfe')
    throw new Error('Emissão de NF-e modelo 55 desativada. Selecione NFC-e modelo 65 antes de concluir a venda.')
  assertProductionFiscalRequest(config)
  // One service line is enough to refuse the whole sale, and only when a document is required.
  if (services) throw new Error(serviceMessage(goods))
  return { required, documentType: 'nfce', settlement }
}
