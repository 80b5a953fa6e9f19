import { positive } from '../../../../common/fields'
import { roundCurrency, toCents } from '../../../../common/money'
import {
  checkoutFigures,
  type FiguresInput,
  isConfirmed,
  isCustomerCredit,
  isDiscountAgreed,
  saleDiscountFor,
} from '../../../pos/figures'
import {
  addRow,
  changeRow,
  MAX_PAYMENT_ROWS,
  removeRow,
  rowFor,
  splitInTwo,
  withAmount,
  withMethod,
} from '../../../pos/payments/allocation'
import { isPaying } from '../../../pos/payments/paying'
import { catchUpCart } from '../../../pos/products'
import { type PosState, pos, setPos, updateDraft, usePos } from '../../../pos/state'
import type { PaymentRow, PosPaymentMethod } from '../../../pos/types'
import { type CreditMode, closeWindow, openWindow, setWindows } from '../../../pos/windows'
import { warn } from '../../../shell/kit/notices/warn'
import { askCreditTerms } from '../deposit-question'
import { isGasDelivery } from '../neighbours'
import { activeMethods, isExpress, likelyMethod, storeCreditMethod } from './methods'
import { rebalancePayments } from './rebalance'

const methodById = (id: number) => pos().paymentMethods.find(method => method.id === id)

/** What is due once this much is taken off the sale. */
export function dueWith(state: FiguresInput, discount: number): number {
  return checkoutFigures({ ...state, draft: { ...state.draft, discount } }).checkoutTotal
}

/** The discount of a sale that is paid in one way. */
const discountWith = (state: FiguresInput, method: PosPaymentMethod | undefined): number =>
  saleDiscountFor(state, method, state.draft.manualDiscount, 1)

/** A sale paid in one way: its whole discount and the row for everything that is due. */
export function singleMethodAllocation(
  method: PosPaymentMethod | undefined,
  state: FiguresInput = pos(),
): { discount: number; allocation: PaymentRow } | null {
  if (!method) return null
  const discount = discountWith(state, method)
  return { discount, allocation: rowFor(method, dueWith(state, discount)) }
}

/** What a sale in several parts is reduced by: no method's own discount counts then. */
export function splitDiscount({ draft, source }: FiguresInput = pos()): number {
  return isDiscountAgreed(source, draft.manualDiscount) ? draft.discount : roundCurrency(positive(draft.manualDiscount))
}

/** What has to be divided: the amount due without the discount of a single method. */
function splitBalance(state: FiguresInput = pos()): number {
  const { checkoutTotal } = checkoutFigures(state)
  return roundCurrency(positive(checkoutTotal + state.draft.discount - splitDiscount(state)))
}

function setRows(rows: readonly PaymentRow[], also: Partial<ReturnType<typeof pos>> = {}): void {
  setPos({ ...also, paymentRows: [...rows] })
}

const setDiscount = (discount: number) => discount !== pos().draft.discount && updateDraft({ discount })

/** Amounts, money handed over, installments. A confirmed row keeps its method and amount. */
export function updatePaymentRow(index: number, change: Partial<PaymentRow>): void {
  const { paymentRows } = pos()
  const rows = changeRow(paymentRows, index, change, checkoutFigures(pos()).checkoutTotal)
  if (rows !== paymentRows) setRows(rows)
}

export function setPaymentRowMethod(index: number, methodId: number): void {
  const method = methodById(methodId)
  const { paymentRows } = pos()
  const row = paymentRows[index]
  if (!method || !row || isConfirmed(row)) return
  if (paymentRows.length > 1) {
    setDiscount(splitDiscount())
    setRows(pos().paymentRows.with(index, withMethod(row, method)))
    return
  }
  const discount = discountWith(pos(), method)
  setDiscount(discount)
  setRows([withMethod(row, method, dueWith(pos(), discount))])
}

/** Puts store credit on a row and asks for its terms. */
export function startCreditOnPaymentRow(index?: number, creditMode: CreditMode = 'booklet'): void {
  const method = storeCreditMethod()
  if (!method) return void warn('Ative a forma Fiado / convênio nas configurações para criar carnês.')
  const { paymentRows } = pos()
  const wanted = index ?? checkoutFigures(pos()).activeRowIndex
  const isOpen = (row?: PaymentRow) => row && !isConfirmed(row)
  const at = isOpen(paymentRows[wanted]) ? wanted : paymentRows.findIndex(isOpen)
  if (at < 0) return void warn('O valor já está coberto. Conclua a venda ou retire o crédito para alterar.')
  setPaymentRowMethod(at, method.id)
  setPos({
    splitMode: paymentRows.length > 1 ? 'second' : 'single',
    selectedRow: at,
    creditTerms: null,
    checkoutStep: 'payment',
  })
  askCreditTerms(creditMode)
}

export function splitPaymentInTwo(): void {
  const methods = activeMethods()
  if (!methods.length) return void warn('Ative pelo menos uma forma de pagamento para receber um pagamento parcial.')
  const { paymentRows } = pos()
  const balance = splitBalance()
  setDiscount(splitDiscount())
  const divide = paymentRows.length < 2 && !(paymentRows[0] && isConfirmed(paymentRows[0]))
  setRows(divide ? splitInTwo(paymentRows[0], methods, balance) : paymentRows, {
    splitMode: 'second',
    checkoutStep: 'payment',
    ...(divide && { selectedRow: 0 }),
  })
  openWindow('split')
}

