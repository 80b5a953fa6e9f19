import { randomUUID } from 'node:crypto'
import { wholeDate } from '../../../../common/dates'
import { type Fields, idOf, isSet, textOf } from '../../../../common/fields'
import { cents } from '../../../../common/pricing/rounding'
import { petPlanContracts } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { businessDate, now, shiftDateOnly } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { addTimeline } from '../frame/timeline'
import type { PlanContractRow, PlanRow } from '../records'
import { freeNumber } from '../records/free-number'
import { soundCredits } from './sound-credits'

export type PlanContractForm = {
  planId: number
  customerId: number
  /** Whose services the credits pay; none for every pet of the tutor. */
  petIds?: readonly number[]
  /** Dates as "2026-07-31". */
  startsOn?: string
  expiresOn?: string
  /** Left out, price and credits are the plan's. */
  price?: number | string
  creditsTotal?: number | string
  autoRenew?: boolean
  nextBillingOn?: string
  saleId?: number | null
  notes?: string
}

/**
 * Sells a plan to a tutor. What it costs, gives and pays for is frozen: later changes of the plan leave the contract as it
 * is. Nothing is charged here.
 */
export function savePlanContract(form: PlanContractForm): PlanContractRow {
  const given: Fields = form ?? {}
  const { db } = state
  const plan = statement<PlanRow>(db, 'SELECT * FROM petshop_service_plans WHERE id = ? AND active = 1').get(
    idOf(given.planId ?? given.plan_id),
  )
  const customerId = idOf(given.customerId ?? given.customer_id)
  if (!plan || !isTutor(customerId)) throw new Error('Selecione plano e tutor válidos.')
  const petIds = petsOf(customerId, given.petIds)
  const starts_on = wholeDate(given.startsOn ?? given.starts_on) || businessDate()
  const expires_on =
    wholeDate(given.expiresOn ?? given.expires_on) || shiftDateOnly(starts_on, Math.max(1, plan.validity_days))
  if (expires_on < starts_on) throw new Error('O vencimento do plano não pode ser anterior ao início.')

  const stamp = now()
  const contract = {
    plan_id: plan.id,
    customer_id: customerId,
    starts_on,
    expires_on,
    price_snapshot: isGiven(given.price) ? cents(given.price) : plan.price,
    credits_total: isGiven(given.creditsTotal) ? soundCredits(given.creditsTotal) : plan.credits_total,
    services_snapshot_json: plan.services_json,
    pet_ids_json: JSON.stringify(petIds),
    auto_renew: isSet(given.autoRenew ?? given.auto_renew) ? 1 : 0,
    next_billing_on: wholeDate(given.nextBillingOn ?? given.next_billing_on),
    sale_id: payingSale(given.saleId ?? given.sale_id),
    notes: textOf(given.notes).slice(0, 2000),
    sync_uuid: randomUUID(),
    created_at: stamp,
    updated_at: stamp,
  }
  const contractId = db.transaction(() => {
    const contract_number = freeNumber(petPlanContracts, 'contract_number', 'PLAN')
    const id = insertRow(db, petPlanContracts, { contract_number, ...contract })
    addTimeline({
      customerId,
      petId: petIds[0],
      type: 'plan_started',
      title: `Plano ${plan.name} contratado`,
      description: `Validade: ${starts_on} até ${expires_on}`,
      entity: { type: 'plan_contract', id },
    })
    return id
  })()
  notePetChange('petshop.plan_contract.created', { contractId, planId: plan.id, customerId, petIds })
  petshopChanged('da contratação do plano')
  return statement<PlanContractRow>(db, 'SELECT * FROM petshop_plan_contracts WHERE id = ?').get(contractId)!
}

/** An empty field asks for the plan's own figure; a 0 is a 0. */
const isGiven = (value: unknown): boolean => textOf(value) !== ''

const isTutor = (id: number): boolean =>
  statement(state.db, "SELECT 1 FROM customers WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''").get(
    id,
  ) !== undefined

/** The pets that the contract is for, each of them the tutor's. */
function petsOf(customerId: number, asked: unknown): number[] {
  const ids = [...new Set((Array.isArray(asked) ? asked : []).map(idOf))].filter(Boolean)
  const own = statement(
    state.db,
    "SELECT 1 FROM customer_pets WHERE id = ? AND customer_id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''",
  )
  if (ids.some(id => !own.get(id, customerId))) throw new Error('Todos os pets do plano devem pertencer ao tutor.')
  return ids
}

function payingSale(asked: unknown): number | null {
  const id = idOf(asked)
  if (id && !statement(state.db, 'SELECT 1 FROM sales WHERE id = ?').get(id))
    throw new Error('A venda que paga este plano não foi encontrada neste caixa.')
  return id || null
}
