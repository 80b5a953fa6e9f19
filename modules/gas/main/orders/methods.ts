import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { DeliveryMethod } from '../records'

/** At the door a driver takes cash, or what somebody confirms by hand. */
export const deliveryMethods = (): DeliveryMethod[] =>
  statement<DeliveryMethod>(
    state.db,
    `SELECT code, name, kind, provider FROM payment_methods
     WHERE active = 1 AND (kind = 'cash' OR code IN ('pix_manual', 'debit_manual', 'credit_manual'))
     ORDER BY sort_order, name`,
  ).all()

export function deliveryMethod(code: unknown): DeliveryMethod {
  const method = deliveryMethods().find(known => known.code === code)
  if (!method) throw new Error('Selecione uma forma de pagamento manual ativa: dinheiro, Pix, débito ou crédito.')
  return method
}
