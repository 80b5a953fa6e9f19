/*
 * Builds the pet shop that the sale tests share: rows for pets and plans are inserted directly,
 * while sales go through the same channel as the till's. `petShop` needs an open shop and returns
 * ids together with helpers. `payload` turns short line descriptions into a full sale, `sell`
 * sends it, and `used` reads back what a contract has spent.
 */
import { randomUUID } from 'node:crypto'
import type { SalePayload, SaleResult } from '../../../../common/selling/sale'
import { petPlanContracts, petPlans } from '../../../../main/database/schema/pet-services'
import { customerPets } from '../../../../main/database/schema/pets'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { knownCustomer } from '../../../../main/returns/money/money-fixtures'
import { cash, stockProduct } from '../../../../main/sale/sale-fixtures'
import type { Shop } from '../../../../tests/shop'
import type { PlanContractRow } from '../records'

const times = () => ({ created_at: now(), updated_at: now() })

export const pet = (customer_id: number, name: string): number =>
  insertRow(state.db, customerPets, { customer_id, name, sync_uuid: randomUUID(), ...times() })

/** Ten credits for baths until the end of August, unless it says something else. */
export function planOf(customer_id: number, contract: Partial<PlanContractRow> = {}): number {
  const plan = { name: 'Banho mensal', credits_total: 10, sync_uuid: randomUUID(), ...times() }
  // Each call also inserts a plan of its own, so contracts never share one. The overrides are
  // spread last and win over every default, the dates and the covered services included.
  return insertRow(state.db, petPlanContracts, {
    contract_number: `PLAN-${randomUUID()}`,
    plan_id: insertRow(state.db, petPlans, plan),
    customer_id,
    starts_on: '2026-07-01',
    expires_on: '2026-08-31',
    credits_total: 10,
    services_snapshot_json: '["Banho"]',
    sync_uuid: randomUUID(),
    ...times(),
    ...contract,
  })
}

/** Ana with Rex and Luna; a bath costs 80, a bag of food 100. */
export function petShop(shop: Shop) {
  const ana = knownCustomer('Ana')
  const [rex, luna] = [pet(ana, 'Rex'), pet(ana, 'Luna')]
  const bath = stockProduct({ name: 'Banho', price: 80, cost: 20, product_type: 'service', stock: 0 })
  const food = stockProduct({ name: 'Ração', price: 100, cost: 60 })
  /** Sells what `lines` names, with the choices made for each; `plan` is what the page says that plans pay. */
  const payload = (lines: readonly Line[], plan: number, sale: Partial<SalePayload> = {}): SalePayload => {
    // The sum starts at minus the plan's share: a bath and a bag of food with 80 paid by the plan
    // give -80 + 80 + 100 = 100 to pay in cash. A surcharge is not counted here, so a test with
    // one must pass its own payments.
    const total = lines.reduce((sum, { id, quantity = 1 }) => sum + (id === bath ? 80 : 100) * quantity, -plan)
    // `line_key` and `lineKey` get the same value by position, which ties each choice to its item
    // even if a product appears twice. `sale` comes last and may replace anything, also the pet
    // context.
    return {
      customerId: ana,
      items: lines.map(({ id, quantity = 1 }, at) => ({ id, quantity, line_key: `line-${at}` })),
      discount: plan,
      petshopPlanCreditDiscount: plan,
      petshopContext: {
        customerId: ana,
        items: lines.map(({ id, quantity, ...choice }, at) => ({ productId: id, lineKey: `line-${at}`, ...choice })),
      },
      payments: total > 0 ? [cash(total)] : [],
      ...sale,
    }
  }
  return {
    ...{ ana, rex, luna, bath, food, payload },
    sell: (lines: readonly Line[], plan = 0, sale: Partial<SalePayload> = {}) =>
      shop.invoke('sales:create', payload(lines, plan, sale)) as Promise<SaleResult>,
    // Gives the contract's own counter and the total taken by its ledger, which should agree.
    // Before any movement the pair is [0, null], because a sum over no rows is null.
    used: (contract: number) =>
      shop.db
        .prepare(
          `SELECT credits_used, (SELECT -SUM(credits) FROM petshop_credit_ledger WHERE contract_id = c.id)
           FROM petshop_plan_contracts c WHERE id = ?`,
        )
        .raw()
        .get(contract),
  }
}

/**
 * `id` and `quantity` describe the item sold; all other fields go into the pet context as choices.
 * Strings are allowed where the page may send them.
 */
export type Line = {
  id: number
  quantity?: number
  petId?: number | string
  planContractId?: number
  creditsUsed?: number | string
  appointmentId?: number
  professionalId?: number
}
