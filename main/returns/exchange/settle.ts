/*
 * Guards and books the money difference of an exchange. authorizeRefund throws before money may
 * leave, and settleDifference then stores the amount twice, as a movement of the cash session and
 * as an entry in the books that is already paid. The sign of the amount alone picks the direction:
 * -15 becomes a withdrawal and a payable of 15. Neither function opens a transaction, so the two
 * rows stand or fall together only inside one of the caller's.
 */
import { textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import type { CashSession } from '../../../common/selling/cash'
import { type Approver, authorizeAdminPin } from '../../access/authorize'
import { cashSessionSummary } from '../../cash/summary'
import { accounts } from '../../database/schema/finance'
import { cashMovements } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import type { ExchangeMethod } from './types'

type Session = Pick<CashSession, 'id'>

/** Money that leaves takes a PIN, whoever is at the till, and must be there. */
export function authorizeRefund(pin: unknown, method: ExchangeMethod, amount: number, session: Session): void {
  authorizeAdminPin(pin, 'cash_withdrawal')
  // Compared in cents, and a balance that equals the amount is enough.
  if (toCents(amount) > toCents(cashSessionSummary(session.id)?.methodBalances[method]))
    throw new Error('Saldo insuficiente nessa forma de pagamento para devolver a diferença.')
}

type Settlement = {
  session: Session
  sale: SaleRow
  number: string
  /** Above 0 the customer has paid it, below 0 the shop has. */
  amount: number
  method: ExchangeMethod
  approver: Approver
  stamp: string
}

/** Writes the difference down, in the drawer's session and in the books. */
export function settleDifference({ session, sale, number, amount, method, approver, stamp }: Settlement): void {
  const { db, currentOperator: operator } = state
  // Both rows store the absolute amount, so the direction survives only in their types. Zero would
  // count as money leaving.
  const paidIn = amount > 0
  const person = textOf(sale.customer_name) || 'Consumidor'
  const text = `${number} • diferença da troca • venda ${sale.number}`
  insertRow(db, cashMovements, {
    cash_session_id: session.id,
    type: paidIn ? 'supply' : 'withdrawal',
    amount: Math.abs(amount),
    payment_method: method,
    purpose_code: 'exchange',
    counterparty_name: person,
    created_by_id: operator?.id ?? null,
    created_by_name: operator?.name ?? '',
    note: text,
    created_at: stamp,
  })
  // Paid amount equals amount and the due date is today, so nothing stays open to collect or to
  // pay.
  insertRow(db, accounts, {
    type: paidIn ? 'receivable' : 'payable',
    description: text,
    person,
    amount: Math.abs(amount),
    paid_amount: Math.abs(amount),
    due_date: businessDate(),
    status: 'paid',
    category: 'Troca de mercadoria',
    note: `Acerto confirmado por ${approver.name}`,
    created_at: stamp,
    updated_at: stamp,
    paid_at: stamp,
    payment_method: method,
    customer_id: sale.customer_id || null,
  })
}
