/*
 * Measures the pet shop's side of the program. The sale is timed first, in a shop still without
 * the mass of pets, and leaves behind the plan that `fill` hangs its contracts on. `fill` then
 * writes pets, weights, vaccines, appointments and contracts by SQL, and the screens, the yearly
 * report and the reminder scan are timed against them. At the end `empty` clears the pet tables,
 * so that later measures do not carry them.
 */
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, median, note, time } from './figures'
import { size } from './goods'
import { longestTurn } from './sync/busy'

const pets = 30_000
const appointments = 100_000
const plans = 5000
const sales = 60

/** A pet shop of some years, whose tutors all have something to hear of. */
export async function measurePets(line: Line, other: Bystander, db: Db): Promise<void> {
  heading(`${pets} pets, ${appointments} appointments, ${plans} plans in use`)
  // Must run before `fill`, whose contracts take the newest plan there is.
  await measureSale(line)
  fill(db)
  // Contracts were made in the order of the pets, whose tutors have consecutive ids. Counting down
  // from the newest one therefore gives each run another customer who has a plan.
  const first = db.prepare<[], number>('SELECT customer_id FROM petshop_plan_contracts ORDER BY id DESC').pluck().get()!
  const atTill = await time(40, run => line.invoke('petshop:pos:context', { customerId: first - run }))
  note({ name: 'petshop:pos:context', ms: atTill, limit: { ms: 20 } })
  // After a sale or a bath the figures are worked out anew.
  const day = await time(20, () => line.invoke('petshop:dashboard'))
  note({ name: 'petshop:dashboard', ms: day, limit: { ms: 50 } })
  const found = await time(20, run => line.invoke('petshop:pets:list', { query: `rex ${run + 10} cliente` }))
  note({ name: 'petshop:pets:list, searched', ms: found, limit: { ms: 50 } })
  const tutors = await time(20, run => line.invoke('petshop:tutors:list', { query: `cliente ${run + 10}` }))
  note({ name: 'petshop:tutors:list, searched', ms: tutors, limit: { ms: 50 } })
  const agenda = await time(20, run => line.invoke('petshop:appointments:list', { query: `banho ${run}` }))
  note({ name: 'petshop:appointments:list, searched', ms: agenda, limit: { ms: 50 } })

  const year = { from: '2025-06-01', to: '2026-05-31' }
  // A first report of a single day, not timed, keeps the cost of a first call out of the figure.
  await line.invoke('petshop:reports:summary', { from: '2025-01-01', to: '2025-01-01' })
  // A field that nobody reads makes each question a new one.
  const report = await time(5, run => line.invoke('petshop:reports:summary', { ...year, run }))
  note({ name: 'petshop:reports:summary of a year', ms: report, limit: { ms: 200 } })

  const scan = line.invoke('petshop:automation:scan')
  // Both watch the same scan while it runs; its result is read afterwards from the same promise.
  const [wait, floor] = await Promise.all([other.longestWait(scan), longestTurn(scan)])
  note({ name: `Longest wait while ${(await scan).created} reminders are made`, ms: wait, floor, limit: { ms: 50 } })
  empty(db)
}

/** Four services, two of them on plans, beside the same ones without a pet. */
async function measureSale(line: Line): Promise<void> {
  const services: number[] = []
  for (const name of ['Banho', 'Tosa', 'Hidratação', 'Unhas']) {
    const data = { name: `${name} de Medir`, price: 50, cost: 0, product_type: 'service' }
    services.push((await line.invoke('products:save', { data })).id)
  }
  const { id: customerId } = await line.invoke('petshop:tutor:save', { name: 'Tutora de Medir' })
  const { pet } = await line.invoke('petshop:pet:save', { customerId, name: 'Rex' })
  const plan = await line.invoke('petshop:plan:save', { name: 'Plano de Medir', creditsTotal: 1000 })
  const { id: planContractId } = await line.invoke('petshop:plan-contract:save', { planId: plan.id, customerId })

  // The `line_key` ties a line of the sale to its entry in `petshopContext`, which repeats it as
  // `lineKey`.
  const items = services.map(id => ({ id, quantity: 1, line_key: `line-${id}` }))
  const plain = { customerId, items, payments: [{ methodCode: 'cash', amount: 200 }], printAfterSale: false }
  // Four services at 50 make 200. Plan credits pay for the first two, so 100 comes off as discount
  // and 100 is left to pay in cash. Each sale uses 2 credits, and 60 sales take 120 of the plan's
  // 1000.
  const onPlans = {
    ...plain,
    payments: [{ methodCode: 'cash', amount: 100 }],
    discount: 100,
    petshopPlanCreditDiscount: 100,
    petshopContext: {
      customerId,
      items: services.map((productId, at) => ({
        productId,
        lineKey: `line-${productId}`,
        petId: pet.id,
        ...(at < 2 && { planContractId, creditsUsed: 1 }),
      })),
    },
  }
  const without: number[] = []
  const withPets: number[] = []
  // By turns, so that what else this computer does weighs on both.
  for (let run = 0; run < sales; run++) {
    const begun = performance.now()
    await line.invoke('sales:create', plain)
    // One reading ends the plain sale and begins the other, so nothing falls between the two.
    const between = performance.now()
    await line.invoke('sales:create', onPlans)
    without.push(between - begun)
    withPets.push(performance.now() - between)
  }
  // The plain sale is the floor, and pets and plans may add 3 ms to it.
  const [ms, floor] = [median(withPets), median(without)]
  note({ name: 'A sale of four services, two of them on plans', ms, floor, limit: { ms: floor + 3 } })
}

