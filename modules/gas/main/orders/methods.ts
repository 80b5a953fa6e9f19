import { currency } from '../../../../common/money'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { DeliveryMethod } from '../records'

/** At the door a driver takes cash, or what somebody confirms by hand. */
export const deliveryMethods = (): DeliveryMethod[] =>
  statement<DeliveryMethod>(
    state.db,
    `SELECT code, name, kind, provider FROM payment_methods
     WHERE active = 1 AND (kind = 'cash' OR code IN ('pix_manual', 'debit_manual', 'credit_manual'))
     ORDER BY sort_order, pdv_fold(name)`,
  ).all()

export function deliveryMethod(code: unknown): DeliveryMethod {
  const method = deliveryMethods().find(known => known.code === code)
  if (!method) throw new Error('Selecione uma forma de pagamento manual ativa: dinheiro, Pix, débito ou crédito.')
  return method
}

/** How an order was paid in the end; one that was paid in several ways names the share of each. */
export function paidBy(payments: readonly { code: string; name: string; amount: number }[]) {
  const [only] = payments
  if (payments.length === 1) return { code: only!.code, name: only!.name }
  return { code: 'mixed', name: payments.map(({ name, amount }) => `${name} ${currency(amount)}`).join(' + ') }
}
