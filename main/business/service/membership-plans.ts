/*
 * Creates or changes a membership plan from one request and returns the row as the database now
 * holds it. The same normalised values serve both cases; the request's id decides between insert
 * and update.
 */
import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { serviceMembershipPlans } from '../../database/schema/service'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { requireOperator } from '../../team/operator'

type Plan = RowOf<typeof serviceMembershipPlans>

export function saveMembershipPlan(request: Fields & { id?: number; name: string }): Plan {
  requireOperator()
  const name = textOf(request.name)
  if (!name) throw new Error('Informe o nome do plano.')
  const { db } = state
  // An update writes this whole set, so a field left out of the request isn't preserved but gets
  // its default: billing_cycle goes back to 'monthly', the service list to empty and active to 1.
  const values = {
    name,
    description: textOf(request.description),
    price: soundAmount(numberOf(request.price)),
    billing_cycle: textOf(request.billing_cycle) || 'monthly',
    visits_total: positive(request.visits_total),
    included_service_ids_json: JSON.stringify(
      Array.isArray(request.included_service_ids) ? request.included_service_ids : [],
    ),
    active: request.active === false ? 0 : 1,
    public_enabled: isSet(request.public_enabled) ? 1 : 0,
    sort_order: numberOf(request.sort_order),
    updated_at: now(),
  }
  // Without an id, or with 0, a row is inserted and its new id used. Only this path sets
  // created_at, equal to updated_at.
  const id = Number(request.id) || insertRow(db, serviceMembershipPlans, { ...values, created_at: values.updated_at })
  if (request.id) updateRow(db, serviceMembershipPlans, id, values)
  // Reading the row back supplies the stored columns, and an id that matches no plan ends in the
  // error below.
  const plan = statement<Plan>(db, 'SELECT * FROM service_membership_plans WHERE id = ?').get(id)
  if (!plan) throw new Error('Plano não encontrado.')
  return plan
}