const numbers = (count: number) =>
  `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`

const stamp = "'2026-01-01T12:00:00.000Z'"
/**
 * Values for `sync_uuid`, `created_at` and `updated_at`. Each column list below must end with
 * these three in this order. The random part is drawn anew for each row.
 */
const born = `lower(hex(randomblob(16))), ${stamp}, ${stamp}`

/** Every seventh vaccine is due in these days, and each day of two years has its baths. */
function fill(db: Db): void {
  // Goes round 19,999 customers from the lowest id on, so pets 1 and 20,000 share a tutor, while
  // the first 5000 pets all have different ones.
  const tutor = `(SELECT id FROM customers ORDER BY id LIMIT 1) + n % ${size.customers - 1}`
  db.exec(`${numbers(pets)} INSERT INTO customer_pets (customer_id, name, species, breed, weight, sync_uuid, created_at, updated_at)
    SELECT ${tutor}, iif(n % 3, 'Rex ', 'Mel ') || n, iif(n % 4, 'Cachorro', 'Gato'), 'Vira-lata', 12, ${born} FROM numbers`)
  // Leaves out the pet of `measureSale`, which is called just `Rex`; the ones made here have a
  // number behind the name.
  db.exec(`INSERT INTO petshop_weight_history (pet_id, weight, measured_at, sync_uuid, created_at, updated_at)
    SELECT id, 12, '2026-01-01', ${born} FROM customer_pets WHERE name <> 'Rex'`)
  // Pet 15 is due in 30 + 15 = 45 days. Ids that divide by 7 fall between 25 days ago and 4 days
  // ahead: pet 14 was due 11 days ago, and pet 28 is due in 3.
  db.exec(`INSERT INTO petshop_vaccinations (pet_id, vaccine_name, application_date, next_due_date, sync_uuid, created_at, updated_at)
    SELECT id, 'V10', '2026-01-01', date('now', iif(id % 7, 30 + id % 300, id % 30 - 25) || ' days'), ${born}
    FROM customer_pets WHERE name <> 'Rex'`)
  // Days run from 8 ahead to 721 back, at half past eight to half past five. Number 735 falls 3
  // days ahead at 13:30 and is scheduled; number 20 lies 12 days back and, dividing by 20, is a
  // no-show. The customer is read from the pet, so the two agree.
  db.exec(`${numbers(appointments)} INSERT INTO petshop_appointments (appointment_number, customer_id, pet_id, service_name,
      starts_at, duration_minutes, status, total, sync_uuid, created_at, updated_at)
    SELECT 'PET-BENCH-' || n, p.customer_id, p.id, iif(n % 2, 'Banho', 'Banho e tosa'),
      strftime('%Y-%m-%dT', 'now', (8 - n % 730) || ' days') || printf('%02d:30', 8 + n % 10), 60,
      iif(n % 730 < 9, 'scheduled', iif(n % 20, 'completed', 'no_show')), 80, ${born}
    FROM numbers JOIN customer_pets p ON p.id = (SELECT MAX(id) FROM customer_pets) - n % ${pets}`)
  // One contract for each of the first 5000 pets, running from 9 days ago to 20 days ahead with 3
  // of its 4 credits left.
  db.exec(`INSERT INTO petshop_plan_contracts (contract_number, plan_id, customer_id, starts_on, expires_on, credits_total,
      credits_used, sync_uuid, created_at, updated_at)
    SELECT 'PLAN-BENCH-' || id, (SELECT MAX(id) FROM petshop_service_plans), customer_id, date('now', '-9 days'),
      date('now', '20 days'), 4, 1, ${born} FROM customer_pets WHERE name <> 'Rex' ORDER BY id LIMIT ${plans}`)
  // What was sold to animals in two years: every tenth line.
  db.exec(`INSERT INTO petshop_sale_item_links (sale_id, sale_item_id, pet_id, sync_uuid, created_at, updated_at)
    SELECT sale_id, id, (SELECT MAX(id) FROM customer_pets) - id % ${pets}, ${born} FROM sale_items
    WHERE id % 10 = 0 AND id NOT IN (SELECT sale_item_id FROM petshop_sale_item_links)`)
}

const tables = [
  'petshop_notifications',
  'petshop_sale_item_links',
  'petshop_credit_ledger',
  'petshop_plan_contracts',
  'petshop_fiscal_pending',
  'petshop_timeline',
  'petshop_appointments',
  'customer_pets',
]

function empty(db: Db): void {
  // Takes every row, those of `measureSale` included, in the order of the list, with the pets
  // last, after the links and appointments that name them.
  for (const table of tables) db.exec(`DELETE FROM ${table}`)
}
