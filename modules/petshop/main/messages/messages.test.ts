/*
 * Tries the messages from end to end: each test opens a fresh shop with a simulated cloud, puts
 * records in by SQL or through the program's own calls, and then looks at the answers, the stored
 * notifications and what the cloud has heard. The helpers below all work on the shared `shop`,
 * which is replaced before each test and closed after it. The clock starts at a fixed moment, so
 * the due dates in the tests can be counted from 10 March 2026.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'

let shop: Shop

/** 22:30 on the tenth in São Paulo, and the eleventh by the world's clock. */
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin, at: '2026-03-11T01:30:00Z' })
  const at = "'2026-03-01', '2026-03-01'"
  // Ana has one living pet, Rex, and one that died, Bob, so that a test can show that nothing is
  // said about pet 2.
  shop.db.exec(`
    INSERT INTO customers (id, name, whatsapp, created_at, updated_at) VALUES (1, 'Ana', '(11) 98765-4321', ${at});
    INSERT INTO customer_pets (id, customer_id, name, created_at, updated_at) VALUES (1, 1, 'Rex', ${at}), (2, 1, 'Bob', ${at});
    UPDATE customer_pets SET deceased_at = '2026-02-01' WHERE id = 2;`)
})
afterEach(() => shop.close())

const run = (sql: string, ...values: unknown[]) => shop.db.prepare(sql).run(...values)
/**
 * Writes past the program's own checks, so that past, cancelled and otherwise unusual doses can be
 * set up. The random `sync_uuid` tells the doses apart, as the key of a reminder is built from it.
 */
const vaccinate = (name: string, applied: string, due: string, { pet = 1, status = 'applied' } = {}) =>
  run(
    `INSERT INTO petshop_vaccinations (pet_id, vaccine_name, application_date, next_due_date, status, sync_uuid,
       created_at, updated_at) VALUES (?, ?, ?, ?, ?, hex(randomblob(8)), '', '')`,
    pet,
    name,
    applied,
    due,
    status,
  )
/**
 * The category doubles as the `sync_uuid`, which is enough as long as a test grants each category
 * once.
 */
const consent = (category: string) =>
  run(
    `INSERT INTO petshop_communication_consents (customer_id, category, granted, sync_uuid, created_at, updated_at)
     VALUES (1, ?, 1, ?, '', '')`,
    category,
    category,
  )
const list = async (request = {}) => (await shop.invoke('petshop:notifications:list', request)).rows
const company = () => shop.cloud.state.companies[0]!
/**
 * Without a store the company has received nothing, so this is an empty list and not an error.
 */
const heard = () => company().store?.messages ?? []

/**
 * Saves the rule for `vaccine_due` by WhatsApp unless the changes say otherwise; they are spread
 * last and so win.
 */
const rule = (changes: object) =>
  shop.invoke('petshop:notification-rule:save', {
    eventCode: 'vaccine_due',
    enabled: true,
    channels: ['whatsapp'],
    ...changes,
  })