export function useSinglePayment(): void {
  const { paymentRows } = pos()
  const [first] = paymentRows
  if (!first || paymentRows.some(isConfirmed)) return
  const discount = discountWith(pos(), methodById(first.methodId))
  setDiscount(discount)
  setRows([withAmount(first, dueWith(pos(), discount))], { splitMode: 'single', selectedRow: 0 })
}

export function addPaymentRow(): void {
  const { paymentRows } = pos()
  if (paymentRows.length >= MAX_PAYMENT_ROWS)
    return void warn('Esta venda já atingiu o limite seguro de 20 formas de pagamento.')
  const methods = activeMethods()
  const free = methods.filter(({ id }) => !paymentRows.some(row => row.methodId === id))
  const method = free.find(({ kind }) => kind === 'pix') ?? free[0] ?? methods[0]
  if (!method) return void warn('Ative outra forma de pagamento para continuar.')
  const rows = addRow(paymentRows, method, splitBalance())
  if (!rows) return void warn('Ajuste um valor antes de adicionar outra forma.')
  setDiscount(splitDiscount())
  setRows(rows, { splitMode: 'second', selectedRow: rows.length - 1 })
}

export function removePaymentRow(index: number): void {
  const { paymentRows, selectedRow } = pos()
  const rows = removeRow(paymentRows, index, checkoutFigures(pos()).checkoutTotal)
  if (rows !== paymentRows) setRows(rows, { selectedRow: Math.min(rows.length - 1, Math.max(1, selectedRow)) })
}

/** A method chosen for a row by one key or press, with everything that follows from it. */
export function chooseMethod(method: PosPaymentMethod, index: number, startPix = true): void {
  const row = pos().paymentRows[index]
  if (!row || isConfirmed(row)) return void closeWindow()
  setPaymentRowMethod(index, method.id)
  const single = pos().paymentRows.length === 1
  const pix = single && startPix && method.kind === 'pix'
  closeWindow()
  setPos({
    checkoutStep: 'payment',
    expressCheckout: single && isExpress(method),
    quickPixRequest: pix ? { methodId: method.id, nonce: Date.now() } : null,
    ...(method.kind === 'credit' && { creditTerms: null }),
  })
  if (method.kind === 'credit') askCreditTerms('fiado')
}

/** The first part's method; once that is paid, the one of the part that comes next. */
export function pickQuickPaymentMethod(method: PosPaymentMethod): void {
  const [first] = pos().paymentRows
  chooseMethod(method, first && isConfirmed(first) ? checkoutFigures(pos()).activeRowIndex : 0)
}

/** A row whose method was switched off while the payment was open goes on with PIX, or with what is usual here. */
function leaveInactiveMethods(): void {
  // At the door other ways of paying are usual than at the counter.
  if (pos().draft.collectionMode !== 'now') return
  const methods = activeMethods()
  const { paymentRows } = pos()
  const substitute = methods.find(({ kind }) => kind === 'pix') ?? likelyMethod(methods)
  if (!substitute) return
  const stays = (row: PaymentRow) =>
    isConfirmed(row) || isCustomerCredit(row) || methods.some(({ id }) => id === row.methodId)
  if (!paymentRows.every(stays)) setRows(paymentRows.map(row => (stays(row) ? row : withMethod(row, substitute))))
}

/** Nobody has said yet how. With a driver of the shop that is agreed before. */
const isPaidLater = () => pos().draft.collectionMode !== 'now' && !isGasDelivery()

/** What a way of paying takes its own discount off. */
const discounted = ['totalBeforeDiscount', 'petPlanCredit', 'tablePaidAmount'] as const

/**
 * The sale came to another sum while its payment was open: containers that are paid or not, a price that was changed
 * elsewhere. The open rows follow, so that the change is counted from what is due, unless money has already come in.
 */
function followTotal(before: PosState): void {
  const { paymentRows: rows, paymentMethods } = pos()
  if (!rows.length || isPaying()) return
  const [now, then] = [checkoutFigures(pos()), checkoutFigures(before)]
  if (discounted.some(sum => toCents(now[sum]) !== toCents(then[sum])))
    setDiscount(rows.length > 1 || isPaidLater() ? splitDiscount() : discountWith(pos(), methodById(rows[0]!.methodId)))
  const { checkoutTotal: due, creditApplied } = checkoutFigures(pos())
  // Credit is used whole: where it would pay more than is due now, somebody has to take it off.
  if (toCents(due) !== toCents(then.checkoutTotal) && toCents(due) >= toCents(creditApplied))
    setRows(rebalancePayments(rows, due, paymentMethods))
}

/** Keeps the rows true while the payment is open, as long as the page lives. */
export function keepRowsTrue(): void {
  usePos.subscribe((now, before) => {
    // Whoever is just changing the payment finishes first: its amounts are counted from the cart as it is.
    if (now.paying !== before.paying || now.agreement !== before.agreement) queueMicrotask(catchUpCart)
    if (!now.checkoutOpen || !before.checkoutOpen || now.activeTabId !== before.activeTabId) return
    const methods = now.paymentMethods !== before.paymentMethods || now.paymentConfig !== before.paymentConfig
    if (methods) leaveInactiveMethods()
    const fields = ['returnableDepositMode', 'draft', 'tablePartialSummary'] as const
    if (fields.some(field => now[field] !== before[field])) followTotal(before)
  })
}

/** The operator wants to see the payment again, with the rows as they are. */
export function reviewPayment(): void {
  setWindows({ failure: null, window: null })
  setPos({ quickPixRequest: null, expressCheckout: false, checkoutStep: 'payment', checkoutOpen: true })
}
