/*
 * Runs the business channels against a shop that is opened before each test and closed after it.
 * Requests go in through shop.invoke by channel name, and the outcome is checked in the reply, in
 * the settings or straight in the database through shop.db. Inside a test the steps build on one
 * another: a listing stores the first operation, a failed call must leave the rows of the steps
 * before it, and a later save is compared with an earlier reply. Moving a step therefore changes
 * what the following ones prove.
 */
import { existsSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { customers } from '../database/schema/customers'
import { insertRow } from '../database/write-row'
import { getSetting, setSetting } from '../frame/settings'
import { activeBusinessProfile } from './profile'
import { storefrontConfigFor } from './storefront-config'

/**
 * Assigned anew before each test, so the helpers read it when they are called and must not keep
 * its db from an earlier shop.
 */
let shop: Shop
beforeEach(async () => {
  // The appointment test books for this same 10 March 2026 and expects it under todayAppointments,
  // so the two dates have to move together.
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
})
afterEach(() => shop.close())

// The last three columns are what is expected: the key, the segment kept afterwards and the label.
// A stored "restaurant" becomes delivery and overwrites the segment "market", while "market"
// becomes retail and leaves a filled segment alone. In the last row the model is already a key, so
// nothing is rewritten and even the segment "x" stays.
test.each([
  ['market', 'market', '', 'retail', 'market', 'Loja virtual e varejo'],
  ['restaurant', 'market', '', 'delivery', 'restaurant', 'Delivery, mesas e pedidos'],
  ['', '', 'moda', 'retail', 'clothing', 'Vestival'],
  ['', '', 'petshop', 'retail', 'general', 'Loja virtual e varejo'],
  ['delivery', 'x', 'gas', 'delivery', 'x', 'Depósito de gás'],
])('the stored model "%s" of segment "%s" and module "%s"', (model, segment, module, key, kept, label) => {
  setSetting('active_business_model', model)
  setSetting('business_segment', segment)
  setSetting('subscription_cache', JSON.stringify({ account: { businessModule: module } }))
  // Has to run before the settings are compared, because reading the profile is what rewrites
  // them.
  expect(activeBusinessProfile()).toMatchObject({ key, label })
  expect([getSetting('active_business_model'), getSetting('business_segment')]).toEqual([key, kept])
})

test('a segment brings its settings and categories, and shows the page no secret', async () => {
  // An empty deleted_at marks a living category, any other text a deleted one; names() below
  // filters by the same rule.
  const category = (name: string, deleted_at = '') =>
    shop.db
      .prepare("INSERT INTO categories (name, deleted_at, created_at, updated_at) VALUES (?, ?, '', '')")
      .run(name, deleted_at)
  // Differs from the preset's "Padaria" in case alone, so it must count as the same name. The
  // deleted "Encomendas" must not count, and is expected among the living after the preset is
  // applied.
  category('PADARIA')
  category('Encomendas', '2026-01-01')
  setSetting('auth_token', 'geheim')
  setSetting('default_ncm', '11112222')

  const names = () =>
    shop.db.prepare("SELECT name FROM categories WHERE COALESCE(deleted_at, '') = '' ORDER BY id").pluck().all()
  const before = names()
  // Without apply the call is a mere preview, so the categories have to be the same afterwards.
  await shop.invoke('business-segment:preset', { segment: 'bakery' })
  expect(names()).toEqual(before)
  // Somebody already filed it below another category, without its marks.
  shop.db.exec("INSERT INTO categories (name, parent_id, created_at, updated_at) VALUES ('Producao', 1, '', '')")

  const { settings } = await shop.invoke('business-segment:preset', { segment: 'bakery', apply: true })
  // The bakery brings a code of its own, which takes the place of the 11112222 stored above.
  expect(settings).toMatchObject({ business_segment: 'bakery', scale_enabled: '1', default_ncm: '19059090' })
  expect(settings).not.toHaveProperty('auth_token')
  expect(names()).toEqual(expect.arrayContaining(['PADARIA', 'Encomendas', 'Producao']))
  expect(names()).not.toEqual(expect.arrayContaining(['Padaria', 'Produção']))

  const graphics = await shop.invoke('business:preset', { segment: 'graphics', apply: true })
  // The bakery's code is still expected here: where a preset has none, storePreset falls back to
  // the stored setting.
  expect(graphics.settings).toMatchObject({ company_activity_type: 'services', default_ncm: '19059090' })
  // The guard sits around the storing alone, so it is apply that a terminal is refused.
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('business:preset', { apply: true })).rejects.toThrow('gerenciados pelo computador Host')
})

