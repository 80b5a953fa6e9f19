import { randomUUID } from 'node:crypto'
import { positive } from '../../../../common/fields'
import { decimals } from '../../../../common/pricing/rounding'
import { petCreditLedger } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { CreditMovement, PlanContractRow } from '../records'

/*
 * A contract's credits are money that was paid ahead. Its movements are the book; `credits_used` is only their sum, kept
 * beside them, and nobody else writes it.
 */

type Balance = Pick<PlanContractRow, 'credits_total' | 'credits_used'>

export const availableCredits = ({ credits_total, credits_used }: Balance): number =>
  positive(decimals(credits_total - credits_used, 6))

const usedBy = (contract: string) =>
  `(SELECT COALESCE(ROUND(MAX(0, -SUM(credits)), 6), 0) FROM petshop_credit_ledger WHERE contract_id = ${contract})`

/**
 * Works out anew what every contract has used, for whoever brought movements or contracts from another computer. Writes
 * only what differs.
 */
export function recountCredits(): void {
  statement(
    state.db,
    `UPDATE petshop_plan_contracts SET credits_used = ${usedBy('petshop_plan_contracts.id')}
     WHERE ABS(credits_used - ${usedBy('petshop_plan_contracts.id')}) > 0.000001`,
  ).run()
}

type Movement = Pick<
  CreditMovement,
  'contract_id' | 'pet_id' | 'appointment_id' | 'sale_id' | 'movement_type' | 'credits' | 'description'
>

/**
 * Books credits that a contract gave (below zero) or got back. Runs in the transaction of what they pay for. What another
 * computer has booked keeps its id and its moment.
 */
export function moveCredits(movement: Movement, stamp: string, sync_uuid: string = randomUUID()): void {
  const { db } = state
  const id = insertRow(db, petCreditLedger, {
    ...movement,
    balance_after: 0,
    created_by: null,
    sync_uuid,
    created_at: stamp,
    updated_at: stamp,
  })
  statement(
    db,
    `UPDATE petshop_plan_contracts SET credits_used = ${usedBy('petshop_plan_contracts.id')}, revision = revision + 1,
       updated_at = MAX(updated_at, ?) WHERE id = ?`,
  ).run(stamp, movement.contract_id)
  statement(
    db,
    `UPDATE petshop_credit_ledger SET balance_after =
       (SELECT ROUND(MAX(0, credits_total - credits_used), 6) FROM petshop_plan_contracts WHERE id = contract_id)
     WHERE id = ?`,
  ).run(id)
}
