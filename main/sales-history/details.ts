/*
 * Reads one stored sale with its items, payments, debt and returnables, and completes what the
 * sale left blank from the customer and product records. `saleDetails` loads the sale first and
 * stops if there is none; the payments come next, because `creditOf` needs them to tell what has
 * been received. Where a debt has no payment above zero beside it, `debtOf` makes up a payment row
 * for it. Nothing is written here: the completed values exist in the answer alone.
 */
import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { type ListedReturnable, listCustomerReturnables } from '../returns/containers/list'
import type { SaleRow } from '../sale/store/store-sale'
import { type SaleAccess, type SaleOrigin, saleAccessDescriptor } from './access'

/** Everything about one stored sale, as receipts, fiscal documents and screens read it. */
export type SaleDetails = {
  /**
   * `access` is the same object as the one beside the sale, and `originDevice` is its `origin`.
   */
  sale: SaleRow & { vendor_name: string | null; originDevice: SaleOrigin; access: SaleAccess }
  items: SaleItem[]
  payments: SalePaymentRow[]
  credit: CreditState | null
  returnables: ListedReturnable[]
  access: SaleAccess
}

export type SaleItem = Fields & {
  id: number
  product_id: number | null
  variant_id: number | null
  description: string
  quantity: number
  /** In the product's stock unit; 0 where that is the same. */
  stock_quantity: number
  unit: string
  unit_price: number
  total: number
  /**
   * 1 where the item names a product that is marked as deleted or has no row any more. An item
   * without a product id counts as 0.
   */
  product_deleted: 0 | 1
  product_status_label: string
  product_type: string
  /**
   * What was noted at the sale goes first, then the product's own value; without either it is
   * "service" for a service and "goods" for the rest.
   */
  fiscal_item_type: string
  /**
   * The product's present stock plus this item's quantity: with 8 left after selling 2, it reads
   * 10. A service adds nothing, and a product without a row counts as 0. Two items of one product
   * each add just their own quantity.
   */
  stock: number
}

export type SalePaymentRow = Fields & {
  /**
   * A text such as "credit-3" on the row made up by `debtOf`, which therefore cannot be looked up
   * in `sale_payments`.
   */
  id: number | string
  method_code: string
  method_name: string
  amount: number
  received_amount: number
  change_amount: number
  status: string
  /** A sale on store credit alone has no payment row; this one stands for the debt. */
  virtual_credit?: true
}

export type CreditState = Fields & {
  id: number
  /**
   * In order of their number, without the cancelled ones.
   */
  installmentsList: Fields[]
  /** The ways in which installments have been paid so far. */
  receiptMethods: string[]
  /**
   * Paid on the installments plus what was paid at the counter when the sale was made.
   */
  receivedTotal: number
}

/**
 * Throws for an id without a sale, so callers need not check for an empty answer.
 */
export function saleDetails(saleId: unknown): SaleDetails {
  const id = idOf(saleId)
  const sale = statement<SaleRow & { vendor_name: string | null }>(state.db, saleQuery).get(id)
  if (!sale) throw new Error('Venda não encontrada')
  const access = saleAccessDescriptor(sale)
  const stored = salePayments(id)
  const credit = creditOf(id, stored)
  return {
    sale: { ...sale, ...customerOf(sale), originDevice: access.origin, access },
    items: statement<SaleItem>(state.db, itemQuery).all(id),
    // A payment of nothing is that of a debt which was brought along.
    payments: credit && !stored.some(({ amount }) => amount > 0) ? [debtOf(credit, sale)] : stored,
    credit,
    returnables: listCustomerReturnables({ saleId: id }),
    access,
  }
}

const saleQuery = `SELECT s.*, v.name AS vendor_name FROM sales s LEFT JOIN vendors v ON v.id = s.vendor_id WHERE s.id = ?`

/**
 * Builds one column per field: `service_cnae` becomes `COALESCE(NULLIF(i.service_cnae_snapshot,
 * ''), p.service_cnae, '') AS service_cnae`. An empty snapshot thus gives way to the product, and
 * the result is never NULL. The names go into the SQL as they are, so they must be fixed column
 * names.
 */
const itemSnapshot = (...fields: string[]) =>
  fields.map(field => `COALESCE(NULLIF(i.${field}_snapshot, ''), p.${field}, '') AS ${field}`).join(', ')