test('what is due is told once, by the shop’s day and in its words', async () => {
  // The window is seven days from the tenth: Raiva on the 17th is just inside, Gripe on the 18th
  // just outside. V10 was due on the ninth and counts as overdue. The cancelled dose and the one
  // for the dead pet are left out.
  vaccinate('Raiva', '2025-03-17', '2026-03-17')
  vaccinate('V10', '2025-03-09', '2026-03-09')
  vaccinate('Gripe', '2025-03-18', '2026-03-18')
  vaccinate('Giárdia', '2025-03-01', '2026-03-01', { status: 'cancelled' })
  vaccinate('Raiva', '2025-03-01', '2026-03-01', { pet: 2 })
  // Done again since, so nobody waits for the former one.
  vaccinate('Raiva', '2024-03-17', '2025-03-17')
  const book = (number: string, startsAt: string, status = 'scheduled') =>
    run(
      `INSERT INTO petshop_appointments (appointment_number, customer_id, pet_id, service_name, starts_at, status,
         sync_uuid, created_at, updated_at) VALUES (?, 1, 1, 'Banho', ?, ?, ?, '', '')`,
      number,
      startsAt,
      status,
      number,
    )
  // The first visit was at eight this morning and still counts, because the start is compared with
  // the day and not with the hour. The third lies a day beyond the window, and the fourth is
  // cancelled.
  book('1', '2026-03-10T08:00')
  book('2', '2026-03-17T18:00', 'confirmed')
  book('3', '2026-03-18T08:00')
  book('4', '2026-03-12T08:00', 'cancelled')
  // `{x}` is no known place and has to survive as typed. The template belongs to `vaccine_due`, so
  // the overdue vaccine keeps the usual words.
  await rule({ channels: ['internal', 'whatsapp'], messageTemplate: 'Oi, {tutor}! {servico} de {pet} em {data} {x}' })

  // Two vaccines and two visits make four records; the vaccine that falls due goes out by two
  // channels, which gives five messages. The second scan finds all their keys and adds none.
  expect(await shop.invoke('petshop:automation:scan')).toMatchObject({ created: 5, checked: 4 })
  expect(await shop.invoke('petshop:automation:scan')).toMatchObject({ created: 0, checked: 4 })
  const made = (await list()).map(({ event_code, channel, message }) => [event_code, channel, message]).sort()
  expect(made).toEqual([
    ['appointment_reminder', 'internal', 'Ana, Rex tem Banho em 10/03/2026 às 08:00.'],
    ['appointment_reminder', 'internal', 'Ana, Rex tem Banho em 17/03/2026 às 18:00.'],
    ['vaccine_due', 'internal', 'Oi, Ana! Raiva de Rex em 17/03/2026 {x}'],
    ['vaccine_due', 'whatsapp', 'Oi, Ana! Raiva de Rex em 17/03/2026 {x}'],
    ['vaccine_overdue', 'internal', 'Ana, a vacina V10 de Rex está vencida.'],
  ])
})

test('a message says what stands against it, and goes out once that is mended', async () => {
  // No vaccination has the `sync_uuid` "1", so the message is treated as written by hand and its
  // words are not made anew on sending.
  const { id } = await shop.invoke('petshop:notification:create', {
    eventCode: 'vaccine_due',
    entityId: 1,
    customerId: 1,
    petId: 1,
    channel: 'whatsapp',
    recipient: '98765',
    title: 'Rex: Raiva',
    message: 'Vence amanhã.',
  })
  const send = () => shop.invoke('petshop:notification:send', { id })
  // The tutor's record is changed and not the message. It was queued with the recipient "98765",
  // yet mending the customer's number below is enough to get past this obstacle.
  run("UPDATE customers SET whatsapp = '98765', phone = ''")
  expect(await send()).toMatchObject({ ok: false, blocked: true, reason: 'invalid_phone' })
  run("UPDATE customers SET whatsapp = '(11) 98765-4321'")
  // A consent for another category does not help: `vaccine_due` needs `health_reminder` or `all`.
  consent('documents')
  expect(await send()).toMatchObject({ blocked: true, reason: 'consent_required' })
  consent('health_reminder')
  expect(await send()).toMatchObject({ blocked: true, reason: 'template_required' })
  await rule({ templateApproved: true })
  expect(await send()).toMatchObject({ blocked: true, reason: 'connection_required' })
  // Blocked tries count as attempts as well: phone, consent, template and connection make four.
  expect(await list()).toMatchObject([
    {
      status: 'blocked',
      attempts: 4,
      blocked_reason: 'connection_required: A integração do WhatsApp não está conectada.',
    },
  ])

  shop.cloud.setNumber(company(), 'open')
  // The cloud has taken it, and nobody hears of that: twice, for the program asks a second time by itself.
  const route = '/api/whatsapp.php'
  // The check of the number goes to the same route before the message does, so the first
  // behaviour, an ordinary answer, is meant for it. The two lost answers then fall to the sending
  // and its repetition.
  for (const behaviour of [{}, { as: 'lost' as const }, { as: 'lost' as const }])
    shop.cloud.when(route, { ...behaviour, once: true })
  expect(await send()).toMatchObject({ ok: false, status: 'failed', blocked: false })
  // Two sends at once have to share one attempt: four blocked, one failed and this one make the
  // six below. The cloud must hold a single message, although it was asked several times.
  const answers = await Promise.all([send(), send()])
  expect(answers).toEqual([
    { ok: true, status: 'sent' },
    { ok: true, status: 'sent' },
  ])
  expect(await list()).toMatchObject([{ status: 'sent', attempts: 6 }])
  expect(heard()).toMatchObject([{ event: 'vaccine_due', context: { pet_name: 'Rex', message: 'Vence amanhã.' } }])
})

