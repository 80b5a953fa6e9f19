import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../../tests/company'
import { ritaPin } from '../../../../tests/shop'

const modules = async () => ({
  ...(await import('../../../../main/sync/people/host-master')),
  ...(await import('../../../../main/finance/purge/purge')),
  ...(await import('../../../../main/cleanup/scopes')),
  ...(await import('../../../../main/sale/sale-fixtures')),
  ...(await import('../../../../main/frame/settings')),
  ...(await import('../../../../main/sync/people/master/send/sources')),
  ...(await import('../plans/balance')),
  ...(await import('./sources')),
})
type Modules = Awaited<ReturnType<typeof modules>>

let company: Company<Modules>
let host: Computer<Modules>
let till: Computer<Modules>

const at = "'2026-03-01T12:00:00.000Z', '2026-03-01T12:00:00.000Z'"

/** At the Host Ana has Rex, who has a plan of four baths; Bia has Mia. The till has a customer and a pet of its own. */
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [Computer<Modules>, Computer<Modules>]
  host.db.exec(`
    INSERT INTO customers (id, name, phone, created_at, updated_at) VALUES (21, 'Ana', '1', ${at}), (22, 'Bia', '2', ${at});
    INSERT INTO customer_pets (id, customer_id, name, sync_uuid, photo_path, created_at, updated_at)
      VALUES (31, 21, 'Rex', 'rex', '/foto.png', ${at}), (33, 21, 'Luna', 'luna', '', ${at}), (32, 22, 'Mia', 'mia', '', ${at});
    INSERT INTO petshop_service_plans (id, name, credits_total, sync_uuid, created_at, updated_at)
      VALUES (41, 'Quatro banhos', 4, 'plano', ${at});
    INSERT INTO petshop_plan_contracts (id, contract_number, plan_id, customer_id, starts_on, expires_on, credits_total,
      pet_ids_json, sync_uuid, created_at, updated_at)
      VALUES (51, 'PLAN-1', 41, 21, '2026-03-01', '2099-03-31', 4, '[31]', 'contrato', ${at});
    INSERT INTO petshop_appointments (id, appointment_number, customer_id, pet_id, starts_at, sync_uuid, created_at, updated_at)
      VALUES (81, 'PET-1', 21, 31, '2026-03-02T10:00', 'banho', ${at})`)
  till.db.exec(`
    INSERT INTO customers (id, name, phone, created_at, updated_at) VALUES (31, 'Caio', '3', ${at});
    INSERT INTO customer_pets (id, customer_id, name, sync_uuid, created_at, updated_at) VALUES (31, 31, 'Thor', 'thor', ${at})`)
})
afterEach(() => company.close())

const rows = ({ db }: Computer<Modules>, sql: string) => db.prepare(sql).raw().all()
const share = async () => {
  await host.modules.syncHostMasterData()
  return till.modules.syncHostMasterData()
}
const contract = `SELECT customers.name, (SELECT group_concat(name) FROM customer_pets
    WHERE id IN (SELECT value FROM json_each(pet_ids_json))), credits_used
  FROM petshop_plan_contracts JOIN customers ON customers.id = customer_id`
const use = ({ db, modules }: Computer<Modules>, credits: number) =>
  modules.moveCredits(
    {
      contract_id: db.prepare<[], number>('SELECT id FROM petshop_plan_contracts').pluck().get()!,
      pet_id: null,
      appointment_id: null,
      sale_id: null,
      movement_type: 'consume',
      credits: -credits,
      description: '',
    },
    '2026-03-02T12:00:00.000Z',
  )

test('a plan pays at a till without a network, for its own pet, and what was used stays used', async () => {
  await share()
  expect(rows(till, contract)).toEqual([['Ana', 'Rex', 0]])
  expect(rows(till, "SELECT photo_path FROM customer_pets WHERE name = 'Rex'")).toEqual([['']])
  till.offline(true)
  till.login(ritaPin)
  await till.invoke('cash:open', { openingAmount: 0 })
  const bath = till.modules.stockProduct({ name: 'Banho', price: 80, product_type: 'service', stock: 0 })
  const idOf = (sql: string) => till.db.prepare<[], number>(sql).pluck().get()!
  const bathe = (pet: string) => {
    const [customerId, planContractId] = [
      "SELECT id FROM customers WHERE name = 'Ana'",
      'SELECT id FROM petshop_plan_contracts',
    ].map(idOf)
    const appointmentId = idOf('SELECT id FROM petshop_appointments')
    const petId = idOf(`SELECT id FROM customer_pets WHERE name = '${pet}'`)
    return till.invoke('sales:create', {
      customerId: customerId!,
      items: [{ id: bath, quantity: 1, line_key: 'a' }],
      discount: 80,
      petshopPlanCreditDiscount: 80,
      petshopContext: {
        customerId,
        items: [{ productId: bath, lineKey: 'a', petId, planContractId, appointmentId, creditsUsed: 1 }],
      },
      payments: [],
    })
  }
  for (const pet of ['Thor', 'Luna']) await expect(bathe(pet)).rejects.toThrow()
  await bathe('Rex')
  use(host, 2)
  till.offline(false)
  host.db.exec("UPDATE petshop_plan_contracts SET notes = 'pago'; UPDATE petshop_appointments SET notes = 'x'")
  await share()
  expect(rows(till, 'SELECT status, sale_id FROM petshop_appointments')).toEqual([['completed', 1]])
  expect(rows(till, contract)).toEqual([['Ana', 'Rex', 3]])
  expect(rows(host, contract)).toEqual([['Ana', 'Rex', 2]])
  // The till went out between what came and its sum; the copy comes once more.
  till.db.exec('UPDATE petshop_plan_contracts SET credits_used = 0')
  till.modules.setSetting('host_master_revision', 0)
  await till.modules.syncHostMasterData()
  expect(rows(till, contract)).toEqual([['Ana', 'Rex', 3]])
  // Nothing is written, and nobody told, for what is known.
  const told = till.pushes.length
  host.db.exec("UPDATE customers SET notes = 'x' WHERE id = 22")
  await share()
  expect(till.pushes.slice(told).filter(({ channel }) => channel === 'petshop:changed')).toEqual([])
})

