import { idOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** In reais. What vouchers stand for is part of the total, and is spent by their codes alone. */
export type CustomerBalance = {
  customerId: number
  total: number
  voucherBalance: number
  balance: number
  reserved: number
  available: number
  canUse: boolean
  message: string
}

export function balanceOperator(): { id: number } {
  const operator = state.currentOperator
  if (!operator) throw new Error('Entre com seu PIN para usar o saldo.')
  return operator
}

/** Terminals hold a copy of the customers that may lag behind: on two of them the same money would be spent twice. */
const isSpentHere = (): boolean => deviceRoleState().role !== 'terminal'

export function assertBalanceHere(): void {
  if (!isSpentHere())
    throw new Error(
      'Use o saldo do cadastro no computador Host, que mantém o valor atualizado. Créditos de devolução continuam disponíveis no caixa de origem.',
    )
}

/** What a customer has in favour, and what of it is free; one reservation may be left out of the count. */
export function customerBalance(customerId: unknown, exceptHash = ''): CustomerBalance {
  balanceOperator()
  const id = idOf(customerId)
  const { db } = state
  const found = statement<{ stored: number; vouchers: number; reserved: number }>(
    db,
    `SELECT COALESCE(store_credit_balance, 0) AS stored,
       (SELECT COALESCE(SUM(balance_cents), 0) FROM customer_credit_vouchers447
        WHERE customer_id = c.id AND status = 'active') AS vouchers,
       (SELECT COALESCE(SUM(amount_cents), 0) FROM customer_balance_authorizations530
        WHERE customer_id = c.id AND used_sale_id IS NULL AND expires_at > ? AND token_hash <> ?) AS reserved
     FROM customers c WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''`,
  ).get(Date.now(), exceptHash, id)
  if (!found) throw new Error('Selecione um cliente ativo.')
  const { vouchers, reserved } = found
  const stored = toCents(found.stored)
  const own = Math.max(0, stored - vouchers)
  const canUse = isSpentHere()
  return {
    customerId: id,
    total: Math.max(0, stored) / 100,
    voucherBalance: vouchers / 100,
    balance: own / 100,
    reserved: reserved / 100,
    available: Math.max(0, own - reserved) / 100,
    canUse,
    message: canUse
      ? 'Saldo a favor, separado do limite de fiado e dos códigos de devolução.'
      : 'Use este saldo no Host para evitar utilizar o mesmo valor em dois caixas.',
  }
}
