/*
 * Drives the registers of tutors and pets through the same channels that the screens call, against
 * a shop opened anew for each test. Most tests begin with rex, which saves a tutor and then a pet,
 * and go on to compare the returned record with the rows in the database. Direct SQL serves where
 * a channel would be roundabout, such as setting up sales or making a write fail. The dates
 * expected here depend on the clock that beforeEach sets.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../../tests/shop'
import type { PetRecord } from './pets/read'
import { fileNameOf, petSheet, tutorSheet } from './sheets'

let shop: Shop
// 22:30 at three hours behind UTC is 01:30 on 1 August there, so a date taken from UTC would show
// up as a wrong day in the weighings.
beforeEach(async () => {
  // In the evening: the day in UTC is the next one already.
  shop = await openShop({ login: ritaPin, at: '2026-07-31T22:30:00-03:00' })
})
afterEach(() => shop.close())

const all = (sql: string) => shop.db.prepare(sql).all()
const saveTutor = (form: Fields = {}) => shop.invoke('petshop:tutor:save', { name: 'Ana Lima', ...form })
const savePet = (form: Fields) => shop.invoke('petshop:pet:save', form)

/**
 * The weight is typed with a decimal comma, as the form allows, and must come back as 12.5. What a
 * test passes in overrides these values, the tutor's id included.
 */
async function rex(form: Fields = {}): Promise<PetRecord['pet']> {
  const { id } = await saveTutor()
  const { pet } = await savePet({ customer_id: id, name: 'Rex', species: 'Cachorro', weight: '12,5', ...form })
  return pet
}

test('a tutor is a customer, whose address, number and consents are stored together or not at all', async () => {
  // An empty list of categories beside a consent stands for all of them. The phone also fills the
  // WhatsApp number, stripped to its digits, and the state is put in capitals.
  const tutor = await saveTutor({
    phone: '(11) 98765-4321',
    state: 'sp',
    city: 'Santos',
    whatsappConsent: true,
    whatsappCategories: [],
  })
  expect(tutor).toMatchObject({
    whatsapp: '11987654321',
    state: 'SP',
    whatsapp_consent: 1,
    whatsapp_categories: 'all',
  })
  const consents = () => all('SELECT category, granted, revision FROM petshop_communication_consents')
  expect(consents()).toHaveLength(5)
  // Set by hand so that the edits below can show when it survives: a new street keeps it, while a
  // new city empties it, since the code belonged to the old one.
  shop.db.exec("UPDATE customers SET city_code = '3548500'")

  // Whoever edits the street says nothing about messages, and nothing about the phone.
  expect(await saveTutor({ id: tutor.id, address: 'Rua Nova' })).toMatchObject({
    whatsapp_categories: 'all',
    phone: '11987654321',
    city_code: '3548500',
  })
  // Still at revision 1: an edit that is silent about consent mustn't write the consents again.
  expect(consents()).toContainEqual({ category: 'all', granted: 1, revision: 1 })
  // A new number at home is no new WhatsApp, for which the consent was given.
  expect(await saveTutor({ id: tutor.id, phone: '1133334444' })).toMatchObject({ whatsapp: '11987654321' })
  const revoked = await saveTutor({ id: tutor.id, city: 'Campinas', whatsappConsent: false })
  expect(revoked).toMatchObject({ city_code: '', whatsapp_consent: 0, whatsapp_categories: null })

  // Without this table the timeline entry fails. The customer must then be missing too, which
  // proves that both writes share a transaction.
  shop.db.exec('DROP TABLE petshop_timeline')
  await expect(saveTutor({ name: 'Bia' })).rejects.toThrow()
  expect(all("SELECT id FROM customers WHERE name = 'Bia'")).toEqual([])
})