test('a plan waits for a pet that is not here yet, and sales that a till does not have leave nothing there', async () => {
  host.db.exec(`
    UPDATE customer_pets SET sync_uuid = '' WHERE id = 31;
    INSERT INTO sales (id, number, subtotal, total, payment_method, sync_uuid, created_at) VALUES (61, '1', 50, 50, 'cash', 'venda', '');
    INSERT INTO sale_items (id, sale_id, description, quantity, unit_price, cost, total) VALUES (71, 61, 'Banho', 1, 50, 0, 50);
    INSERT INTO petshop_sale_item_links (sale_id, sale_item_id, customer_id, pet_id, sync_uuid, created_at, updated_at)
      VALUES (61, 71, 22, 32, 'vinculo', ${at});
    INSERT INTO petshop_fiscal_pending (sale_id, customer_id, sync_uuid, created_at, updated_at) VALUES (61, 22, 'nota', ${at})`)
  expect(await share()).toMatchObject({ petshop: { pending: 3 } })
  expect(rows(till, contract)).toEqual([])
  expect(rows(till, 'SELECT 1 FROM petshop_sale_item_links UNION ALL SELECT 1 FROM petshop_fiscal_pending')).toEqual([])
  host.db.exec("UPDATE customer_pets SET sync_uuid = 'rex' WHERE id = 31")
  expect(await share()).toMatchObject({ petshop: { pending: 0 } })
  expect(rows(till, contract)).toEqual([['Ana', 'Rex', 0]])
})

test('a reminder that both computers make is one, and stays sent', async () => {
  host.db.exec(`INSERT INTO petshop_vaccinations (pet_id, vaccine_name, next_due_date, sync_uuid, created_at, updated_at)
    VALUES (31, 'Raiva', '2026-03-02', 'raiva', ${at})`)
  await share()
  for (const computer of [host, till]) {
    computer.login(ritaPin)
    expect(await computer.invoke('petshop:automation:scan')).toMatchObject({ created: 1 })
  }
  const [reminder] = (await till.invoke('petshop:notifications:list')).rows
  await till.invoke('petshop:notification:send', { id: reminder!.id })
  await share()
  expect(rows(till, 'SELECT status FROM petshop_notifications')).toEqual([['sent']])
})

test('who is deleted at the Host once all is used is gone at a till that had not heard of it', async () => {
  await share()
  use(host, 4)
  host.db.transaction(() => host.modules.purge({ customerIds: [21] }))()
  await share()
  expect(rows(till, 'SELECT name FROM customers ORDER BY 1')).toEqual([['Bia'], ['Caio']])
  expect(rows(till, 'SELECT name FROM customer_pets ORDER BY 1')).toEqual([['Mia'], ['Thor']])
  expect(rows(till, 'SELECT 1 FROM petshop_plan_contracts')).toEqual([])
})

test('whom the Host clears away loses pets and papers at the tills, too', async () => {
  await share()
  host.db.transaction(() => host.modules.cleanupCustomers())()
  await share()
  expect(rows(till, 'SELECT name FROM customer_pets')).toEqual([['Thor']])
  expect(rows(till, 'SELECT 1 FROM petshop_appointments')).toEqual([])
})

test('thousands of new records are read a few at a time, for the till goes on beside it', () => {
  const source = host.modules.petSources.find(({ section }) => section === 'petshopWeightHistory')!
  host.db.exec(`WITH RECURSIVE days (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM days WHERE n < 250)
    INSERT INTO petshop_weight_history (pet_id, weight, measured_at, sync_uuid, created_at, updated_at)
      SELECT 31, 12, '2026-03-01', n, ${at} FROM days`)
  const ids = host.db.prepare<[], number>('SELECT id FROM petshop_weight_history').pluck().all()
  expect([...host.modules.rowsOf(host.db, source, ids)].map(({ length }) => length)).toEqual([100, 100, 50])
})