test('what the cloud does not take was not sent', async () => {
  consent('all')
  await rule({ templateApproved: true })
  shop.cloud.setNumber(company(), 'open')
  // This is Ana's number as bare digits. Every check in the shop passes, so the refusal comes from
  // the cloud and the result is `failed`, not `blocked`.
  company().store!.unwilling = ['11987654321']
  const { id } = await shop.invoke('petshop:notification:create', {
    eventCode: 'vaccine_due',
    customerId: 1,
    channel: 'whatsapp',
  })
  expect(await shop.invoke('petshop:notification:send', { id })).toMatchObject({
    ok: false,
    status: 'failed',
    message: 'O tutor pediu para não receber mensagens.',
  })
  expect(await list({ status: 'failed' })).toHaveLength(1)
  expect(heard()).toEqual([])
})

test('a reminder says what holds when it leaves, to whoever the number belongs to now', async () => {
  consent('all')
  shop.cloud.setNumber(company(), 'open')
  await rule({ eventCode: 'appointment_reminder', templateApproved: true })
  const book = (startsAt: string) =>
    shop.invoke('petshop:appointment:save', { customerId: 1, petId: 1, serviceName: 'Banho', startsAt })
  const [moved, cancelled, refused] = [
    await book('2026-03-11T10:00'),
    await book('2026-03-12T10:00'),
    await book('2026-03-13T10:00'),
  ]
  await shop.invoke('petshop:automation:scan')
  // A reminder carries the appointment's `sync_uuid` as its `entity_id`, which is how the one for
  // a given booking is found.
  const send = async ({ sync_uuid }: { sync_uuid: string }) => {
    const { id } = (await list()).find(({ entity_id }) => entity_id === sync_uuid)!
    return shop.invoke('petshop:notification:send', { id })
  }
  // The hour changes but the day stays, and the key of a reminder holds the day alone. The queued
  // row therefore remains valid and gets the new hour in its text.
  await shop.invoke('petshop:appointment:save', { id: moved.id, startsAt: '2026-03-11T15:00' })
  await shop.invoke('petshop:appointment:status', { id: cancelled.id, status: 'cancelled' })
  run("UPDATE customers SET whatsapp = '(11) 91234-5678'")
  // Whoever copies it by hand reads the same.
  expect((await list({ query: 'banho' })).map(({ message }) => message.slice(-20))).toContain('11/03/2026 às 15:00.')
  expect(await send(moved)).toMatchObject({ ok: true })
  expect(await send(cancelled)).toMatchObject({ blocked: true, reason: 'outdated' })

  // She says no while the cloud is asked whether the number is there.
  const route = '/api/whatsapp.php'
  shop.cloud.when(route, { late: 200, once: true })
  const asked = () => shop.cloud.calls.filter(call => call.route === route).length
  const before = asked()
  // Not awaited yet, because the consent has to be withdrawn between the request and its late
  // answer. Earlier sends used the same route, so the wait compares with the count taken before.
  const sending = send(refused)
  await vi.waitUntil(() => asked() > before)
  run('UPDATE petshop_communication_consents SET granted = 0')
  expect(await sending).toMatchObject({ blocked: true, reason: 'consent_required' })
  expect(heard()).toMatchObject([
    { phone: '11912345678', context: { message: 'Ana, Rex tem Banho em 11/03/2026 às 15:00.' } },
  ])
  expect(await list({ status: 'sent' })).toMatchObject([{ recipient: '11912345678' }])
})

