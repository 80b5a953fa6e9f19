import { positive } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import type { CreditAuthorization, CreditSource } from '../../../main/returns/money/types'
import { isConfirmed, isCustomerCredit } from '../../pos/figures'
import { rowFor, withAmount } from '../../pos/payments/allocation'
import type { PaymentRow, PosPaymentMethod } from '../../pos/types'

/* What a customer's credit does to the rows of a payment. Nothing here reads the till. */

type Rows = readonly PaymentRow[]
type Methods = readonly PosPaymentMethod[]

export const creditRowOf = (rows: Rows): PaymentRow | undefined => rows.find(isCustomerCredit)

const isReceived = (row: PaymentRow) => isConfirmed(row) && !isCustomerCredit(row)

/** What credit could pay: all that did not come in yet. */
export const leftToCover = (rows: Rows, due: number): number =>
  roundCurrency(positive(due - rows.filter(isReceived).reduce((sum, { amount }) => sum + amount, 0)))

/** The way in which the rest is paid: as it was chosen, else in cash. */
function restRow(rows: Rows, methods: Methods): PaymentRow | undefined {
  const cash = methods.find(({ kind }) => kind === 'cash')
  return rows.find(row => !isConfirmed(row) && !isCustomerCredit(row)) ?? (cash && rowFor(cash, 0))
}

export type AppliedCredit = Pick<CreditAuthorization, 'token' | 'amount' | 'voucher'> & {
  customerId: number
  byCode: boolean
}

/** Credit pays its part, and one way of paying the rest. */
export function withCredit(rows: Rows, credit: AppliedCredit, due: number, methods: Methods): PaymentRow[] {
  const { token, amount, voucher, customerId, byCode } = credit
  const method = methods.find(({ code }) => code === 'customer_credit')
  if (!method) throw new Error('Atualize as formas de pagamento para usar o crédito.')
  const left = roundCurrency(positive(leftToCover(rows, due) - amount))
  const rest = restRow(rows, methods)
  if (left > 0 && !rest) throw new Error('Selecione uma forma de pagamento para o restante.')
  return [
    ...rows.filter(isReceived),
    {
      ...rowFor(method, amount),
      provider: 'customer_credit',
      externalPaymentId: `credit-authorized-${token.slice(-8)}`,
      creditAuthorizationToken: token,
      creditAuthorizationMode: voucher.type === 'balance' ? 'balance' : byCode ? 'code' : 'admin_pin',
      creditVoucherId: voucher.id,
      creditCustomerId: customerId,
    },
    ...(left > 0 ? [withAmount(rest!, left)] : []),
  ]
}

/** Its part is paid like the rest again. */
export function withoutCredit(rows: Rows, methods: Methods): PaymentRow[] {
  const credit = creditRowOf(rows)
  const others = rows.filter(row => !isCustomerCredit(row))
  if (!credit) return others
  const open = others.findIndex(row => !isConfirmed(row))
  if (open >= 0) {
    const row = others[open]!
    return others.with(open, withAmount(row, roundCurrency(row.amount + credit.amount)))
  }
  const rest = restRow(others, methods)
  return rest ? [...others, withAmount(rest, credit.amount)] : others
}

/** What a source still has for this sale: what is reserved for it already counts as well. */
export function usableOf({ id, available, reserved }: CreditSource, row: PaymentRow | undefined): number {
  const own = row?.creditVoucherId === id ? Math.min(reserved, row.amount) : 0
  return roundCurrency(positive(available + own))
}

export const usableTotal = (sources: readonly CreditSource[], row: PaymentRow | undefined): number =>
  roundCurrency(sources.reduce((sum, source) => sum + usableOf(source, row), 0))

/** What other sales hold of it at the moment. */
export function reservedElsewhere(sources: readonly CreditSource[], row: PaymentRow | undefined): number {
  const cents = sources.reduce((sum, { reserved }) => sum + toCents(reserved), 0) - toCents(row?.amount)
  return Math.max(0, cents) / 100
}
