/*
 * Writes and undoes what a stored sale means for pets. `linkPets` goes through the sold lines,
 * takes credits through the ledger, writes one link row per relevant line and closes the
 * appointment. `unlinkPets` reverses the credits from the ledger's own sums and frees the
 * appointments, but leaves the link rows in place. The two small readers answer from those link
 * rows. The sale's items must already be stored, because the links carry their ids.
 */
import { randomUUID } from 'node:crypto'
import type { Fields } from '../../../../common/fields'
import { petSaleItemLinks } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { moveCredits } from '../plans/balance'
import type { CreditMovement, SaleItemLink } from '../records'
import { type Choice, choicesOf, isService } from './choices'

type Written = { saleId: number; lines: readonly SaleLine[]; discount: readonly number[]; stamp: string }

/**
 * Links the sold lines to pet, professional, appointment and plan, takes the credits and ends the appointments. What was
 * chosen has been checked; of a sale whose money came in later it counts as it was agreed, beyond the balance if need be.
 */
export function linkPets(sale: Written, context: Fields, customerId: number | null): void {
  const { saleId, lines, discount, stamp } = sale
  // Items and lines are paired by position alone: the first row by id has to be the first line,
  // and so on. Storing the items in another order would put a pet or its credits on the wrong
  // item.
  const items = statement<{ id: number; description: string }>(
    state.db,
    'SELECT id, description FROM sale_items WHERE sale_id = ? ORDER BY id',
  ).all(saleId)
  for (const [at, choice] of choicesOf(lines, context).entries()) {
    const item = items[at]!
    // Goods are linked only if they name a pet or an appointment, be it their own or the one given
    // for the whole sale. A service gets its link row even with neither.
    if (!isService(lines[at]!) && !choice.petId && !choice.appointmentId) continue
    const link = linkOf(choice, customerId)
    // A contract that no longer exists comes back as null from `linkOf`. No credits are then
    // taken, and the link records 0 used, though the line keeps its plan discount.
    const credits = link.plan_contract_id ? choice.credits : 0
    if (credits)
      moveCredits(
        {
          contract_id: link.plan_contract_id!,
          pet_id: link.pet_id,
          appointment_id: link.appointment_id,
          sale_id: saleId,
          movement_type: 'consume',
          credits: -credits,
          description: `Venda ${item.description}`,
        },
        stamp,
      )
    insertRow(state.db, petSaleItemLinks, {
      ...link,
      sale_id: saleId,
      sale_item_id: item.id,
      credits_used: credits,
      plan_discount: discount[at] ?? 0,
      service_snapshot: item.description.slice(0, 500),
      notes: choice.notes,
      sync_uuid: randomUUID(),
      created_at: stamp,
      updated_at: stamp,
    })
    if (link.appointment_id) settleAppointment(link.appointment_id, saleId, stamp)
  }
}

type Linked = Pick<SaleItemLink, 'customer_id' | 'pet_id' | 'professional_id' | 'appointment_id' | 'plan_contract_id'>

/** Only what is still there: of a sale that was paid later, somebody may have deleted the pet meanwhile. */
const linkOf = ({ petId, professionalId, appointmentId, contractId }: Choice, customerId: number | null): Linked =>
  statement<Linked>(
    state.db,
    `SELECT (SELECT id FROM customers WHERE id = ?) AS customer_id,
       (SELECT id FROM customer_pets WHERE id = ?) AS pet_id,
       (SELECT id FROM users WHERE id = ?) AS professional_id,
       (SELECT id FROM petshop_appointments WHERE id = ?) AS appointment_id,
       (SELECT id FROM petshop_plan_contracts WHERE id = ?) AS plan_contract_id`,
  ).get(customerId, petId, professionalId, appointmentId, contractId)!

/**
 * An appointment that is already closed keeps its status and its first completion time; an open
 * one becomes completed now. The sale's id is written in either case, and the revision rises so
 * that the change can be noticed.
 */
function settleAppointment(id: number, saleId: number, stamp: string): void {
  statement(
    state.db,
    `UPDATE petshop_appointments SET sale_id = ?, completed_at = COALESCE(completed_at, ?), revision = revision + 1,
       status = iif(status IN ('scheduled', 'confirmed', 'checked_in', 'in_service'), 'completed', status),
       updated_at = ? WHERE id = ?`,
  ).run(saleId, stamp, stamp, id)
}

/** What a cancelled sale took of plans goes back to them, once, and its appointments can be charged again. */
export function unlinkPets({ id, number }: { id: number; number: string }, stamp: string): void {
  // Movements are summed per contract, pet and appointment, and only what is still negative is
  // returned. A sale that took 2 sums to -2; after the return it sums to 0, so a second run finds
  // nothing to give back.
  const taken = statement<Pick<CreditMovement, 'contract_id' | 'pet_id' | 'appointment_id' | 'credits'>>(
    state.db,
    `SELECT contract_id, pet_id, appointment_id, SUM(credits) AS credits FROM petshop_credit_ledger
     WHERE sale_id = ? GROUP BY 1, 2, 3 HAVING SUM(credits) < 0`,
  ).all(id)
  for (const { credits, ...movement } of taken)
    moveCredits(
      {
        ...movement,
        sale_id: id,
        movement_type: 'return',
        credits: -credits,
        description: `Cancelamento da venda ${number}`,
      },
      stamp,
    )
  // Only the tie to the sale is cut: status and completion time stay, since the service was done.
  // An appointment that meanwhile belongs to another sale is not touched.
  statement(
    state.db,
    `UPDATE petshop_appointments SET sale_id = NULL, revision = revision + 1, updated_at = ?
     WHERE sale_id = ? AND id IN (SELECT appointment_id FROM petshop_sale_item_links WHERE sale_id = ?)`,
  ).run(stamp, id, id)
}

/**
 * True for any link row, even that of a service sold without a pet.
 */
export const hasPets = (saleId: number): boolean =>
  statement(state.db, 'SELECT 1 FROM petshop_sale_item_links WHERE sale_id = ? LIMIT 1').get(saleId) !== undefined

/** What plans paid of a stored sale's lines. */
export const paidByPlans = (saleId: number): ReadonlyMap<number, number> =>
  new Map(
    statement<[number, number]>(
      state.db,
      'SELECT sale_item_id, plan_discount FROM petshop_sale_item_links WHERE sale_id = ? AND plan_discount > 0',
    )
      .raw()
      .all(saleId),
  )