test('nobody is reminded of a pet that stopped coming; what somebody wrote about it stays', async () => {
  vaccinate('Raiva', '2025-03-17', '2026-03-17')
  await shop.invoke('petshop:automation:scan')
  const written = { eventCode: 'document_ready', customerId: 1, petId: 1, title: 'Atestado' }
  await shop.invoke('petshop:notification:create', written)
  // The list and the dashboard's count are read together, since both must leave out the same
  // reminders.
  const waiting = async () => [
    (await list()).map(({ title }) => title),
    (await shop.invoke('petshop:dashboard')).summary.notification_attention,
  ]
  const both = [['Atestado', 'Rex: Raiva'], 2]
  expect(await waiting()).toEqual(both)
  // The waiting reminder is hidden by the query and not deleted, which is why it returns once the
  // pet is active again. `document_ready` is no event of the reminders, so the certificate stays
  // visible throughout.
  await shop.invoke('petshop:pet:save', { id: 1, active: 0 })
  expect(await waiting()).toEqual([['Atestado'], 1])
  await shop.invoke('petshop:pet:save', { id: 1, active: 1 })
  expect(await waiting()).toEqual(both)
})

test('rules know their events, channels and limits', async () => {
  await expect(rule({ eventCode: 'vaccine' })).rejects.toThrow('Evento de automação inválido.')
  await expect(rule({ channels: ['sms'] })).rejects.toThrow('Escolha ao menos um canal.')
  // A limit of nine is cut to three, and an empty start of the quiet hours becomes 20:00.
  expect(await rule({ retryLimit: 9, quietStart: '' })).toMatchObject({ retry_limit: 3, quiet_start: '20:00' })
  const rules = await shop.invoke('petshop:notification-rules:list')
  // One rule for each event in the list of first rules; a new event there changes this number.
  expect(rules).toHaveLength(45)
  expect(rules.find(({ event_code }) => event_code === 'vaccine_due')).toMatchObject({ channels: ['whatsapp'] })
})

test('thousands of reminders are made a few at a time, for others want to work', async () => {
  // Each vaccine has a name of its own, so none counts as a later dose of another, and all are due
  // in two days.
  shop.db.exec(`
    WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 5000)
    INSERT INTO petshop_vaccinations (pet_id, vaccine_name, application_date, next_due_date, sync_uuid, created_at, updated_at)
      SELECT 1, 'Vacina ' || i, '2025-03-12', '2026-03-12', 'v' || i, '', '' FROM n`)
  const made = shop.db.prepare<[], number>('SELECT COALESCE(MAX(id), 0) FROM petshop_notifications').pluck()
  let known = 0
  let mostAtOnce = 0
  // The timer can run only when the scan lets go of the thread. The growth between two ticks thus
  // shows how many reminders were made in one go.
  const watch = setInterval(() => {
    const all = made.get()!
    mostAtOnce = Math.max(mostAtOnce, all - known)
    known = all
  }, 1)
  expect(await shop.invoke('petshop:automation:scan')).toMatchObject({ created: 5000 })
  clearInterval(watch)
  // Guards the check after it: had the timer never had a turn, `known` and `mostAtOnce` would both
  // still be 0, and the small batch would prove nothing.
  expect(known).toBeGreaterThan(2500)
  expect(mostAtOnce).toBeLessThan(2500)
  // The database looks after its log itself again.
  expect(shop.db.pragma('wal_autocheckpoint', { simple: true })).toBe(1000)
})
