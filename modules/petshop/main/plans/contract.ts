import { wholeDate } from '../../../../common/dates'
import { idOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { cents } from '../../../../common/pricing/rounding'
import { petPlanContracts } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { businessDate, shiftDateOnly } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { flagOf, given, shortened } from '../frame/form'
import { freeNumber } from '../frame/free-number'
import { isKept } from '../frame/kept'
import { storeRecord } from '../frame/store-record'
import { addTimeline } from '../frame/timeline'
import type { PlanContractRow, PlanRow } from '../records'
import { activePet } from '../records/pets/read'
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
  const { db } = state
  const plan = statement<PlanRow>(db, 'SELECT * FROM petshop_service_plans WHERE id = ? AND active = 1').get(
    idOf(given(form, 'plan_id')),
  )
  const customerId = idOf(given(form, 'customer_id'))
  if (!plan || !isTutor(customerId)) throw new Error('Selecione plano e tutor válidos.')
  const petIds = petsOf(customerId, form.petIds)
  const terms = termsOf(form, plan)

  const contractId = db.transaction(() => {
    const id = storeRecord(petPlanContracts, undefined, {
      ...terms,
      contract_number: freeNumber(petPlanContracts, 'contract_number', 'PLAN'),
      plan_id: plan.id,
      customer_id: customerId,
      pet_ids_json: JSON.stringify(petIds),
      sale_id: payingSale(given(form, 'sale_id')),
      notes: shortened(form.notes, 2000),
    })
    addTimeline({
      customerId,
      petId: petIds[0],
      type: 'plan_started',
      title: `Plano ${plan.name} contratado`,
      description: `Validade: ${terms.starts_on} até ${terms.expires_on}`,
      entity: { type: 'plan_contract', id },
    })
    return id
  })()
  notePetChange('petshop.plan_contract.created', { contractId, planId: plan.id, customerId, petIds })
  petshopChanged('da contratação do plano')
  return statement<PlanContractRow>(db, 'SELECT * FROM petshop_plan_contracts WHERE id = ?').get(contractId)!
}

/** From when until when, for how much and what: as it was agreed with the tutor, else as the plan has it. */
function termsOf(form: PlanContractForm, plan: PlanRow) {
  const starts_on = wholeDate(given(form, 'starts_on')) || businessDate()
  const expires_on = wholeDate(given(form, 'expires_on')) || shiftDateOnly(starts_on, Math.max(1, plan.validity_days))
  if (expires_on < starts_on) throw new Error('O vencimento do plano não pode ser anterior ao início.')
  return {
    starts_on,
    expires_on,
    price_snapshot: isGiven(form.price) ? cents(form.price) : plan.price,
    credits_total: isGiven(form.creditsTotal) ? soundCredits(form.creditsTotal) : plan.credits_total,
    services_snapshot_json: plan.services_json,
    auto_renew: flagOf(given(form, 'auto_renew')),
    next_billing_on: wholeDate(given(form, 'next_billing_on')),
  }
}

/** Whose services a contract pays; none for every pet of the tutor. */
export const petIdsOf = ({ pet_ids_json }: Pick<PlanContractRow, 'pet_ids_json'>): number[] =>
  storedList(pet_ids_json).map(idOf).filter(Boolean)

/** An empty field asks for the plan's own figure; a 0 is a 0. */
const isGiven = (value: unknown): boolean => textOf(value) !== ''

const isTutor = (id: number): boolean =>
  statement(state.db, `SELECT 1 FROM customers WHERE id = ? AND active = 1 AND ${isKept()}`).get(id) !== undefined

/** The pets that the contract is for, each of them the tutor's. */
function petsOf(customerId: number, asked: unknown): number[] {
  const ids = [...new Set((Array.isArray(asked) ? asked : []).map(idOf))].filter(Boolean)
  if (ids.some(id => activePet(id)?.customer_id !== customerId))
    throw new Error('Todos os pets do plano devem pertencer ao tutor.')
  return ids
}

function payingSale(asked: unknown): number | null {
  const id = idOf(asked)
  if (id && !statement(state.db, 'SELECT 1 FROM sales WHERE id = ?').get(id))
    throw new Error('A venda que paga este plano não foi encontrada neste caixa.')
  return id || null
}
