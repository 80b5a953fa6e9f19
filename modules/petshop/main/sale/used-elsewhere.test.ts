/*
 * Runs a Host and a till against a shared cloud and checks that a plan credit spent at one is
 * counted once by both. Setup gives them the same customer, pet and plan; bathe sells one bath
 * paid by the plan, everybody lets the computers exchange, and used reads the outcome from their
 * databases. The last two tests alter the cloud's records or the Host's tables to imitate what
 * older versions left.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../../tests/company'
import { ritaPin } from '../../../../tests/shop'

const modules = async () => ({
  ...(await import('../../../../main/frame/settings')),
  ...(await import('../../../../main/sale/sale-fixtures')),
  ...(await import('../../../../main/sync/history/recovery')),
  ...(await import('./pet-shop-fixtures')),
  ...(await import('../../../../main/returns/money/money-fixtures')),
  ...(await import('../plans/used-elsewhere')),
})
type Modules = Awaited<ReturnType<typeof modules>>
type AComputer = Computer<Modules>

let company: Company<Modules>
/**
 * Empty until the first setup has run, hence the `!` in the tests.
 */
let [host, till]: AComputer[] = []

/** Ana has Rex, and a plan of one bath; every computer knows. */
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [AComputer, AComputer]
  for (const computer of company.computers) computer.login(ritaPin)
  const { stockProduct, knownCustomer, pet, planOf } = host.modules
  stockProduct({ name: 'Banho', price: 80, product_type: 'service', stock: 0 })
  const ana = knownCustomer('Ana')
  pet(ana, 'Rex')
  planOf(ana, { credits_total: 1, expires_on: '2099-12-31' })
  await everybody()
  for (const computer of company.computers) await computer.invoke('cash:open', { openingAmount: 0 })
})
afterEach(() => company.close())

/** Each tells and hears everything, the Host what the others sold as well. */
async function everybody(): Promise<void> {
  // The first round runs backwards, so that the till tells before the Host listens; the second
  // carries what the Host then knows back to the till.
  for (const computer of [...company.computers].reverse()) await meetCloud(computer)
  for (const computer of company.computers) await meetCloud(computer)
}
async function meetCloud(computer: AComputer): Promise<void> {
  computer.modules.forgetHostHistory()
  await computer.modules.syncHostHistory544()
  await computer.exchange()
  computer.login(ritaPin)
}

/**
 * Takes whichever row comes first, so the table has to hold just the one that is meant.
 */
const idAt = ({ db }: AComputer, table: string) => db.prepare<[], number>(`SELECT id FROM ${table}`).pluck().get()!
function bathe(computer: AComputer) {
  const [id, customerId, petId, planContractId] = [
    ...['products', 'customers', 'customer_pets', 'petshop_plan_contracts'],
  ].map(table => idAt(computer, table))
  const choice = { productId: id, lineKey: 'a', petId, planContractId, creditsUsed: 1 }
  // The discount equals the price of 80, which leaves nothing to pay. petshopPlanCreditDiscount
  // must agree with what the plan is worked out to cover, or the sale is refused.
  return computer.invoke('sales:create', {
    customerId: customerId!,
    items: [{ id: id!, quantity: 1, line_key: 'a' }],
    discount: 80,
    petshopPlanCreditDiscount: 80,
    petshopContext: { customerId, items: [choice] },
    payments: [],
  })
}
/**
 * One pair for each computer: the plan's credits_used and the number of ledger rows.
 */
const used = () =>
  company.computers.map(({ db }) =>
    db
      .prepare('SELECT credits_used, (SELECT COUNT(*) FROM petshop_credit_ledger) FROM petshop_plan_contracts')
      .raw()
      .get(),
  )

test('a bath that a plan paid at a till is given once, and comes back with its sale', async () => {
  await bathe(till!)
  await everybody()
  expect(used()).toEqual([
    [1, 1],
    [1, 1],
  ])
  // The till spent the single credit, so the Host has none left to give.
  await expect(bathe(host!)).rejects.toThrow('possui somente 0 crédito(s)')

  await till!.invoke('sales:cancel', { saleId: 1, reason: 'Cliente desistiu', pin: ritaPin })
  await everybody()
  await bathe(host!)
  await everybody()
  // Three ledger rows stand for the first bath, its return and the second bath, while one credit
  // is in use.
  expect(used()).toEqual([
    [1, 3],
    [1, 3],
  ])
})

test('a new Host reads all that was ever sold, and counts nothing twice', async () => {
  await bathe(till!)
  await everybody()
  const third = await company.join()
  await third.exchange()
  company.cloud.moveHost(company.account, third.modules.getSetting('cloud_device_id'))
  // A credit counted again in the second turn would show as more than [1, 1].
  for (let turn = 0; turn < 2; turn++) {
    await meetCloud(third)
    await everybody()
  }
  expect(third.role).toBe('host')
  expect(used()).toEqual(Array(3).fill([1, 1]))
})

test('what a till told before it told of plans stays as it was, until the newer version tells it once more', async () => {
  await bathe(till!)
  await till!.exchange()
  // Only the till has exchanged since the bath, so planCredits is gone before the Host reads the
  // sale.
  for (const { record } of company.account.sales.values()) delete record.planCredits
  await everybody()
  expect(used()[0]).toEqual([0, 0])
  till!.modules.tellOldCredits(till!.db)
  await everybody()
  expect(used()).toEqual(Array(2).fill([1, 1]))
})

test('what a till told a Host that understood nothing of plans counts as soon as that one is updated', async () => {
  await bathe(till!)
  await everybody()
  // As an older version left it.
  host!.db.exec('DELETE FROM petshop_credit_ledger; UPDATE petshop_plan_contracts SET credits_used = 0')
  host!.modules.setSetting('host_news_heard_by', '1.0.5')
  await everybody()
  // The Host's emptied ledger is filled again from the same sale, without a new bath.
  expect(used()).toEqual(Array(2).fill([1, 1]))
})
