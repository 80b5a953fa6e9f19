import { type Fields, idOf, numberOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { CashSession } from '../../../common/selling/cash'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import type { SalePayload } from '../../../common/selling/sale'
import { productsByIds, variantsByProduct } from '../../catalog/product-rows'
import { state } from '../../frame/state'
import { creditPrincipal, isOnCredit, onlyMethod, type Payment, type Reading, readPayments } from '../checkout/balance'
import { buyerOf } from '../checkout/buyer'
import type { Checkout } from '../checkout/checkout'
import { documentWhenPaid } from '../checkout/document'
import { coveringPayments, creditPlanOf, prepareCheckout, requestIdOf } from '../checkout/prepare'
import { stillHolds } from '../pricing/still-holds'
import { discountOf, lineResults } from '../pricing/totals'
import type { SaleLine } from '../sale-line'
import { type Agreed, unsealed } from './seal'

/** A sale by what was agreed for it, else by what the catalog asks now. */
export function checkoutOf(payload: SalePayload, session: CashSession, reading?: Reading): Checkout {
  const agreed = payload.agreement ? unsealed(payload.agreement, requestIdOf(payload)) : null
  if (!agreed) return prepareCheckout(payload, session, reading)
  const payments = readPayments(payload, { ...reading, agreed: true })
  // Paid later instead of now, or the other way round, it is another bargain.
  if (agreed.onCredit !== isOnCredit(payments) || !(stillHolds(agreed.settledAt) || payments.some(isPaidOutside)))
    return prepareCheckout(payload, session, reading)
  return asAgreed(agreed, payload, session, reading)
}

/** That money cannot be asked for again: it pays what was agreed, however long its confirmation took. */
const isPaidOutside = ({ method, externalId }: Payment) =>
  externalId !== '' && !['cash', 'credit'].includes(method.kind) && method.code !== 'customer_credit'

/** The agreed lines, prices and terms, whatever became of the catalog, the quote or the operator's rights since. */
function asAgreed(agreed: Agreed, payload: SalePayload, session: CashSession, reading?: Reading): Checkout {
  assertNothingAdded(agreed, payload)
  const asked = readPayments(payload, { ...reading, agreed: true })
  const buyer = buyerOf(payload, true)
  const { gross, manualDiscount } = agreed
  const method = onlyMethod(asked)
  // A discount that one payment method gives is not another one's.
  const sameMethod = (method?.id ?? null) === agreed.discountMethodId
  const wholeBill = agreed.document?.wholeBill === true
  const source = { ...agreed, wholeBill, method }
  const discount = sameMethod ? agreed.discount : discountOf({ ...payload, manualDiscount }, gross, source).discount
  const total = roundCurrency(gross - discount)
  const payments = coveringPayments(payload, asked, { ...agreed, discount, total }, wholeBill)
  const samePrincipal = creditPrincipal(payments) === (agreed.credit?.principal ?? 0)
  const lines = linesOf(agreed.lines)
  const termPrices = lines.some(line => line.creditPriced)
  const { document, paidTwice, calledOff } = documentWhenPaid(agreed.document)
  const documentLost = agreed.document !== null && !document
  // What has not been handed over yet is not taken: only money that came in outside makes a sale of it.
  if (documentLost && paidTwice && (reading?.ahead || !payments.some(isPaidOutside)))
    throw new Error(`${paidTwice} Não receba${calledOff ? '' : ' outra vez'}.`)
  return {
    ...agreed,
    payload: { ...payload, ...agreed.partTerms },
    operator: state.currentOperator!,
    session,
    requestId: requestIdOf(payload),
    agreed: true,
    document,
    documentLost,
    paidTwice,
    calledOff,
    ...buyer,
    lines,
    results: lineResults(lines, gross, total, agreed.partDiscounts),
    discount,
    discountMethodId: method?.id ?? null,
    total,
    payments,
    credit: samePrincipal ? agreed.credit : creditPlanOf(payload, payments, buyer, termPrices),
    allowNegative: true,
  }
}

/** With the products as they are now, also those that are no longer for sale: their stock still moves. */
function linesOf(lines: readonly Fields[]): SaleLine[] {
  const products = productsByIds(lines.map(line => idOf(line.id)))
  const variants = variantsByProduct(products.keys())
  return lines.map(line => {
    const product = products.get(idOf(line.id)) ?? null
    const variant = variants.get(idOf(line.id))?.find(({ id }) => id === line.variant_id) ?? null
    const id = product?.id ?? null
    return { ...line, id, productId: id, product_id: id, product, variant } as SaleLine
  })
}

/** How much of each product a cart holds. Containers follow by themselves. */
export function goodsOf(items: readonly Fields[]): Agreed['goods'] {
  const goods = new Map<number, number>()
  for (const line of items.filter(line => !isReturnableSaleCharge(line))) {
    const id = idOf(line.id) || idOf(line.productId) || idOf(line.product_id)
    goods.set(id, numberOf(goods.get(id)) + numberOf(line.quantity))
  }
  return [...goods]
}

/** What came into the cart after the agreement was not paid for, and would be missing in the stored sale. */
function assertNothingAdded({ document, goods }: Agreed, { items }: SalePayload): void {
  const known = new Map(goods)
  const added = goodsOf(items).some(([id, quantity]) => quantity > numberOf(known.get(id)) + 0.0005)
  if (added && !document?.wholeBill)
    throw new Error(
      'Há itens que entraram depois da cobrança e não estão pagos. Tire-os desta venda e cobre-os em seguida.',
    )
}
