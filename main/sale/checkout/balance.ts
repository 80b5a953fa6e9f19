import { idOf, numberOf, textOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { cents } from '../../../common/pricing/rounding'
import type { CheckoutFailure, SalePayload, SalePayment } from '../../../common/selling/sale'
import { statement } from '../../database/statements'
import { Failure } from '../../frame/failure'
import { state } from '../../frame/state'
import { activePaymentMethod, type PaymentMethod } from '../../payments/methods'

export type Payment = {
  method: PaymentMethod
  amount: number
  /** Handed over by the customer. */
  received: number
  installments: number
  /** A charge that a provider has confirmed: the money has already moved. */
  externalId: string
  /** Charged elsewhere, or about to be: the till cannot make it smaller. */
  fixed: boolean
  creditToken: string
  provider: string
}

export type Reading = {
  /** Nothing was collected yet: the sale is only being agreed. */
  ahead?: boolean
  /** The money was promised a place: its method may have been switched off since. */
  agreed?: boolean
}

/** The payments as the page asks for them, each with the shop's own record of its method. */
export function readPayments({ payments }: SalePayload, { ahead = false, agreed = false }: Reading = {}): Payment[] {
  const rows = Array.isArray(payments) ? payments : []
  if (rows.length > 20) throw new Error('Use no máximo vinte formas de pagamento')
  const read = rows.map((row): Payment => {
    const method = activePaymentMethod(row?.methodId, row?.methodCode) ?? (agreed ? formerMethod(row) : undefined)
    if (!method) throw new Error('Escolha uma forma de pagamento ativa.')
    if (numberOf(row.amount) < 0) throw new Error(`Informe um valor válido para ${method.name}.`)
    const amount = cents(row.amount)
    const externalId = textOf(row.externalPaymentId)
    return {
      method,
      amount,
      received: Math.max(amount, cents(row.receivedAmount)),
      installments: Math.max(1, Math.trunc(numberOf(row.installments)) || 1),
      externalId,
      fixed: externalId !== '' || (ahead && !['cash', 'credit'].includes(method.kind)),
      creditToken: textOf(row.creditAuthorizationToken),
      provider: textOf(row.provider) || method.provider,
    }
  })
  // A method whose own discount covers everything takes no money, and still gives that discount.
  const paying = read.filter(({ amount }) => amount > 0).filter(isNamedFirst)
  return paying.length ? paying : read.slice(0, 1)
}

/** Money that moved once pays once, however often its charge is named. */
const isNamedFirst = ({ externalId }: Payment, index: number, payments: readonly Payment[]): boolean =>
  externalId === '' || payments.findIndex(payment => payment.externalId === externalId) === index

const formerMethod = ({ methodId, methodCode }: SalePayment): PaymentMethod | undefined =>
  statement<PaymentMethod>(
    state.db,
    'SELECT * FROM payment_methods WHERE id = @methodId OR code = @methodCode ORDER BY id = @methodId DESC LIMIT 1',
  ).get({ methodId: idOf(methodId), methodCode: textOf(methodCode) })

const sum = (payments: readonly Payment[]) => roundCurrency(payments.reduce((total, { amount }) => total + amount, 0))
const isCash = ({ method }: Payment) => method.kind === 'cash'
const isCredit = ({ method }: Payment) => method.kind === 'credit'

/** A table paid in one go owes what the main process counts, when the money that was handed over covers it. */
export function reconcileTablePayment(payments: readonly Payment[], balance: number): Payment[] {
  const [only] = payments
  const fits = only && payments.length === 1 && !only.externalId && (isCash(only) || isCredit(only))
  const covers = fits && toCents(isCash(only) ? only.received : only.amount) >= toCents(balance)
  if (!covers || toCents(only.amount) === toCents(balance)) return [...payments]
  return [{ ...only, amount: balance, received: Math.max(balance, only.received) }]
}

/**
 * Takes what was paid too much off the payments that can still change. Cash gives it back as change, so it comes first:
 * a card that was charged by hand cannot return anything.
 */
export function withoutExcess(payments: readonly Payment[], balance: number): Payment[] {
  const fixed = sum(payments.filter(payment => payment.fixed))
  if (toCents(fixed) - toCents(balance) > 2) {
    const over = `passam do total em ${currency(fixed - balance)}. Confira os itens e o desconto`
    const confirmed = payments.some(payment => payment.externalId)
    throw new Failure(
      'PAYMENT_EXTERNAL_EXCESS',
      confirmed ? `Os pagamentos já confirmados ${over}; não repita cobranças.` : `Os pagamentos ${over}.`,
    )
  }
  let excess = Math.max(0, toCents(sum(payments)) - toCents(balance))
  const result = [...payments]
  for (const cashOnly of [true, false])
    for (let index = result.length - 1; index >= 0 && excess > 0; index--) {
      const payment = result[index]!
      if (payment.fixed || isCash(payment) !== cashOnly) continue
      const less = Math.min(excess, toCents(payment.amount))
      result[index] = { ...payment, amount: (toCents(payment.amount) - less) / 100 }
      excess -= less
    }
  return result.filter(payment => payment.amount > 0)
}

type Figures = Omit<CheckoutFailure, 'remaining' | 'reason' | 'changed'>

function paymentBalanceError(figures: Figures): Failure {
  const { balance, paid, displayedTotal } = figures
  const remaining = Math.max(0, roundCurrency(balance - paid))
  const changed = Math.abs(toCents(displayedTotal) - toCents(balance)) > 2
  const reason = changed
    ? `O total da tela era ${currency(displayedTotal)}, mas a conferência da venda encontrou ${currency(balance)} a receber. Revise os itens, o desconto, os acréscimos e os pagamentos parciais.`
    : 'A soma das formas de pagamento não cobre o saldo da venda. Complete o valor restante ou corrija a distribuição entre as formas.'
  const checkout: CheckoutFailure = { ...figures, remaining, reason, changed }
  return new Failure(
    'PAYMENT_BALANCE_REMAINING',
    `Pagamento incompleto: falta ${currency(remaining)}. ${reason} Não repita cobranças já confirmadas.`,
    { checkout },
  )
}

export function assertCovered(payments: readonly Payment[], figures: Omit<Figures, 'paid'>): void {
  const paid = sum(payments)
  if (toCents(figures.balance) - toCents(paid) > 2) throw paymentBalanceError({ ...figures, paid })
}

export const cashIn = (payments: readonly Payment[]): number => sum(payments.filter(isCash))

export const creditPrincipal = (payments: readonly Payment[]): number => sum(payments.filter(isCredit))

export const isOnCredit = (payments: readonly Payment[]): boolean => payments.some(isCredit)

/** The method whose own discount counts; a sale paid in several ways has none. */
export const onlyMethod = (payments: readonly Payment[]): PaymentMethod | null =>
  payments.length === 1 ? payments[0]!.method : null
