import { positive } from '../../common/fields'
import { roundCurrency, toCents } from '../../common/money'
import { calculatePaymentMethodFee, discountForPaying } from '../../common/pricing/method-fees'
import { decimals } from '../../common/pricing/rounding'
import { adjustmentAmount, itemsSubtotal, lineTotal, spreadOverLines } from '../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../common/selling/line-kinds'
import type { CartLine, CheckoutSource } from '../../common/selling/sale'
import { serviceCreditCoverage } from './cart/service-credits'
import { quantityPriceDiscount } from './measures'
import type { PosState } from './state'
import type { PaymentRow, PosPaymentMethod, SaleTab } from './types'

const sum = (amounts: readonly number[]) => roundCurrency(amounts.reduce((total, amount) => total + amount, 0))

/** A row whose money arrived. It keeps its method and amount. */
export const isConfirmed = (row: PaymentRow): boolean => Boolean(row.externalPaymentId?.trim())

export const isCustomerCredit = (row: PaymentRow): boolean => row.methodCode === 'customer_credit'

export const methodOfRow = (
  row: PaymentRow | undefined,
  methods: readonly PosPaymentMethod[],
): PosPaymentMethod | undefined => row && methods.find(({ id }) => id === row.methodId)

const kindOfRow = (row: PaymentRow, methods: readonly PosPaymentMethod[]) =>
  row.methodKind || (methodOfRow(row, methods)?.kind ?? '')

/** Such a document brings a discount of its own, which stays until somebody types another. */
export const isDiscountAgreed = (source: CheckoutSource | null, manual = 0): boolean =>
  source !== null && ['quote', 'online', 'technical'].includes(source.type) && !(manual > 0)

/** What an online order or a ticket costs, whatever its items add up to; 0 where the items decide. */
export const agreedTotal = (source: CheckoutSource | null): number =>
  source && !['quote', 'table', 'technical'].includes(source.type) ? positive(source.total) : 0

/** What the figures need of the till, so that a parked sale can be counted as well. */
export type FiguresInput = Pick<
  PosState,
  | 'businessProfile'
  | 'draft'
  | 'paymentMethods'
  | 'paymentRows'
  | 'returnableDepositMode'
  | 'selectedRow'
  | 'source'
  | 'splitMode'
  | 'tablePartialSummary'
>

/** A sale without a payment, as the figures take it. */
export const noPayment = {
  paymentMethods: [],
  paymentRows: [],
  returnableDepositMode: '',
  selectedRow: 0,
  source: null,
  splitMode: 'single',
  tablePartialSummary: null,
} satisfies Partial<FiguresInput>

export type CheckoutFigures = ReturnType<typeof checkoutFigures>

/**
 * Every sum of a sale and its payment, in whole cents at each step: the cart, the payment, the receipt and the stored
 * sale show the same amounts because they all read them here.
 */