test('a shop becomes the other kind after a backup, with new operations, or stays whole as it was', async () => {
  const apply = (template: string, pin = ritaPin) => shop.invoke('business-profile:apply', { template, pin })
  // The first listing stores the starting operation, which gives the failed switch below something
  // that it could have lost.
  const [market] = await shop.invoke('operations:list')
  await expect(apply('custom')).rejects.toThrow('Modelo de negócio inválido.')
  await expect(apply('delivery', julianaPin)).rejects.toThrow('Este PIN não possui a permissão “Configurações”')

  // The history row is written after the settings, the company record and the new operations.
  // Making it fail shows that all of these are rolled back with it.
  shop.db.exec("CREATE TRIGGER full BEFORE INSERT ON business_profile_history BEGIN SELECT raise(ABORT, 'cheio'); END")
  await expect(apply('delivery')).rejects.toThrow('cheio')
  expect(await shop.invoke('operations:list')).toEqual([market])
  expect(activeBusinessProfile().key).toBe('retail')

  shop.db.exec('DROP TRIGGER full')
  const { profile, backupPath } = await apply('delivery')
  expect(profile).toMatchObject({ key: 'delivery', front_label: 'Pedidos e mesas' })
  expect(existsSync(backupPath)).toBe(true)
  // The delivery profile takes the preset called "restaurant", whose name is "Alimentação", and
  // nothing of the former operations may be left beside it.
  expect((await shop.invoke('operations:list')).map(({ name }) => name)).toEqual(['Alimentação'])
  expect(shop.pushes.at(-1)).toEqual({
    channel: 'business-profile:changed',
    payload: { template: 'delivery', revision: profile.revision },
  })
  // The way back has a backup of its own and leaves the first one alone.
  expect((await apply('retail')).backupPath).not.toBe(backupPath)
})

test('operations begin with the segment’s own and keep their areas in order', async () => {
  // Must be set before the first listing, since that is when the shop is seeded. A pharmacy is
  // seeded from the market preset, hence the name "Mercado" below.
  setSetting('business_segment', 'pharmacy')
  const [market] = await shop.invoke('operations:list')
  expect(market).toMatchObject({
    name: 'Mercado',
    areas: expect.arrayContaining([expect.objectContaining({ name: 'Frios' })]),
  })
  // Areas come back by sort_order, so index 1 is the second one of the preset, "Bebidas".
  expect(await shop.invoke('operations:area', { id: market!.areas[1]!.id })).toMatchObject({
    category_filter: 'Bebidas',
    operation_name: 'Mercado',
  })

  // The blank name in the middle is dropped before the areas are numbered, so "Forno" gets 1 and
  // not 2.
  const areas = [{ name: 'Balcão' }, { name: ' ' }, { name: 'Forno', categoryFilter: 'Pães|Bolos' }]
  // Neither operation is given a sort_order, so the name decides and "Açaí & Cia" comes before
  // "Mercado".
  const [acai] = await shop.invoke('operations:save', { name: 'Açaí & Cia', areas })
  expect(acai!.code).toMatch(/^acai-cia-[0-9a-z]+$/)
  expect(acai!.areas.map(({ name, sort_order }) => [name, sort_order])).toEqual([
    ['Balcão', 0],
    ['Forno', 1],
  ])

  // An unknown id is an error and does not create an operation under that number.
  await expect(shop.invoke('operations:save', { id: 99, name: 'Bar', areas })).rejects.toThrow(
    'Operação não encontrada.',
  )
  // No areas are sent, which means that the old ones stay; the code does not follow the new name
  // either.
  const renamed = await shop.invoke('operations:save', { id: acai!.id, name: 'Açaí' })
  expect(renamed).toContainEqual(expect.objectContaining({ name: 'Açaí', code: acai!.code, areas: acai!.areas }))

  // Deleting leaves inactive rows behind, and these keep the next listing from seeding the shop
  // again.
  for (const { id } of await shop.invoke('operations:list')) await shop.invoke('operations:delete', { id })
  expect(await shop.invoke('operations:list')).toEqual([])
  expect(await shop.invoke('operations:presets')).toHaveProperty('custom.name', 'Operação personalizada')
  // There is no preset of this name, so the content is that of custom, while the row keeps the
  // word that was sent as its template.
  const { row, operations } = await shop.invoke('operations:apply-preset', { template: 'floricultura', replace: true })
  expect(row).toMatchObject({ name: 'Operação personalizada', template: 'floricultura' })
  expect(operations).toEqual([row])
})

/**
 * raw() gives each row as an array in the order of the selected columns, and ordering by id lists
 * the receivables as they were created.
 */
const receivables = () =>
  shop.db.prepare('SELECT description, amount, due_date, installment FROM accounts ORDER BY id').raw().all()