test('a pet weighs what its latest weighing by date says, however often its record is saved', async () => {
  const pet = await rex()
  expect(pet).toMatchObject({ weight: 12.5, customer_name: 'Ana Lima' })
  const weighings = () => all('SELECT weight, measured_at FROM petshop_weight_history ORDER BY id')
  expect(weighings()).toEqual([{ weight: 12.5, measured_at: '2026-07-31' }])

  // Entered later but dated earlier, so it joins the history without changing what the pet weighs.
  const older = await shop.invoke('petshop:pet:weight:add', { petId: pet.id, weight: 9, measuredAt: '2026-01-10' })
  expect(older.pet.weight).toBe(12.5)
  // Sends the whole record back, its weight of 12.5 included, as a screen would. The next save has
  // an empty weight. Neither may add a weighing, so two remain: the first one and the older one.
  await savePet({ ...older.pet, breed: 'Poodle' })
  await savePet({ id: pet.id, weight: '' })
  expect(weighings()).toHaveLength(2)
  // One word is in the pet's name and the other in its tutor's, and both must be found for the pet
  // to be listed.
  const { rows } = await shop.invoke('petshop:pets:list', { query: 'rex lima' })
  expect(rows).toMatchObject([{ current_weight: 12.5, weight: 12.5, breed: 'Poodle' }])
  await expect(shop.invoke('petshop:pet:weight:add', { petId: pet.id, weight: '-1' })).rejects.toThrow('maior que zero')
  // It would be the latest one for decades.
  await expect(
    shop.invoke('petshop:pet:weight:add', { petId: pet.id, weight: 13, measuredAt: '2062-07-31' }),
  ).rejects.toThrow('ainda não chegou')
})

test('who is at the till weighs a pet, and leaves its record to the owner and its health to the veterinarian', async () => {
  const pet = await rex()
  shop.login(julianaPin)
  await expect(savePet({ id: pet.id, breed: 'Poodle' })).rejects.toThrow('Somente o proprietário ou um administrador')
  await expect(shop.invoke('petshop:vaccination:save', { petId: pet.id, vaccineName: 'V10' })).rejects.toThrow(
    'Somente o proprietário ou um administrador',
  )
  await expect(shop.invoke('petshop:reports:summary')).rejects.toThrow('não possui a permissão “Relatórios gerais”')
  // Weighed on the same day as the 12.5 from rex, so the date can't decide and the later entry
  // wins.
  expect((await shop.invoke('petshop:pet:weight:add', { petId: pet.id, weight: 13 })).pet.weight).toBe(13)
})

test('what was written down wrongly, and who may no longer collect a pet, are taken off; the history tells of it', async () => {
  const pet = await rex()
  const vaccine = { petId: pet.id, vaccineName: 'V10', applicationDate: '2026-07-31', nextDueDate: '2027-07-31' }
  const { vaccinations } = await shop.invoke('petshop:vaccination:save', vaccine)
  const { contacts } = await shop.invoke('petshop:pet-contact:save', { petId: pet.id, name: 'Caio', phone: '11 9' })
  // Gives no vaccine name: the stored line must supply it, for the check and for the title
  // expected below.
  await shop.invoke('petshop:vaccination:save', { id: vaccinations[0]!.id, petId: pet.id, status: 'cancelled' })
  const record = await shop.invoke('petshop:pet-contact:save', { id: contacts[0]!.id, petId: pet.id, active: 0 })
  expect(record).toMatchObject({ vaccinations: [], contacts: [] })
  // The timeline comes newest first, so the contact, changed last, stands before the vaccine.
  expect(record.timeline.slice(0, 2).map(({ title }) => title)).toEqual([
    'Autorização retirada: Caio',
    'Vacina excluída da carteira: V10',
  ])
  // The printed sheet must leave the cancelled dose out as well, even where the timeline still
  // names it.
  expect(petSheet(pet.id)).not.toContain('V10')
})

