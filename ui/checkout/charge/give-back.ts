import { currency, roundCurrency } from '../../../common/money'
import { giveBackText } from '../../../common/selling/money-back'
import { isConfirmed, isCustomerCredit } from '../../pos/figures'
import { pos } from '../../pos/state'
import type { PaymentRow } from '../../pos/types'
import { paymentMethodForRow, paymentProviderLabel } from './methods'

const sum = (rows: readonly PaymentRow[]) => roundCurrency(rows.reduce((total, { amount }) => total + amount, 0))

/**
 * What the customer gets back of a payment whose sale is thrown away; '' where nothing was paid. No sale was stored, so that
 * nobody else asks for it, a card terminal neither.
 */
export function paidPartsToGiveBack(payments: readonly PaymentRow[]): string {
  const paid = payments.filter(isConfirmed)
  const credit = sum(paid.filter(isCustomerCredit))
  const money = paid.filter(row => !isCustomerCredit(row))
  const isCash = ({ methodKind }: PaymentRow) => methodKind === 'cash'
  const back = giveBackText({
    received: money
      .filter(row => !isCash(row))
      .map(row => ({
        name: row.methodKind === 'pix' ? 'PIX' : paymentProviderLabel(paymentMethodForRow(row)),
        amount: row.amount,
      })),
    cash: { amount: sum(money.filter(isCash)), inDrawer: pos().cashSession !== null },
  })
  return [back, credit && `O crédito de ${currency(credit)} continua do cliente.`].filter(Boolean).join(' ')
}
