/*
 * Turns what a phone reports about payment into rows for this shop's sales. `phonePayments` reads
 * the itemised list, `wholePayment` supplies a single payment where that list yields nothing, and
 * `paymentRow` matches each one to a local method and fills the row. Kinds are translated on the
 * way in, so everything after that compares the shop's own words.
 */
import { type Fields, listOf, positive, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { calculatePaymentMethodFee } from '../../../common/pricing/method-fees'
import { cents } from '../../../common/pricing/rounding'
import { asPaymentKind, type PaymentKind } from '../../../common/selling/payment-kinds'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { PaymentMethod } from '../../payments/methods'
import { feeColumns, type PaymentRow } from '../store/payment-rows'

export type PhonePayment = {
  kind: string
  code: string
  label: string
  amount: number
  received: number
  change: number
}

/** "credit" is a card on the phone; here it is what a customer owes. */
const words = new Map([
  ['credit', 'credit_card'],
  ['debit', 'debit_card'],
  ['fiado', 'credit'],
])
/**
 * Apply this once per word. "fiado" becomes "credit", and a second pass would make that
 * "credit_card", turning a debt into a card payment.
 */
const translated = (word: string) => words.get(word.toLowerCase()) ?? word.toLowerCase()

const names: Record<PaymentKind, string> = {
  cash: 'Dinheiro',
  debit_card: 'Cartão de débito',
  credit_card: 'Cartão de crédito',
  pix: 'PIX',
  credit: 'Fiado / convênio',
  voucher: 'Pagamento',
  custom: 'Pagamento',
}

/**
 * The amount field wins even when it is 0; cents are read only where it is missing, so
 * `receivedCents` of 1250 gives 12.5.
 */
const amountIn = (payment: Fields, name: string) =>
  cents(payment[`${name}Amount`] ?? positive(payment[`${name}Cents`]) / 100)

/**
 * Entries without a positive amount are dropped. If none is left, `store` falls back to
 * `wholePayment`.
 */
export const phonePayments = ({ payments }: Fields): PhonePayment[] =>
  listOf(payments)
    .map(payment => {
      // Kept untranslated, because `code` may still pass it through `translated` below.
      const kind = textOf(payment.kind) || textOf(payment.method) || 'other'
      return {
        kind: translated(kind),
        code: translated(textOf(payment.method) || kind),
        label: textOf(payment.label),
        amount: cents(payment.amount ?? positive(payment.amountCents) / 100),
        received: amountIn(payment, 'received'),
        change: amountIn(payment, 'change'),
      }
    })
    .filter(({ amount }) => amount > 0)

/** For a phone that told only how much was paid. */
export function wholePayment({ paymentMethod, paymentLabel }: Fields, amount: number): PhonePayment {
  const kind = translated(textOf(paymentMethod) || 'cash')
  return { kind, code: kind, label: textOf(paymentLabel), amount, received: amount, change: 0 }
}

/**
 * Expects a translated kind. `store` sums the debt with this same test, so the customer's debt and
 * the rows marked pending stay in step.
 */
export const paidLater = ({ kind }: PhonePayment): boolean => kind === 'credit'

/** The shop's own method of that name, else the one of that kind which its tills show first. */
const localMethod = (payment: PhonePayment): PaymentMethod | undefined =>
  statement<PaymentMethod>(
    state.db,
    `SELECT * FROM payment_methods WHERE active = 1 AND (kind = @kind OR (code = @code AND kind <> 'credit'))
     ORDER BY code = @code DESC, quick_access DESC, id LIMIT 1`,
  ).get({ kind: payment.kind, code: payment.code })

export function paymentRow(payment: PhonePayment, payload: Fields, payer: string, stamp: string): PaymentRow {
  const { kind, code, label, amount, change } = payment
  const method = localMethod(payment)
  const [onCredit, isCash] = [paidLater(payment), kind === 'cash']
  // Never less than the amount: with 50 due and nothing reported, 50 counts as received and the
  // change is 0. With 60 reported and no change named, the cash row gets 10.
  const received = Math.max(amount, payment.received)
  // Nobody outside knows of money in the drawer or of a promise.
  const charged = !onCredit && !isCash
  return {
    payment_method_id: method?.id ?? null,
    method_code: method?.code ?? code,
    method_name: method?.name ?? (label || names[asPaymentKind(kind)]),
    amount,
    received_amount: onCredit ? 0 : isCash ? received : amount,
    change_amount: isCash ? change || roundCurrency(received - amount) : 0,
    // What a method keeps here says nothing of who took the money on the phone.
    ...feeColumns(calculatePaymentMethodFee({}, amount)),
    provider: (charged && (textOf(payload.paymentProvider) || textOf(payload.provider))) || 'manual',
    external_payment_id: (charged && (textOf(payload.paymentId) || textOf(payload.providerReference))) || null,
    status: onCredit ? 'pending' : 'approved',
    created_at: stamp,
    payer_name: payer,
  }
}