test('an appointment and a contract are stored with all they will bring in, or not at all', async () => {
  const customer_id = insertRow(shop.db, customers, { name: 'Ana', created_at: '', updated_at: '' })
  const { id: service_id } = await shop.invoke('vertical:service:save', { name: 'Corte', price: 80 })
  const booked = await shop.invoke('vertical:appointments:save', {
    customer_id,
    service_id,
    start_at: '2026-03-10T16:00',
    deposit_percent: 25,
  })
  // A deposit of 25 % on a price of 80 makes 20, and that is what the dashboard counts as
  // receivable.
  expect(booked.stats).toMatchObject({ todayAppointments: 1, receivable: 20 })
  expect(booked.appointments).toEqual([expect.objectContaining({ customer_name: 'Ana', deposit_amount: 20 })])
  expect(receivables()).toEqual([['Entrada agendamento - Corte', 20, '2026-03-10', '']])

  const contract = { customer_id, title: 'Plano', monthly_value: 100, duration_months: 3, visits_used: 7 }
  // February has no 30th, so the date is refused, and the count below still finds just the deposit
  // of the appointment.
  await expect(shop.invoke('vertical:contracts:save', { ...contract, next_due_date: '2025-02-30' })).rejects.toThrow(
    'Informe um primeiro vencimento válido.',
  )
  expect(receivables()).toHaveLength(1)
  const { contracts } = await shop.invoke('vertical:contracts:save', { ...contract, next_due_date: '2025-01-31' })
  expect(contracts).toEqual([expect.objectContaining({ title: 'Plano', customer_name: 'Ana', visits_used: 7 })])
  // February 2025 has 28 days, so the 31st runs three days over into 3 March. The third date is
  // reckoned from January again: counted from 3 March it would fall in April.
  expect(receivables().slice(1)).toEqual([
    ['Plano - 1/3', 100, '2025-01-31', '1/3'],
    ['Plano - 2/3', 100, '2025-03-03', '2/3'],
    ['Plano - 3/3', 100, '2025-03-31', '3/3'],
  ])
})

test('a service and a plan are stored as what they are, and stand on the dashboard', async () => {
  // Chosen to be changed on the way in: the name loses its spaces, the CNAE its signs, and 2
  // minutes become 5. The notes come back as service_description.
  const service = {
    name: ' Banho ',
    price: 45,
    notes: 'Até 10 kg',
    service_cnae: '9609-2/08',
    service_duration_minutes: 2,
  }
  await expect(shop.invoke('vertical:service:save', { name: ' ' })).rejects.toThrow('Informe o nome do serviço.')
  const { id } = await shop.invoke('vertical:service:save', service)
  // The default name stands before the spread, so a plan may bring its own, and the update further
  // down sends "Mensal" again without saying so.
  const save = (plan: object) => shop.invoke('service:membership-plan:save', { name: 'Mensal', ...plan })
  const monthly = await save({ price: 120, visits_total: 4, included_service_ids: [id] })
  expect(monthly).toMatchObject({ billing_cycle: 'monthly', included_service_ids_json: `[${id}]`, public_enabled: 0 })
  const yearly = await save({ name: 'Anual', sort_order: 1 })
  // Moves the monthly plan behind the yearly one, 2 against 1, and changes its price. The list
  // below shows both effects.
  await save({ id: monthly.id, price: 130, sort_order: 2 })
  // Saved first and then switched off by its id, so that there is an inactive plan for the list to
  // leave out.
  await save({ id: (await save({ name: 'Antigo' })).id, active: false })

  const plans = await shop.invoke('service:membership-plans:list')
  expect(plans.map(plan => [plan.id, plan.price])).toEqual([
    [yearly.id, 0],
    [monthly.id, 130],
  ])
  expect(await shop.invoke('vertical:dashboard')).toMatchObject({
    stats: { todayAppointments: 0, receivable: 0 },
    membershipPlans: plans,
    services: [
      {
        id,
        name: 'Banho',
        category: 'Serviços',
        unit: 'SERV',
        price: 45,
        stock: 0,
        sku: '',
        barcode: null,
        service_cnae: '9609208',
        service_duration_minutes: 5,
        service_description: 'Até 10 kg',
      },
    ],
  })
})

// Pickup goes off for the number 0 alone; a missing value and the text "0" both come out as 1.
// Shipping is sent as 1 in all three cases and is expected to be turned off.
test.each([
  [{}, 1],
  [{ pickup_enabled: '0' }, 1],
  [{ pickup_enabled: 0 }, 0],
])('the online store of a delivery shop, from %j', (config, pickup_enabled) => {
  setSetting('active_business_model', 'delivery')
  expect(storefrontConfigFor({ ...config, shipping_enabled: 1 })).toMatchObject({
    pickup_enabled,
    shipping_enabled: 0,
    storefront_template: 'delivery',
  })
})
