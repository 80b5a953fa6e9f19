import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import type { Db } from '../../../../main/database/connection'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { petshopChanged } from '../frame/changed'
import { moveCredits } from './balance'

/*
 * A till lets a plan pay without asking anybody. What it used, and gave back with a cancelled sale, the Host hears with that
 * sale: each movement under the id that it has on every computer, so that it counts once wherever it is known.
 */

const movementsOfSale = `
  SELECT m.sync_uuid AS id, m.movement_type AS type, m.credits, m.description, m.created_at AS at,
    c.sync_uuid AS contract, p.sync_uuid AS pet, a.sync_uuid AS appointment
  FROM petshop_credit_ledger m JOIN petshop_plan_contracts c ON c.id = m.contract_id
    LEFT JOIN customer_pets p ON p.id = m.pet_id LEFT JOIN petshop_appointments a ON a.id = m.appointment_id
  WHERE m.sale_id = ? ORDER BY m.id`

export function creditNews({ id }: { id?: number }): Fields {
  const planCredits = statement<Fields>(state.db, movementsOfSale).all(id)
  return planCredits.length ? { planCredits } : {}
}

/** Once: sales of older versions told nothing of this. Those that used a plan which still pays are sent again. */
export const tellOldCredits = (db: Db): void =>
  void db.exec(`UPDATE sales SET synced_at = NULL WHERE id IN (
    SELECT m.sale_id FROM petshop_credit_ledger m JOIN petshop_plan_contracts c ON c.id = m.contract_id
    WHERE c.status = 'active' AND c.expires_on >= date('now', '-1 day'))`)

export function hearOfCredits({ planCredits }: Fields): void {
  const movements = listOf(planCredits)
  if (!movements.length) return
  const heard = state.db.transaction(() => movements.filter(hear)).immediate()
  if (heard.length) petshopChanged('do plano Pet Shop')
}

/** False for what is known, and for a plan that this computer doesn't have: it was deleted, or is the till's own. */
function hear(movement: Fields): boolean {
  const id = textOf(movement.id)
  const here = (table: string, name: unknown) =>
    statement<number>(state.db, `SELECT id FROM ${table} WHERE sync_uuid = ?`).pluck().get(textOf(name)) ?? null
  const contract = here('petshop_plan_contracts', movement.contract)
  if (!id || !contract || here('petshop_credit_ledger', id)) return false
  moveCredits(
    {
      contract_id: contract,
      pet_id: here('customer_pets', movement.pet),
      appointment_id: here('petshop_appointments', movement.appointment),
      sale_id: null,
      movement_type: textOf(movement.type),
      credits: numberOf(movement.credits),
      description: textOf(movement.description),
    },
    textOf(movement.at),
    id,
  )
  return true
}
