import { isSet, numberOf } from '../../common/fields'
import { feeModeOf, parseInstallmentFeeSchedule } from '../../common/pricing/method-fees'
import { normalizePixProvider } from '../../common/selling/pix-providers'
import { hostSalePayments } from '../database/schema/history'
import type { paymentMethods } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { pixMethodMatches, syncPixPaymentMethod } from './pix-mode'

export type PaymentMethod = RowOf<typeof paymentMethods>

export type DecoratedPaymentMethod = ReturnType<typeof decoratePaymentMethodRow>

export function decoratePaymentMethodRow(row: PaymentMethod) {
  const feeMode = feeModeOf(row.fee_mode, 'combined')
  const installmentFeeEnabled = isSet(row.installment_fee_enabled)
  const installmentFeeSchedule = parseInstallmentFeeSchedule(row.installment_fee_schedule)
  return {
    ...row,
    fee_mode: feeMode,
    feeMode,
    installment_fee_enabled: installmentFeeEnabled,
    installmentFeeEnabled,
    installment_fee_schedule: installmentFeeSchedule,
    installmentFeeSchedule,
    affectsCash: isSet(row.affects_cash),
    quickAccess: isSet(row.quick_access),
    active: isSet(row.active),
  }
}

/** By id, else by code; a method that is switched off takes no money. */
export function activePaymentMethod(id: unknown, code: unknown): PaymentMethod | undefined {
  const byId = numberOf(id)
    ? statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE id = ? AND active = 1').get(numberOf(id))
    : undefined
  if (byId || !code) return byId
  return statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE code = ? AND active = 1').get(
    String(code),
  )
}

/** What a closed drawer counted as cash or as a card hangs on the kind of its methods: with payments, a method keeps it. */
export const hasPayments = (id: number): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM payment_methods method
     WHERE id = ? AND (id IN (SELECT payment_method_id FROM sale_payments)
       OR code IN (SELECT method_code FROM ${hostSalePayments.name}))`,
  ).get(id) !== undefined

/** The methods in the order of the till. Of the PIX methods only the one whose provider is in use is offered. */
export function paymentMethodList({ activeOnly = false } = {}): DecoratedPaymentMethod[] {
  const mode = normalizePixProvider(getSetting('pix_preferred_mode'))
  return statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods ORDER BY sort_order, pdv_fold(name)')
    .all()
    .filter(row => (!activeOnly || row.active === 1) && pixMethodMatches(row, mode === 'none' ? 'manual' : mode))
    .map(decoratePaymentMethodRow)
}

export function listPaymentMethods({ activeOnly }: { activeOnly?: boolean } = {}): DecoratedPaymentMethod[] {
  syncPixPaymentMethod()
  return paymentMethodList({ activeOnly })
}
