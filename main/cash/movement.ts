/*
 * Books a supply or a withdrawal on the open cash session of the operator who is logged in.
 * moveCash runs its checks first, from operator and session through amount and note to the party,
 * and throws before anything is written when one fails. A withdrawal must also be authorized and
 * fit the balance of its method. The movement row and its audit entry are then written inside one
 * durably call. Syncing is started after that, and the caller gets a summary that already counts
 * the new movement.
 */
import { currency, roundCurrency } from '../../common/money'
import {
  type CashSummaryView,
  type MovementMethod,
  type MovementType,
  movementMethods,
  type WithdrawalPurpose,
  withdrawalPurposes,
} from '../../common/selling/cash'
import { authorizeAdminPin } from '../access/authorize'
import { scheduleOperationalSync, syncLocalDataInBackground } from '../changes/schedule'
import { durably } from '../database/durable'
import { cashMovements } from '../database/schema/stock'
import { insertRow } from '../database/write-row'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { cashAmount } from './amount'
import { type CashParty, type PartyChoice, partyLabel, resolveCashParty } from './people'
import { getCurrentOpenCashSession } from './sessions'
import { cashSessionSummary, cashSummaryForCurrentOperator } from './summary'

export type MovementRequest = PartyChoice & {
  type: MovementType
  amount: number | string
  /** Why; at least three letters. */
  note: string
  /**
   * Looked at only for a withdrawal. A supply is booked as cash whatever is sent here, and so is a
   * withdrawal with a method that is not known.
   */
  paymentMethod?: MovementMethod
  /**
   * Also for withdrawals only: a missing or unknown code becomes 'other', while a supply is stored
   * as 'cash_reinforcement'.
   */
  purposeCode?: WithdrawalPurpose
  /** Of somebody who may authorize withdrawals. A supply needs none. */
  authorizationPin?: string
}

const methodNames: Record<MovementMethod, string> = {
  cash: 'dinheiro',
  pix: 'Pix',
  debit: 'cartão de débito',
  credit: 'cartão de crédito',
  other: 'outro meio',
}

/** Puts money into the drawer or takes it out of a method's balance, which it can never exceed. */
export function moveCash(request: MovementRequest): CashSummaryView {
  const operator = state.currentOperator
  if (!operator) throw new Error('Entre com o PIN do operador antes de movimentar o caixa.')
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Abra o caixa deste operador primeiro')
  const { type } = request
  if (type !== 'supply' && type !== 'withdrawal') throw new Error('Movimento de caixa inválido')
  const withdrawal = type === 'withdrawal'
  // A supply has no approver, so its authorized_by_id is stored as null and its authorized_by_name
  // as an empty text.
  const approver = withdrawal ? authorizeAdminPin(request.authorizationPin, 'cash_withdrawal') : null

  // Rounding comes before the test for zero, so an amount that rounds down to 0 is refused as
  // well.
  const amount = roundCurrency(cashAmount(request.amount))
  if (!amount) throw new Error('Informe um valor maior que zero')
  // Trimmed before it is measured, so spaces do not count towards the three letters.
  const note = String(request.note ?? '').trim()
  if (note.length < 3) throw new Error('Informe o motivo da movimentação')
  const method = (withdrawal && movementMethods.find(known => known === request.paymentMethod)) || 'cash'
  const purpose = withdrawal
    ? (withdrawalPurposes.find(known => known === request.purposeCode) ?? 'other')
    : 'cash_reinforcement'
  // The limit is that of the chosen method alone: cash left in the drawer does not cover a
  // withdrawal by Pix.
  if (withdrawal) assertAvailable(session.id, method, amount)
  const party = partyFor(purpose, request)

  // The audit entry below reads its party and approver from this object, so the row and the audit
  // cannot name different people.
  const movement = {
    cash_session_id: session.id,
    type,
    amount,
    payment_method: method,
    purpose_code: purpose,
    ...partyColumns(party),
    authorized_by_id: approver?.id ?? null,
    authorized_by_name: approver?.name ?? '',
    created_by_id: operator.id,
    created_by_name: operator.name,
    note,
    created_at: now(),
  }
  const { db } = state
  durably(db, () => {
    insertRow(db, cashMovements, movement)
    audit(operator.id, `cash.${type}`, {
      sessionId: session.id,
      amount,
      paymentMethod: method,
      purposeCode: purpose,
      employeeId: movement.employee_id,
      employeeName: movement.employee_name,
      supplierId: movement.supplier_id,
      supplierName: movement.supplier_name,
      counterpartyName: movement.counterparty_name,
      counterpartyType: movement.counterparty_type,
      counterpartyId: movement.counterparty_id,
      note,
      authorizedById: movement.authorized_by_id,
      authorizedByName: movement.authorized_by_name,
    })
  })

  scheduleOperationalSync(withdrawal ? 'da sangria' : 'do suprimento')
  // Must come after the insert, or the caller would see the balance from before the movement.
  const moved = cashSummaryForCurrentOperator(cashSessionSummary(session.id)!)
  syncLocalDataInBackground()
  return moved
}

function assertAvailable(sessionId: number, method: MovementMethod, amount: number): void {
  // A negative balance counts as 0, so the message does not offer a negative amount.
  const available = Math.max(0, cashSessionSummary(sessionId)!.methodBalances[method])
  // The slack absorbs floating-point noise but stays under one cent. With 50.00 available, 50.00
  // passes and 50.01 is refused, as it is above 50.009.
  if (amount > available + 0.009)
    throw new Error(
      `A sangria em ${methodNames[method]} não pode ultrapassar o saldo disponível (${currency(available)}).`,
    )
}

/** Whoever was paid must have a name. */
function partyFor(purpose: string, request: MovementRequest): CashParty {
  // Resolving comes first and can throw for any purpose, for instance when two people are linked.
  // The name is demanded only for the two payment purposes; others may leave it empty.
  const party = resolveCashParty(state.db, request)
  if (!party.name && purpose === 'employee_payment')
    throw new Error('Escolha o funcionário ou informe quem recebeu o pagamento.')
  if (!party.name && purpose === 'supplier_payment')
    throw new Error('Escolha o fornecedor ou informe quem recebeu o pagamento.')
  return party
}

/**
 * Spreads one party over the columns. Employees and suppliers also fill columns of their own,
 * while the counterparty columns are filled for every kind. Customer 7 called Ana gives
 * counterparty_name 'Cliente • Ana', counterparty_id 7 and a null employee_id and supplier_id.
 */
function partyColumns({ kind, id, name }: CashParty) {
  const employee = kind === 'employee'
  const supplier = kind === 'supplier'
  return {
    employee_id: employee ? id : null,
    employee_name: employee ? name : '',
    supplier_id: supplier ? id : null,
    supplier_name: supplier ? name : '',
    counterparty_name: kind === 'customer' || kind === 'vendor' ? `${partyLabel(kind)} • ${name}` : name,
    counterparty_type: kind,
    counterparty_id: id,
  }
}