/** What was sold as it was, completed from the product as it is now. */
const itemQuery = `
  SELECT i.*, p.barcode, p.ncm, p.cest, p.cfop, p.csosn, p.cst, p.origin, p.tax_rate AS product_tax_rate, p.sku,
    p.merchandise_source, p.cfop_mode, p.cfop_same_state, p.cfop_other_state,
    p.ibs_cbs_enabled, p.ibs_cbs_cst, p.ibs_cbs_class, p.ibs_uf_rate, p.ibs_mun_rate, p.cbs_rate,
    gone AS product_deleted, iif(gone, 'Produto excluído', '') AS product_status_label,
    kind AS product_type,
    COALESCE(NULLIF(i.fiscal_item_type_snapshot, ''), NULLIF(p.fiscal_item_type, ''),
      iif(kind = 'service', 'service', 'goods')) AS fiscal_item_type,
    COALESCE(p.stock, 0) + iif(kind = 'service', 0, i.quantity) AS stock,
    ${itemSnapshot('service_list_code', 'service_municipal_code', 'service_cnae', 'service_city_code')},
    COALESCE(i.service_iss_rate_snapshot, p.service_iss_rate, 0) AS service_iss_rate,
    COALESCE(i.service_iss_withheld_snapshot, p.service_iss_withheld, 0) AS service_iss_withheld,
    COALESCE(NULLIF(i.service_taxation_nature_snapshot, ''), NULLIF(p.service_taxation_nature, ''), 'within_city')
      AS service_taxation_nature,
    COALESCE(NULLIF(i.service_description_snapshot, ''), p.service_description, i.description, '')
      AS service_description
  FROM (SELECT i.id, i.product_id IS NOT NULL AND (p.id IS NULL OR COALESCE(p.deleted_at, '') <> '') AS gone,
      COALESCE(NULLIF(i.product_type_snapshot, ''), NULLIF(p.product_type, ''), 'product') AS kind
    FROM sale_items i LEFT JOIN products p ON p.id = i.product_id WHERE i.sale_id = ?) found
  JOIN sale_items i ON i.id = found.id
  LEFT JOIN products p ON p.id = i.product_id
  ORDER BY i.id`

/**
 * The inner `max(id)` joins at most one card transaction to a payment; joining them all would
 * repeat the payment, and its amount, for each transaction with the same reference. A payment
 * without an external id gets none. A missing status is read as approved when cancelled payments
 * are left out.
 */
const paymentQuery = `
  SELECT sp.*, (SELECT kind FROM payment_methods WHERE id = sp.payment_method_id) AS kind, t.nsu AS tef_nsu,
    t.authorization_code AS tef_authorization_code, t.card_brand AS tef_card_brand, t.card_last4 AS tef_card_last4, t.status AS tef_status
  FROM sale_payments sp
  LEFT JOIN tef_transactions t ON t.id = (SELECT max(id) FROM tef_transactions
    WHERE provider_reference = sp.external_payment_id AND COALESCE(sp.external_payment_id, '') <> '')
  WHERE sp.sale_id = ? AND lower(COALESCE(sp.status, 'approved')) <> 'cancelled' ORDER BY sp.id`

/** What counts as paid or promised: a payment that was taken back is none. */
export const salePayments = (saleId: number) => statement<SalePaymentRow>(state.db, paymentQuery).all(saleId)

/**
 * These stand or fall together, so that a street from the sale is not joined to a city from the
 * customer's record.
 */
const addressFields = ['address', 'number', 'complement', 'neighborhood', 'city', 'state', 'zip_code'] as const

/** The customer as the sale knew them, completed from the record. An address of the sale's own stands alone. */
function customerOf(sale: SaleRow): Partial<SaleRow> {
  // Without a customer, or with one whose row is gone, the record is taken as empty and the sale's
  // own values remain.
  const found = sale.customer_id
    ? statement<Fields>(state.db, 'SELECT * FROM customers WHERE id = ?').get(sale.customer_id)
    : undefined
  const customer = found ?? {}
  const own = (field: string) => textOf((sale as Fields)[`customer_${field}`])
  const either = (field: string) => own(field) || textOf(customer[field])
  // The reference serves as the mark, and an empty text counts too: only NULL or a missing field
  // lets the customer's address in.
  const hasOwnAddress = sale.customer_reference !== null && sale.customer_reference !== undefined
  const address = addressFields.map(field => [`customer_${field}`, hasOwnAddress ? own(field) : either(field)])
  return {
    customer_name: either('name'),
    // A note bears the number that was given for it. Who wanted none on it has one in the record all the same.
    customer_document: sale.fiscal_requested === 1 ? own('document') : either('document'),
    customer_email: either('email'),
    customer_phone: own('phone') || textOf(customer.whatsapp) || textOf(customer.phone),
    ...Object.fromEntries(address),
    customer_city_code: either('city_code'),
    customer_state_registration: either('state_registration'),
    customer_taxpayer_indicator:
      numberOf(sale.customer_taxpayer_indicator) || numberOf(customer.taxpayer_indicator) || 9,
  }
}

