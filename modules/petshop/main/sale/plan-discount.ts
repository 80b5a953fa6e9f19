/*
 * Works out how much of each service line the chosen plans pay, or throws with a message for the
 * cashier. Choices are matched to lines by position; each is checked against its contract, then
 * its covered service, then the balance that the whole sale shares. Nothing is written here:
 * credits are only counted, and taking them is left to a later step.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { onFirstUse } from '../../../../common/on-first-use'
import { centsOfEach } from '../../../../common/pricing/totals'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { creditsPerUnit } from '../../common/plan-services'
import { availableCredits } from '../plans/balance'
import { petIdsOf } from '../plans/contract'
import type { PlanContractRow } from '../records'
import { type Choice, choicesOf, isService, serviceName } from './choices'

type Contract = PlanContractRow & { plan_name: string }

/** Credits as people write them: "2,5". */
const figure = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 4 }))

/**
 * What plans pay of each line, by its price with its share of the surcharge, or a refusal. A plan belongs to one tutor and
 * pays for nobody else: `customerId` is who buys, whatever the page says of the plan.
 */
export function planDiscount(lines: readonly SaleLine[], context: Fields, customerId: unknown): number[] {
  const asked = new Map<number, number>()
  const choices = choicesOf(lines, context)
  const paid = lines.map((line, at) => {
    const choice = choices[at]!
    const { contractId, credits } = choice
    // Goods, and services without plan or credits, cost the plan nothing. Naming just one of the
    // two is refused, as the amount could not be worked out.
    if (!isService(line) || (!contractId && !credits)) return 0
    if (!contractId || !credits) throw new Error(`Selecione o plano e os créditos usados em “${serviceName(line)}”.`)

    const contract = payingContract(choice, customerId)
    const perUnit = creditsPerUnit(contract.services_snapshot_json, serviceName(line))
    if (perUnit === null)
      throw new Error(`O serviço “${serviceName(line)}” não está incluído no plano ${contract.plan_name}.`)
    // Credits may pay part of a line, but never more than its quantity. With 2 credits per bath, 3
    // credits on two baths cover min(2, 1.5) = 1.5 units, or 120 at a price of 80.
    const units = Math.min(line.quantity, credits / perUnit)
    if (!(units > 0)) throw new Error('Informe uma quantidade válida de créditos.')

    // Two baths of one sale share the balance.
    const together = (asked.get(contractId) ?? 0) + credits
    asked.set(contractId, together)
    const available = availableCredits(contract)
    // The small margin keeps fractions such as 0.1 + 0.2 from failing against a balance of 0.3.
    if (together > available + 0.0001)
      throw new Error(`O plano ${contract.plan_name} possui somente ${figure().format(available)} crédito(s).`)
    return units * Math.max(0, line.price)
  })
  // An empty list means that no plan paid anything; `linkPets` reads a missing entry as 0.
  return paid.some(amount => amount > 0) ? centsOfEach(paid) : []
}

function payingContract({ contractId, petId }: Choice, customerId: unknown): Contract {
  const contract = statement<Contract>(
    state.db,
    `SELECT c.*, p.name AS plan_name FROM petshop_plan_contracts c JOIN petshop_service_plans p ON p.id = c.plan_id
     WHERE c.id = ? AND c.status = 'active'`,
  ).get(contractId)
  // Dates are compared as year-month-day text, so the last day itself still counts.
  if (!contract || contract.expires_on < businessDate()) throw new Error('O plano escolhido está inativo ou vencido.')
  if (contract.customer_id !== idOf(customerId)) throw new Error('O plano escolhido pertence a outro tutor.')
  const pets = petIdsOf(contract)
  // An empty list of pets covers all of the tutor's pets.
  if (pets.length && !pets.includes(petId)) throw new Error('Este plano não libera créditos para o pet escolhido.')
  return contract
}
