import { dayText } from '../../../common/dates'
import { deleteTableRows } from '../../cleanup/rows'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { removeFiles } from './kept-files'

/**
 * Whoever has paid services ahead can still come for them. `customers` is the text of a list of ids. What the Host has sold
 * the Host has settled: a till that repeats its deletion asks for its own contracts alone.
 */
export function assertNoPetCredits(customers: string): void {
  const paid = statement<{ name: string; credits: number; until: string }>(
    state.db,
    `SELECT c.name, ROUND(p.credits_total - p.credits_used, 4) AS credits, p.expires_on AS until
     FROM petshop_plan_contracts p JOIN customers c ON c.id = p.customer_id
     WHERE p.customer_id IN (SELECT value FROM json_each(?)) AND p.status = 'active' AND p.expires_on >= ?
       AND p.credits_total - p.credits_used > 0.00001 AND NOT EXISTS (
         SELECT 1 FROM host_master_new_ids WHERE kind = 'petshop_plan_contracts' AND local_id = p.id)
     ORDER BY p.expires_on DESC`,
  ).get(customers, businessDate())
  if (!paid) return
  const credits = new Intl.NumberFormat('pt-BR').format(paid.credits)
  throw new Error(
    `${paid.name} ainda tem créditos de plano Pet para usar: ${credits}, válidos até ${dayText(paid.until)}. Exclua o cadastro depois disso.`,
  )
}

/** In this order each loses first whatever hangs on it. */
const records = [
  'petshop_notifications',
  'petshop_timeline',
  'petshop_documents',
  'petshop_contracts',
  'petshop_prescriptions',
  'petshop_stays',
  'petshop_appointments',
]

/**
 * Animals go with their people: agenda, plans, papers, messages and the files that were kept. What was sold stays, without
 * a name. Part of the caller's transaction; the condition is about `customer_id`, and none means everybody.
 */
export function forgetPets(condition = 'TRUE', ...values: unknown[]): void {
  const { db } = state
  const pets = `pet_id IN (SELECT id FROM customer_pets WHERE ${condition})`
  const ofThem = `(${condition} OR ${pets})`
  const twice = [...values, ...values]
  const files = statement<string>(
    db,
    `SELECT file_path FROM petshop_documents WHERE ${ofThem} UNION SELECT photo_path FROM customer_pets WHERE ${condition}`,
  )
    .pluck()
    .all(...twice, ...values)
  statement(db, `UPDATE petshop_sale_item_links SET customer_id = NULL, notes = '' WHERE ${ofThem}`).run(...twice)
  statement(db, `UPDATE petshop_fiscal_pending SET customer_id = NULL WHERE ${condition}`).run(...values)
  for (const table of records) deleteTableRows(table, ofThem, twice)
  for (const table of ['petshop_plan_contracts', 'petshop_communication_consents', 'customer_pets'])
    deleteTableRows(table, condition, values)
  removeFiles(files)
}
