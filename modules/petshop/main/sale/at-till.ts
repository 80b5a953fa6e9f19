/*
 * Gathers in one read what the till needs to attach a sale to a tutor's pets. The customer is
 * looked up first and decides the rest: pets and plans hang on the id that was found, while the
 * staff list does not depend on it. Each contract row is widened with its plan's name, its balance
 * and the pets it covers.
 */
import { idOf } from '../../../../common/fields'
import { type CustomerRow, customerById } from '../../../../main/customers/save'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { isKept } from '../frame/kept'
import { availableCredits } from '../plans/balance'
import { petIdsOf } from '../plans/contract'
import type { PetRow, PlanContractRow } from '../records'

export type OfferedPlan = PlanContractRow & {
  plan_name: string
  /**
   * Worked out by `availableCredits` for each contract as it is read. The query filters on status
   * and last day, not on balance.
   */
  available_credits: number
  /** Whose services it pays; empty for every pet of the tutor. */
  pet_ids: number[]
}

export type Professional = { id: number; name: string; role: string }

export type PetshopAtTill = {
  customer: CustomerRow | null
  pets: PetRow[]
  plans: OfferedPlan[]
  professionals: Professional[]
}

/** What the till can choose among for a tutor: pets, plans that still pay, and who serves them. */
export function petshopAtTill({ customerId }: { customerId?: number | string } = {}): PetshopAtTill {
  const { db } = state
  // An id that finds nobody becomes null, which leaves pets and plans empty instead of failing.
  const customer = customerById(idOf(customerId)) ?? null
  return {
    customer,
    pets: customer ? petsOf(customer.id) : [],
    plans: customer ? plansOf(customer.id) : [],
    professionals: statement<Professional>(
      db,
      'SELECT id, name, role FROM users WHERE active = 1 ORDER BY pdv_fold(name), id',
    ).all(),
  }
}

/**
 * The id settles ties between pets whose folded names are equal, so their order stays the same
 * from one call to the next.
 */
const petsOf = (customerId: number) =>
  statement<PetRow>(
    state.db,
    `SELECT * FROM customer_pets WHERE customer_id = ? AND active = 1 AND ${isKept()} ORDER BY pdv_fold(name), id`,
  ).all(customerId)

/** Through the evening of their last day, by the shop's clock. */
const plansOf = (customerId: number): OfferedPlan[] =>
  statement<PlanContractRow & { plan_name: string }>(
    state.db,
    `SELECT c.*, p.name AS plan_name FROM petshop_plan_contracts c JOIN petshop_service_plans p ON p.id = c.plan_id
     WHERE c.customer_id = ? AND c.status = 'active' AND c.expires_on >= ? ORDER BY c.expires_on, c.id`,
  )
    .all(customerId, businessDate())
    .map(contract => ({
      ...contract,
      available_credits: availableCredits(contract),
      pet_ids: petIdsOf(contract),
    }))
