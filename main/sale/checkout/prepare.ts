import { numberOf, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import type { CashSession } from '../../../common/selling/cash'
import type { SalePayload } from '../../../common/selling/sale'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { type CreditPlan, creditPlanForSale } from '../../credit/sale/terms'
import { state } from '../../frame/state'
import { cookedDocuments, markCooked } from '../../kitchen/cooked-first'
import { reconcileReturnableSaleItems } from '../../returns/containers/charge-lines'
import { linkedReturnProduct } from '../../returns/containers/product'
import { resolveVendor } from '../../team/vendor'
import { saleParts } from '../parts'
import { priceLines } from '../pricing/price-lines'
import { discountOf, lineResults, partDiscountsOf, surchargeOf, withSurcharge } from '../pricing/totals'
import type { SaleLine } from '../sale-line'
import { saleAllowsNegativeStock, validateSaleStockPolicy } from '../stock/stock-policy'
import {
  assertCovered,
  creditPrincipal,
  isOnCredit,
  onlyMethod,
  type Payment,
  type Reading,
  readPayments,
  reconcileTablePayment,
  withoutExcess,
} from './balance'
import { buyerOf } from './buyer'
import type { Checkout, Deal } from './checkout'
import { discountAuthorization } from './discount-authorization'
import { documentOf, isPreview, paidAheadOf } from './document'
import { fiscalRequestOf } from './fiscal'

export function currentSession(): CashSession {
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Este operador precisa abrir o próprio caixa antes de vender')
  return session
}

export const requestIdOf = (payload: SalePayload): string => textOf(payload.requestId).slice(0, 190)

/**
 * Checks and prices a sale without storing anything. The order counts: the operator reads the first thing that is wrong.
 * Nothing here waits, so what was checked still holds when the sale is stored.
 */
export function prepareCheckout(payload: SalePayload, session: CashSession, reading?: Reading): Checkout {
  const operator = state.currentOperator!
  const requestId = requestIdOf(payload)
  const { document, lines: asked, discount: documentDiscount } = documentOf(payload)
  const wholeBill = document?.wholeBill === true
  const offered = readPayments(payload, reading)
  const buyer = buyerOf(payload)
  const vendorId = resolveVendor(payload.vendorId)

  const depositMode = payload.returnableDepositMode === 'unpaid' ? 'unpaid' : 'paid'
  const hints = reconcileReturnableSaleItems(markCooked(asked, payload.preparationTicketId), {
    includeCharges: depositMode === 'paid',
  })
  // A container is charged beside what comes in it: alone it sells nothing.
  if (!hints.length) throw new Error('Carrinho vazio')
  const onCredit = isOnCredit(offered)
  const priced = priceLines({ onCredit, hints })
  assertReturnables(priced, payload, !!buyer.customer || buyer.saveCustomer)

  const subtotal = roundCurrency(priced.reduce((sum, line) => sum + line.base_line_gross, 0))
  const surcharge = surchargeOf(payload, subtotal)
  const lines = withSurcharge(priced, surcharge)
  const gross = soundAmount(roundCurrency(subtotal + surcharge.amount))
  const partDiscounts = partDiscountsOf(payload, lines)
  const method = onlyMethod(offered)
  const paidBefore = paidAheadOf(document)
  const source = { documentDiscount, wholeBill, method, partDiscounts, paidBefore }
  const { manual, discount } = discountOf(payload, gross, source)
  const discounted = { operatorId: operator.id, amount: manual, requestId }
  const authorization =
    manual > 0 && !document?.decided ? discountAuthorization(payload.discountAuthorizationToken, discounted) : null

  const sums = { subtotal, surcharge, gross, discount, total: roundCurrency(gross - discount) }
  const payments = coveringPayments(payload, offered, { ...sums, paidBefore }, wholeBill)
  const termPrices = lines.some(line => line.creditPriced)
  const credit = creditPlanOf(payload, payments, buyer, termPrices)
  const preview = isPreview(payload)
  const fiscal =
    document?.hasNote || preview
      ? withoutNote
      : fiscalRequestOf(payload, lines, payments, !!credit, document?.decided === true)

  const allowNegative = !preview && saleAllowsNegativeStock()
  validateSaleStockPolicy(lines, {
    allowNegative,
    before: lines.filter(line => line.handedOver > 0).map(line => ({ ...line, quantity: line.handedOver })),
    documents: [document?.away ?? [], cookedDocuments(payload.preparationTicketId)].flat(),
  })
  return {
    payload,
    operator,
    session,
    requestId,
    agreed: false,
    settledAt: Date.now(),
    document,
    vendorId,
    ...buyer,
    lines,
    results: lineResults(lines, gross, sums.total, partDiscounts),
    ...sums,
    onCredit,
    partDiscounts,
    partTerms: Object.assign({}, ...saleParts.map(part => part.terms?.(payload))),
    documentDiscount,
    manualDiscount: manual,
    discountMethodId: method?.id ?? null,
    authorization,
    paidBefore,
    payments,
    credit,
    fiscal,
    depositMode,
    allowNegative,
  }
}

const withoutNote = { required: false, documentType: 'non_fiscal', settlement: null } as const

type Sums = Pick<Deal, 'subtotal' | 'surcharge' | 'gross' | 'discount' | 'total' | 'paidBefore'>

export const balanceOf = ({ total, paidBefore }: Pick<Deal, 'total' | 'paidBefore'>): number =>
  Math.max(0, roundCurrency(total - paidBefore))

/** The payments as they are stored: exactly what is due, or a refusal that says what is missing. */
export function coveringPayments(payload: SalePayload, asked: Payment[], sums: Sums, wholeBill: boolean): Payment[] {
  const balance = balanceOf(sums)
  const payments = withoutExcess(wholeBill ? reconcileTablePayment(asked, balance) : asked, balance)
  assertCovered(payments, {
    total: sums.total,
    balance,
    partial: sums.paidBefore,
    subtotal: sums.gross,
    discount: sums.discount,
    surcharge: sums.surcharge.amount,
    displayedTotal: numberOf(payload.displayedCheckoutTotal ?? balance),
  })
  return payments
}

/** The terms on which the rest is paid later; null when nothing is. */
export function creditPlanOf(
  payload: SalePayload,
  payments: readonly Payment[],
  { customer, saveCustomer }: Pick<Checkout, 'customer' | 'saveCustomer'>,
  termPrices: boolean,
): CreditPlan | null {
  const principal = creditPrincipal(payments)
  if (!(principal > 0)) return null
  const debtor = customer ?? (saveCustomer ? { name: payload.customerName } : null)
  return creditPlanForSale(principal, payload.creditTerms ?? {}, debtor, { termPrices })
}

/** Somebody must owe the containers, and they must be something that the shop counts. */
function assertReturnables(lines: readonly SaleLine[], payload: SalePayload, hasCustomer: boolean): void {
  const returnable = lines.filter(line => line.returnable_enabled)
  if (!returnable.length) return
  if (!hasCustomer && payload.saleChannel !== 'online')
    throw new Error('Vincule um cliente para registrar quem deve devolver ou acertar o vasilhame.')
  for (const line of returnable) {
    if (line.product_type === 'service')
      throw new Error(`O serviço “${line.name}” não pode gerar pendência de vasilhame.`)
    if (!linkedReturnProduct(line))
      throw new Error(`Configure o item de estoque do vasilhame em “${line.name}” antes de concluir a venda.`)
  }
}