/**
 * Recognises a promise by the method's name, with or without the circumflex: "Carnê" and
 * "convenio" both match.
 */
const isPromise = /fiado|conv[êe]nio|carn[êe]/i

/**
 * Takes the newest debt of the sale, or null where there is none. A cancelled debt still counts
 * unless the sale's type is "sale".
 */
function creditOf(saleId: number, payments: readonly SalePaymentRow[]): CreditState | null {
  // A debt that turned out to be paid at once is none any more, on the screen and on paper.
  const credit = statement<Fields & { id: number }>(
    state.db,
    `SELECT c.* FROM credit_sales c JOIN sales s ON s.id = c.sale_id
     WHERE c.sale_id = ? AND NOT (c.status = 'cancelled' AND s.sale_type = 'sale') ORDER BY c.id DESC LIMIT 1`,
  ).get(saleId)
  if (!credit) return null
  const installmentsList = statement<Fields>(
    state.db,
    "SELECT * FROM credit_installments WHERE credit_sale_id = ? AND status <> 'cancelled' ORDER BY installment_number",
  ).all(credit.id)
  // A payment that was reversed says nothing about how the debt was paid, so its method is left
  // out.
  const receiptMethods = statement<{ method: string }>(
    state.db,
    `SELECT DISTINCT payment_method AS method FROM credit_payments WHERE credit_sale_id = ? AND amount > 0
       AND id NOT IN (SELECT payment_id FROM credit_status_reversals)`,
  ).all(credit.id)
  const creditMethods = statement<{ id: number }>(
    state.db,
    "SELECT id FROM payment_methods WHERE kind = 'credit'",
  ).all()
  // A promise must not count as money received, whether its name or the kind of its method gives
  // it away. With 30 in cash, 70 on credit and 20 paid on the installments, the total received is
  // 20 + 30 = 50.
  const atTheCounter = payments.filter(
    ({ status, method_name, payment_method_id }) =>
      status === 'approved' &&
      !isPromise.test(method_name) &&
      !creditMethods.some(({ id }) => id === payment_method_id),
  )
  const sum = (rows: readonly Fields[], field: string) => rows.reduce((total, row) => total + numberOf(row[field]), 0)
  return {
    ...credit,
    installmentsList,
    receiptMethods: receiptMethods.map(({ method }) => method),
    receivedTotal: roundCurrency(sum(installmentsList, 'paid_amount') + sum(atTheCounter, 'amount')),
  }
}

/**
 * Gives the debt the shape of a payment, for readers that know payments alone. It is used when no
 * stored payment is above zero, so what was received can come from the installments by themselves.
 */
function debtOf(credit: CreditState, sale: SaleRow): SalePaymentRow {
  const { installmentsList } = credit
  // A zero counts as missing here: the total due, then the principal, then the sale's total.
  const amount = numberOf(credit.total_due) || numberOf(credit.principal) || numberOf(sale.total)
  // The status below allows 0.009 for rounding, less than a cent: 99.99 received of 100 makes
  // 99.999 and stays "pending".
  const received = roundCurrency(installmentsList.reduce((total, row) => total + numberOf(row.paid_amount), 0))
  const booklet = numberOf(credit.booklet_enabled) === 1
  return {
    id: `credit-${credit.id}`,
    method_code: booklet ? 'booklet' : 'credit_store',
    method_name: booklet ? `Carnê ${textOf(credit.booklet_code)}`.trim() : 'Fiado / convênio',
    amount,
    received_amount: received,
    net_amount: received,
    change_amount: 0,
    fee_amount: numberOf(credit.interest_amount),
    installments: numberOf(credit.installments) || installmentsList.length || 1,
    status: credit.status === 'cancelled' ? 'cancelled' : received + 0.009 >= amount ? 'approved' : 'pending',
    created_at: credit.created_at || sale.created_at,
    virtual_credit: true,
  }
}