test('what cannot be stored is refused in a sentence', async () => {
  const pet = await rex()
  const bia = await saveTutor({ name: 'Bia' })
  const other = await savePet({ customer_id: bia.id, name: 'Luna' })
  // This line belongs to the other pet. Below, its id is sent with the first pet's, which must be
  // refused although both exist.
  const { vaccinations } = await shop.invoke('petshop:vaccination:save', { petId: other.pet.id, vaccineName: 'V10' })
  const cases: [Promise<unknown>, string][] = [
    [saveTutor({ name: ' ' }), 'Informe o nome do tutor.'],
    [savePet({ customer_id: 99, name: 'Rex' }), 'Selecione um tutor válido.'],
    [savePet({ customer_id: bia.id, name: '' }), 'Informe o nome do pet.'],
    [shop.invoke('petshop:pet:get', { id: 99 }), 'Pet não encontrado.'],
    [shop.invoke('petshop:tutor:get', { id: 99 }), 'Tutor não encontrado.'],
    [shop.invoke('petshop:vaccination:save', { petId: pet.id }), 'Informe pet e vacina.'],
    [
      shop.invoke('petshop:vaccination:save', { id: vaccinations[0]!.id, petId: pet.id, vaccineName: 'V8' }),
      'Vacina não encontrada na carteira deste pet.',
    ],
    [shop.invoke('petshop:pet-contact:save', { petId: pet.id }), 'Informe um pet e o nome do contato autorizado.'],
    [
      shop.invoke('petshop:pet-contact:save', { petId: pet.id, name: 'Caio', customerId: bia.id }),
      'O contato informado pertence a outro tutor.',
    ],
  ]
  for (const [asked, refusal] of cases) await expect(asked).rejects.toThrow(refusal)
})

test('a tutor’s record counts what was bought once, and what is still owed', async () => {
  const pet = await rex()
  // Inserted directly, to have the type and the status freely chosen. The amounts are all 80, so a
  // total of 160 or 240 would show that a wrong row was counted.
  const sale = (number: string, type: string, status = 'completed') =>
    shop.db
      .prepare(
        `INSERT INTO sales (number, customer_id, subtotal, total, payment_method, sale_type, status, created_at)
         VALUES (?, ?, 80, 80, 'cash', ?, ?, '2026-07-31T12:00:00.000Z')`,
      )
      .run(number, pet.customer_id, type, status)
  sale('1', 'sale')
  sale('2', 'credit_receipt')
  sale('3', 'sale', 'cancelled')
  // Half an hour after the shop's clock and on the same evening, so it is still the next
  // appointment.
  const { id } = await shop.invoke('petshop:appointment:save', {
    customerId: pet.customer_id,
    petId: pet.id,
    serviceName: 'Banho',
    startsAt: '2026-07-31T23:00',
  })
  const record = await shop.invoke('petshop:tutor:get', { id: pet.customer_id })
  expect(record.metrics).toMatchObject({
    sale_count: 1,
    total_spent: 80,
    open_balance: 0,
    next_appointment_at: '2026-07-31T23:00',
  })
  // The list shows all three rows, though the metrics count one: the receipt of a debt and the
  // cancelled sale are no purchases.
  expect(record.sales).toHaveLength(3)
  expect(record.appointments).toMatchObject([{ id, pet_name: 'Rex' }])
})

test('lists find tutor and pet without accents, and a name is never markup on paper', async () => {
  const { id } = await saveTutor({ name: 'João <b>Peçanha</b>' })
  for (const name of ['Rex/Luna', 'Mel']) await savePet({ customer_id: id, name, breed: 'Vira-lata' })
  const found = async (query: string) => (await shop.invoke('petshop:pets:list', { query, pageSize: 3 })).total
  // The first query matches the tutor and so finds both pets; the second needs the pet's name as
  // well and leaves one; no breed or name holds the third.
  expect([await found('pecanha'), await found('MEL joao'), await found('poodle')]).toEqual([2, 1, 0])
  const { rows } = await shop.invoke('petshop:tutors:list', { query: 'pecanha' })
  expect(rows).toMatchObject([{ pet_count: 2, pet_names: expect.stringContaining('Mel') }])
  expect(tutorSheet(id)).toContain('João &lt;b&gt;Peçanha')
  // A slash would split the file name into folders, so it becomes a hyphen.
  expect(fileNameOf('Pet', 'Rex/Luna')).toBe('Pet-Rex-Luna.pdf')
})
