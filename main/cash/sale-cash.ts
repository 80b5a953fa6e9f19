import { roundCurrency, toCents } from '../../common/money'
import type { CashToHand } from '../../common/selling/money-back'
import { cashMovements } from '../database/schema/stock'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { getCurrentOpenCashSession, openCashSessionById } from './sessions'

/*
 * A sale's cash lies in the drawer of the register that took it, which follows the sale as long as it is open. Once it was
 * closed and counted it keeps what it had: what goes back later, or comes in, goes through the register that is open then.
 * A sale that was only written down later was in no drawer, and moves none.
 */

type SaleCash = {
  id: number
  number: string
  customer: string
  session: number | null
  cash: number
  /** What went back through other registers than its own; below 0 what came in there. */
  later: number
}

/** What a drawer has of a sale `s`. One that is being cancelled still has it. Money for a debt has sales of its own. */
const cashOfSale = `IIF(s.status IN ('completed', 'table_partial', 'refund_pending') AND s.sale_type <> 'credit_origin', (
  SELECT TOTAL(COALESCE(paid.received_amount, paid.amount) - COALESCE(paid.change_amount, 0))
  FROM sale_payments paid LEFT JOIN payment_methods method ON method.id = paid.payment_method_id
  WHERE paid.sale_id = s.id AND paid.status = 'approved' AND paid.table_partial_id IS NULL
    AND COALESCE(method.kind, paid.method_code) = 'cash'), 0)`

/** With what guests paid ahead of a sale, each part in the drawer that received it. */
const cashOf = (saleIds: readonly number[]): SaleCash[] =>
  statement<SaleCash>(
    state.db,
    `SELECT s.id, s.number, COALESCE(s.customer_name, '') AS customer, s.cash_session_id AS session,
       ${cashOfSale} AS cash, s.cash_settled_later AS later
     FROM sales s WHERE s.id IN (SELECT value FROM json_each(@ids) UNION
       SELECT ahead.partial_sale_id FROM sale_payments paid
         JOIN table_partial_payments ahead ON ahead.id = paid.table_partial_id
       WHERE paid.sale_id IN (SELECT value FROM json_each(@ids))) ORDER BY s.id`,
  ).all({ ids: JSON.stringify(saleIds) })

/** What a session's drawer has of sales that its figures no longer count, less what was paid later for those they do. */
export const cashKeptBy = (sessionId: number): number =>
  roundCurrency(
    statement<number>(
      state.db,
      `SELECT TOTAL(s.cash_settled_later + IIF(s.status = 'refund_pending', ${cashOfSale}, 0))
       FROM sales s WHERE s.cash_session_id = ?`,
    )
      .pluck()
      .get(sessionId) as number,
  )

type Handing = {
  /** Somebody stands at this till and hands it over; else it was decided at another computer. */
  atTill: boolean
}

/** The register through which a sale's cash goes now. */
const registerFor = ({ session }: SaleCash, { atTill }: Handing): number | null =>
  session === null
    ? null
    : ((openCashSessionById(session) ?? (atTill ? getCurrentOpenCashSession() : null))?.id ?? null)

const toHand = (moved: readonly SaleCash[], handing: Handing): CashToHand => ({
  amount: roundCurrency(moved.reduce((sum, { cash }) => sum + cash, 0)),
  inDrawer: moved.every(sale => registerFor(sale, handing) !== null),
  ...(moved.length > 0 && moved.every(({ session }) => session === null) && { uncounted: true }),
})

/** What is to be handed over at this till if a sale is taken back. */
export const cashToGiveBack = (saleId: number): CashToHand =>
  toHand(
    cashOf([saleId]).filter(({ cash }) => toCents(cash)),
    { atTill: true },
  )

type Settling = Handing & {
  why: 'cancelled' | 'corrected'
  approver?: { id?: number | null; name?: string } | null
  stamp?: string
}

/**
 * Changes what sales have brought in, and has the drawers follow. Part of the caller's transaction. It is never refused for
 * lack of cash: the customer has it already.
 */
