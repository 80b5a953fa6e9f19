import { randomUUID } from 'node:crypto'
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { isRecord, type JsonRecord, storedList, storedRecord } from '../../../../common/json'
import { cents } from '../../../../common/pricing/rounding'
import { petPlans } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import type { PlanService } from '../../common/plan-services'
import { notePetChange, petshopChanged } from '../frame/changed'
import type { PlanRow } from '../records'
import { soundCredits } from './sound-credits'

export type PlanListRow = PlanRow & {
  /** How many tutors have it, those whose time is over included. */
  active_contracts: number
  services: PlanService[]
  rules: JsonRecord
}

export function listPlans({ includeInactive }: { includeInactive?: boolean } = {}): PlanListRow[] {
  return statement<PlanRow & { active_contracts: number }>(
    state.db,
    `SELECT p.*, (SELECT COUNT(*) FROM petshop_plan_contracts c WHERE c.plan_id = p.id AND c.status = 'active')
       AS active_contracts
     FROM petshop_service_plans p WHERE p.active = 1 OR ? ORDER BY p.active DESC, p.name COLLATE NOCASE, p.id`,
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
  const plan = planOf(form ?? {})
  const id = idOf(form.id)
  const stamp = now()
  const { db } = state
  const planId =
    id || insertRow(db, petPlans, { ...plan, sync_uuid: randomUUID(), created_at: stamp, updated_at: stamp })
  const stored = () => statement<PlanRow>(db, 'SELECT * FROM petshop_service_plans WHERE id = ?').get(planId)
  if (id) {
    const known = stored()
    if (!known) throw new Error('Plano não encontrado. Atualize a lista e tente de novo.')
    updateRow(db, petPlans, id, { ...plan, revision: known.revision + 1, updated_at: stamp })
  }
  notePetChange('petshop.plan.saved', { planId })
  petshopChanged('do plano Pet Shop')
  return stored()!
}

function planOf(form: Fields): Partial<PlanRow> {
  const name = textOf(form.name).slice(0, 160)
  if (!name) throw new Error('Informe o nome do plano.')
  const services = form.services ?? form.services_json
  const rules = form.rules ?? form.rules_json
  const days = Math.trunc(numberOf(form.validityDays ?? form.validity_days)) || 30
  return {
    name,
    description: textOf(form.description).slice(0, 2000),
    price: cents(form.price),
    billing_cycle: textOf(form.billingCycle ?? form.billing_cycle).slice(0, 30) || 'monthly',
    validity_days: Math.min(longestDays, Math.max(1, days)),
    credits_total: soundCredits(form.creditsTotal ?? form.credits_total),
    services_json: JSON.stringify(Array.isArray(services) ? services : storedList(services)),
    rules_json: JSON.stringify(isRecord(rules) ? rules : storedRecord(rules)),
    active: form.active === false || form.active === 0 ? 0 : 1,
  }
}

/** A hundred years: beyond them no calendar has a date for the end. */
const longestDays = 36_500
