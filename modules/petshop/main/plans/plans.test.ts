/*
 * Saves plans and sells them to tutors through the shop's channels, checking the defaults, the
 * refusals and what a contract freezes. Each test opens its own shop with the clock at the same
 * moment.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { knownCustomer } from '../../../../main/returns/money/money-fixtures'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { pet } from '../sale/pet-shop-fixtures'
import type { PlanContractForm } from './contract'
import type { PlanForm } from './plans'

let shop: Shop

beforeEach(async () => {
  // Already 1 August in UTC but still 31 July in the shop, which is the start date expected below.
  shop = await openShop({ login: ritaPin, at: '2026-08-01T01:30:00.000Z' })
})
afterEach(() => shop.close())

const save = (plan: Partial<PlanForm>) =>
  shop.invoke('petshop:plan:save', { name: 'Banho mensal', ...plan } as PlanForm)
const contract = (asked: Partial<PlanContractForm>) =>
  shop.invoke('petshop:plan-contract:save', asked as PlanContractForm)

// A validity of 0 becomes the usual 30 days, while -5 is raised to 1. A comma works as the decimal
// sign. The text '0' does not switch a plan off; false does.
test.each([
  [{ validityDays: 0 }, { validity_days: 30, billing_cycle: 'monthly', price: 0, active: 1 }],
  [
    { validityDays: -5, price: '150,50', active: false },
    { validity_days: 1, price: 150.5, active: 0 },
  ],
  [
    { active: '0' as never, creditsTotal: '2,5' },
    { active: 1, credits_total: 2.5 },
  ],
])('a plan of %o', async (form, stored) => expect(await save(form)).toMatchObject(stored))

test.each([
  [{ name: ' ' }, 'Informe o nome do plano.'],
  [{ creditsTotal: '-1' }, 'Informe de 0 a 100.000 créditos.'],
  [{ creditsTotal: '1e9' }, 'Informe de 0 a 100.000 créditos.'],
  [{ id: 99 }, 'Plano não encontrado.'],
])('no plan of %o', async (form, refusal) => {
  await expect(save(form)).rejects.toThrow(refusal)
  // Inactive plans are included, so one that was stored in spite of the refusal would show up.
  expect(await shop.invoke('petshop:plans:list', { includeInactive: true })).toEqual([])
})

test('a contract keeps what was sold, from the shop\u2019s today on', async () => {
  const ana = knownCustomer('Ana')
  const rex = pet(ana, 'Rex')
  const plan = await save({ price: 150, creditsTotal: 4, services: [{ name: 'Banho', credits: 1 }] })
  const asked = { planId: plan.id, customerId: ana }
  // The repeated pet and the 0 both fall away, leaving Rex once.
  const sold = await contract({ ...asked, petIds: [rex, rex, 0] })
  // 31 July plus the default 30 days is 30 August.
  expect(sold).toMatchObject({
    ...{ starts_on: '2026-07-31', expires_on: '2026-08-30', status: 'active' },
    ...{ price_snapshot: 150, credits_total: 4, credits_used: 0, pet_ids_json: `[${rex}]` },
  })
  // Changes the plan after the first sale: the next contract gets 200 and no services, and the
  // first keeps its own.
  await save({ id: plan.id, price: 200, services: [] })
  // At the same moment: the next free number.
  const second = await contract({ ...asked, creditsTotal: 0, startsOn: '2026-01-01' })
  // The 0 credits are taken as given and not replaced by the plan's 4. The price was left out, so
  // it is the plan's.
  expect(second).toMatchObject({ credits_total: 0, price_snapshot: 200, expires_on: '2026-01-31' })
  const snapshots = shop.db.prepare('SELECT services_snapshot_json FROM petshop_plan_contracts').pluck().all()
  expect(snapshots).toEqual(['[{"name":"Banho","credits":1}]', '[]'])
  expect(await shop.invoke('petshop:plans:list', {})).toMatchObject([{ active_contracts: 2, services: [], price: 200 }])

  const bidu = pet(knownCustomer('Rui'), 'Bidu')
  // Each entry spoils one field of an otherwise valid sale.
  for (const [wrong, refusal] of [
    [{ petIds: [bidu] }, 'Todos os pets do plano devem pertencer ao tutor.'],
    [{ customerId: 999 }, 'Selecione plano e tutor válidos.'],
    [{ startsOn: '2026-08-10', expiresOn: '2026-08-01' }, 'O vencimento do plano não pode ser anterior ao início.'],
    [{ saleId: 999 }, 'A venda que paga este plano não foi encontrada neste caixa.'],
  ] as const)
    await expect(contract({ ...asked, ...wrong } as never)).rejects.toThrow(refusal)
  // Still the two contracts sold above, with one timeline entry apiece: the refusals wrote
  // nothing.
  expect(shop.db.prepare('SELECT COUNT(*) FROM petshop_plan_contracts').pluck().get()).toBe(2)
  expect(shop.db.prepare('SELECT title FROM petshop_timeline').pluck().all()).toHaveLength(2)
})
