/*
 * Lists the plans a pet shop sells and writes new or changed ones. A form goes through planOf,
 * which refuses a missing name and fills gaps with defaults. Then storeRecord writes the row, the
 * change is noted and announced, and the plan is read back by its id. The two JSON columns are
 * text in the table, and the list hands them out parsed as well.
 */
import { type Fields, idOf, numberOf } from '../../../../common/fields'
import { isRecord, type JsonRecord, storedList, storedRecord } from '../../../../common/json'
import { cents } from '../../../../common/pricing/rounding'
import { petPlans } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { PlanService } from '../../common/plan-services'
import { notePetChange, petshopChanged } from '../frame/changed'
import { given, shortened } from '../frame/form'
import { storeRecord } from '../frame/store-record'
import type { PlanRow } from '../records'
import { soundCredits } from './sound-credits'

export type PlanListRow = PlanRow & {
  /** How many tutors have it, those whose time is over included. */
  active_contracts: number
  services: PlanService[]
  rules: JsonRecord
}

/**
 * The bound number stands for the whole condition: with 1 the OR is true for any row, with 0 the
 * active plans remain. Those switched off come last.
 */
export function listPlans({ includeInactive }: { includeInactive?: boolean } = {}): PlanListRow[] {
  return statement<PlanRow & { active_contracts: number }>(
    state.db,
    `SELECT p.*, (SELECT COUNT(*) FROM petshop_plan_contracts c WHERE c.plan_id = p.id AND c.status = 'active')
       AS active_contracts
     FROM petshop_service_plans p WHERE p.active = 1 OR ? ORDER BY p.active DESC, pdv_fold(p.name), p.id`,
  )
    .all(includeInactive === true ? 1 : 0)
    .map(plan => ({
      ...plan,
      services: storedList<PlanService>(plan.services_json),
      rules: storedRecord(plan.rules_json),
    }))
}

export type PlanForm = {
  /** None makes a new plan. */
  id?: number
  name: string
  description?: string
  price?: number | string
  billingCycle?: string
  validityDays?: number | string
  creditsTotal?: number | string
  services?: readonly PlanService[]
  rules?: JsonRecord
  active?: boolean | number
}

/** Contracts that tutors have keep what they were sold. */
export function savePlan(form: PlanForm): PlanRow {
  const plan = planOf(form)
  // An id that reads as 0 means a new plan. One that finds no row is refused below, so that a plan
  // deleted meanwhile isn't made anew.
  const stored = idOf(form.id) ? planById(idOf(form.id)) : undefined
  if (idOf(form.id) && !stored) throw new Error('Plano não encontrado. Atualize a lista e tente de novo.')
  const planId = storeRecord(petPlans, stored, plan)
  notePetChange('petshop.plan.saved', { planId })
  petshopChanged('do plano Pet Shop')
  return planById(planId)!
}

const planById = (id: number): PlanRow | undefined =>
  statement<PlanRow>(state.db, 'SELECT * FROM petshop_service_plans WHERE id = ?').get(id)

/**
 * Fills all the columns it names, so a field left out of the form gets its default and not its
 * former value. Services and rules may come parsed or as the stored JSON text.
 */
function planOf(form: Fields): Partial<PlanRow> {
  const name = shortened(form.name, 160)
  if (!name) throw new Error('Informe o nome do plano.')
  const services = form.services ?? form.services_json
  const rules = form.rules ?? form.rules_json
  // What truncates to 0 becomes 30, so 0.5 gives 30 as well. The limits come afterwards: -5
  // becomes 1, and 50000 becomes 36500.
  const days = Math.trunc(numberOf(given(form, 'validity_days'))) || 30
  return {
    name,
    description: shortened(form.description, 2000),
    price: cents(form.price),
    billing_cycle: shortened(given(form, 'billing_cycle'), 30) || 'monthly',
    validity_days: Math.min(longestDays, Math.max(1, days)),
    credits_total: soundCredits(given(form, 'credits_total')),
    services_json: JSON.stringify(Array.isArray(services) ? services : storedList(services)),
    rules_json: JSON.stringify(isRecord(rules) ? rules : storedRecord(rules)),
    active: form.active === false || form.active === 0 ? 0 : 1,
  }
}

/** A hundred years: beyond them no calendar has a date for the end. */
const longestDays = 36_500
