import { type Fields, idOf, numberOf, positive, textOf } from '../fields'
import { currency, roundCurrency } from '../money'
import { isConfirmedOutside } from './confirmed-payment'

/* What was paid for a sale, once it comes to another total. */

export type PaidAmounts = {
  amount: number
  received_amount: number
  change_amount: number
  fee_amount: number
  net_amount: number
}

/** What guests paid ahead was another sale's money, and a provider has received exactly what it confirmed. */
const stays = (payment: Fields): boolean => idOf(payment.table_partial_id) > 0 || isConfirmedOutside(payment)
const sumOf = (payments: readonly Fields[]) =>
  roundCurrency(payments.reduce((sum, { amount }) => sum + numberOf(amount), 0))

/** Those that a correction may change, and what the others come to. */
export function changeablePayments<Payment extends Fields>(payments: readonly Payment[]) {
  const kept = payments.filter(stays)
  return { kept, changeable: payments.filter(payment => !stays(payment)), paid: sumOf(kept) }
}

/** Why a sale that was paid so cannot come to another total; '' where it can. */
export function obstacleToTotal(payments: readonly Fields[], total: number): string {
  const { kept, changeable, paid } = changeablePayments(payments)
  if (!kept.length || (changeable.length ? total >= paid : total === paid)) return ''
  return kept.every(payment => !idOf(payment.table_partial_id))
    ? `${confirmedText(kept)}, e o novo total não combina com isso. Cancele a venda e refaça os itens.`
    : `Esta conta teve ${currency(paid)} pagos antes, na mesa, e o novo total não combina com eles. Cancele a venda e refaça os itens.`
}

/** "R$ 100,00 por PIX Checkout foram confirmados fora do caixa" */
export const confirmedText = (confirmed: readonly Fields[]): string =>
  `${confirmed.map(({ amount, method_name }) => `${currency(amount)} por ${textOf(method_name)}`).join(' e ')} foram confirmados fora do caixa`

const isCash = ({ kind, method_code }: Fields) => (kind ?? method_code) === 'cash'

/** Each payment keeps its share of the total, in whole cents; the last one takes what is left. */
export function sharedPayments(payments: readonly Fields[], before: number, total: number): PaidAmounts[] {
  let left = total
  return payments.map((payment, index) => {
    const share = roundCurrency((total * numberOf(payment.amount)) / Math.max(before, 0.01))
    const amount = index === payments.length - 1 ? left : Math.min(left, share)
    left = roundCurrency(left - amount)
    const approved = payment.status === 'approved'
    // The customer gave a note, and it still lies in the drawer.
    const handed = numberOf(payment.received_amount)
    const received = !approved ? handed : isCash(payment) ? Math.max(handed, amount) : amount
    const fee = Math.min(
      amount,
      roundCurrency((amount * positive(payment.fee_percent)) / 100 + positive(payment.fee_fixed)),
    )
    return {
      amount,
      received_amount: received,
      change_amount: isCash(payment) ? Math.max(0, roundCurrency(received - amount)) : 0,
      fee_amount: fee,
      net_amount: roundCurrency(amount - fee),
    }
  })
}