export function settlingCash<Done>(
  saleIds: readonly number[],
  settling: Settling,
  change: () => Done,
): { done: Done; cash: CashToHand } {
  const before = cashOf(saleIds)
  const done = change()
  const left = new Map(cashOf(saleIds).map(({ id, cash }) => [id, cash]))
  const moved = before
    .map(sale => ({ ...sale, cash: roundCurrency(sale.cash - (left.get(sale.id) ?? 0)) }))
    .filter(({ cash }) => toCents(cash))
  for (const sale of moved) {
    const register = registerFor(sale, settling)
    if (register !== sale.session) settleLater(sale, register, settling)
  }
  return { done, cash: toHand(moved, settling) }
}

/**
 * Writes down another way of paying: no money moves, what stood there was wrong. So was what corrections of the goods had
 * moved through other registers, as far as less of the sale was cash: those registers take it back, also where they are
 * closed since. Part of the caller's transaction. Answers with what was said to change hands and counts no more.
 */
export function renamingCash<Done>(
  saleId: number,
  by: Pick<Settling, 'approver' | 'stamp'>,
  change: () => Done,
): { done: Done; cash: CashToHand; registers: number[] } {
  const ownCash = () => cashOf([saleId]).find(({ id }) => id === saleId)!
  const sale = ownCash()
  const done = change()
  const wrong = toCents(sale.cash) ? 1 - ownCash().cash / sale.cash : 0
  const handed = handedElsewhere(sale)
    .map(({ register, cash }) => ({ register, cash: roundCurrency(cash * wrong) }))
    .filter(({ cash }) => toCents(cash))
  for (const { register, cash } of handed)
    settleLater({ ...sale, cash: -cash }, register, { ...by, why: 'corrected', atTill: true })
  const counted = handed.filter(({ register }) => register !== null)
  const amount = wrong > 0 ? roundCurrency(counted.reduce((sum, { cash }) => sum + cash, 0)) : 0
  return {
    done,
    cash: { amount, inDrawer: !amount, ...(amount && { uncounted: true }) },
    registers: counted.flatMap(({ register }) => register ?? []),
  }
}

/** What corrections of a sale's goods moved, by register; without one, what somebody was to write down by hand. */
function handedElsewhere({ id, later }: SaleCash): { register: number | null; cash: number }[] {
  const moved = statement<{ register: number; cash: number }>(
    state.db,
    `SELECT cash_session_id AS register, TOTAL(IIF(type = 'withdrawal', amount, -amount)) AS cash
     FROM cash_movements WHERE sale_id = ? AND purpose_code = ? GROUP BY 1`,
  ).all(id, purposes.corrected)
  return [...moved, { register: null, cash: moved.reduce((left, { cash }) => left - cash, later) }]
}

/** In the words of returns and exchanges, which people know from there. */
const purposes = { cancelled: 'customer_refund', corrected: 'exchange' } as const
const notes = { cancelled: 'Cancelamento', corrected: 'Correção' } as const

function settleLater(
  { id, number, customer, cash }: SaleCash,
  register: number | null,
  { why, approver, stamp = now() }: Settling,
): void {
  const { db, currentOperator: operator } = state
  statement(
    db,
    'UPDATE sales SET cash_settled_later = ROUND(cash_settled_later + ?, 2), synced_at = NULL WHERE id = ?',
  ).run(cash, id)
  if (register === null) return
  insertRow(db, cashMovements, {
    cash_session_id: register,
    type: cash > 0 ? 'withdrawal' : 'supply',
    amount: Math.abs(cash),
    payment_method: 'cash',
    purpose_code: purposes[why],
    counterparty_name: customer,
    created_by_id: operator?.id ?? null,
    created_by_name: operator?.name ?? '',
    authorized_by_id: approver?.id ?? null,
    authorized_by_name: approver?.name ?? '',
    note: `${notes[why]} da venda ${number}`,
    created_at: stamp,
    sale_id: id,
  })
}