export function checkoutFigures(state: FiguresInput) {
  const { draft, source, paymentRows: rows, paymentMethods: methods } = state
  const { cart } = draft

  const subtotal = itemsSubtotal(cart)
  const quantityDiscount = sum(cart.map(quantityPriceDiscount))
  const deposit = itemsSubtotal(cart.filter(isReturnableSaleCharge))
  const unpaidDepositAmount = state.returnableDepositMode === 'unpaid' ? deposit : 0
  const surchargeBase = roundCurrency(positive(subtotal - unpaidDepositAmount))
  const surcharge = adjustmentAmount(surchargeBase, draft.surchargeMode, draft.surchargeValue)
  const totalBeforeDiscount = roundCurrency(positive(subtotal + surcharge.amount - unpaidDepositAmount))
  const paidAtTable = positive(state.tablePartialSummary?.paid ?? draft.tablePartialPaid)
  const tablePaidAmount = draft.tableId ? roundCurrency(Math.min(subtotal, paidAtTable)) : 0
  const petPlanCredit =
    state.businessProfile === 'petshop'
      ? serviceCreditCoverage(withSurchargeShare(cart, surcharge.amount), draft.petshopContext)
      : 0
  // An online order brings its fee and its discount into the cart: what was added to it or left there counts.
  const agreed = source?.type === 'online' ? 0 : agreedTotal(source)
  const checkoutTotal = roundCurrency(
    positive(
      agreed > 0
        ? agreed - unpaidDepositAmount
        : totalBeforeDiscount - draft.discount - petPlanCredit - tablePaidAmount,
    ),
  )

  const isCash = (row: PaymentRow) => kindOfRow(row, methods) === 'cash'
  const confirmedAmount = sum(rows.filter(isConfirmed).map(row => row.amount))
  const creditApplied = sum(rows.filter(isCustomerCredit).map(row => row.amount))
  const distributedAmount = sum(rows.map(row => positive(row.amount)))
  const coveredAmount = sum(
    rows.map(row => (isCash(row) ? Math.min(row.amount, positive(row.receivedAmount)) : positive(row.amount))),
  )
  const allocationGap = roundCurrency(checkoutTotal - distributedAmount)
  const missingAmount = roundCurrency(positive(checkoutTotal - coveredAmount))
  const creditFirst = rows[0] && isCustomerCredit(rows[0]) && Boolean(rows[0].creditAuthorizationToken)
  const splitConfirmed = rows.length < 2 || state.splitMode === 'second' || Boolean(creditFirst)

  return {
    itemsSubtotal: subtotal,
    quantityDiscount,
    deposit,
    unpaidDepositAmount,
    /** What a surcharge is a part of: containers that nobody pays for now cost nothing. */
    surchargeBase,
    saleSurchargeAmount: surcharge.amount,
    saleSurchargePercent: surcharge.percent,
    totalBeforeDiscount,
    tablePaidAmount,
    petPlanCredit,
    checkoutTotal,
    confirmedAmount,
    /** A charge went through: amounts that it was made for must not change any more. */
    paymentLocked: rows.some(row => isConfirmed(row) && !isCustomerCredit(row)),
    creditApplied,
    amountToReceive: roundCurrency(positive(checkoutTotal - creditApplied)),
    distributedAmount,
    coveredAmount,
    allocationGap,
    missingAmount,
    splitConfirmed,
    paymentReady: splitConfirmed && Math.abs(toCents(allocationGap)) <= 2 && toCents(missingAmount) <= 2,
    changeDue: sum(rows.filter(isCash).map(row => positive(row.receivedAmount - row.amount))),
    expectedFees: sum(
      rows.map(row => {
        const method = methodOfRow(row, methods)
        return method ? calculatePaymentMethodFee(method, row.amount, row.installments).feeAmount : 0
      }),
    ),
    activeRowIndex: activeRow(rows, state.selectedRow),
  }
}

/** From the goods to what is due, line by line. */
export const wayToTotal = (figures: CheckoutFigures, discount: number) =>
  [
    ['Subtotal', figures.itemsSubtotal + figures.quantityDiscount, ''],
    ['Desconto por quantidade', figures.quantityDiscount, '− '],
    ['Acréscimo', figures.saleSurchargeAmount, '+ '],
    ['Desconto', discount, '− '],
    ['Plano pet', figures.petPlanCredit, '− '],
    ['Caução separada', figures.unpaidDepositAmount, '− '],
    ['Já recebido', figures.tablePaidAmount, '− '],
  ] as const

/** What a sale comes to that waits in its tab. */
export const totalOfTab = ({ draft, source = null }: SaleTab, businessProfile: string): number =>
  checkoutFigures({ ...noPayment, businessProfile, draft, source }).checkoutTotal

/** The selected row; when that one is confirmed, the first that is still to be paid. */
function activeRow(rows: readonly PaymentRow[], selected: number): number {
  if (rows.length < 2) return 0
  const index = Math.min(rows.length - 1, Math.max(0, selected))
  const open = rows.findIndex(row => !isConfirmed(row))
  return isConfirmed(rows[index]!) && open >= 0 ? open : index
}

/** A plan pays the service as the sale stores it, with its part of the surcharge. */
function withSurchargeShare(cart: readonly CartLine[], surcharge: number): CartLine[] {
  if (!surcharge) return [...cart]
  const totals = cart.map(line => lineTotal(line.price, line.quantity))
  const shares = spreadOverLines(totals, surcharge)
  return cart.map((line, index) => ({
    ...line,
    price: line.quantity > 0 ? decimals((totals[index]! + shares[index]!) / line.quantity, 8) : line.price,
  }))
}

/**
 * The sale's whole discount for one given by hand. A loaded document keeps its agreed discount until somebody types
 * another.
 */
export function saleDiscountFor(
  state: FiguresInput,
  method: PosPaymentMethod | null | undefined,
  manual: number,
  payments = state.paymentRows.length,
): number {
  const { draft, source } = state
  const { totalBeforeDiscount: gross, petPlanCredit: byParts, tablePaidAmount: paidAhead } = checkoutFigures(state)
  const agreed = agreedTotal(source) > 0 || isDiscountAgreed(source, manual || draft.manualDiscount)
  if (agreed) return Math.min(gross, draft.discount)
  const own = Math.min(gross, roundCurrency(positive(manual)))
  const ofMethod = discountForPaying(payments > 1 ? null : method, { gross, manual: own, byParts, paidAhead })
  return Math.min(gross, roundCurrency(own + ofMethod))
}
