import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  const { ask, page, cloudUrl } = shop
  await fetch(`${cloudUrl}/business/petshop`, { method: 'POST' })
  await ask('account:state', { forceOnline: true })
  // She is nobody's first page.
  for (let at = 0; at < 45; at++)
    await ask('checkout:customer-save', { name: `Cliente ${at}`, phone: `119888800${10 + at}`, createOnly: true })
  await page.reload()
  await page.getByRole('button', { name: 'Abrir menu' }).waitFor()
  await page.evaluate(() => location.assign('#/petshop'))
})
afterAll(() => shop?.close())

const button = (name: string | RegExp) => shop.page.getByRole('button', { name })
const told = (text: string | RegExp) => shop.page.getByText(text).first().waitFor()
const press = (key: string) => shop.page.keyboard.press(key)
const area = (name: string) =>
  shop.page.getByRole('navigation', { name: 'Áreas do Pet Shop' }).getByRole('button', { name }).click()

test('the first tutor is saved, Rex follows with his photo, is booked, received, bathed and known in "Clientes"', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await told('Agenda livre hoje')
  // As long as nobody is known, she is the next step.
  await button(/^Novo tutor/).click()
  await press('Control+Enter')
  await told('Informe o nome do tutor.')
  await page.locator('[name="name"]:focus').fill('Vera Lobato')
  await page.locator('[name="whatsapp"]').fill('11988881234')
  await press('Escape')
  await told('Fechar sem salvar?')
  await press('Escape')
  await press('Control+Enter')
  await told('Tutor salvo com sucesso.')

  // She has no animal yet: that is the next step.
  await button(/^Novo pet.*de Vera Lobato/).click()
  await page.locator('[name="name"]:focus').fill('Rex')
  await page.getByLabel('Alergias').fill('Frango')
  await button('Escolher foto').click()
  const photo = { name: 'rex.png', mimeType: 'image/png', buffer: await page.screenshot() }
  await page.locator('input[type=file]').setInputFiles(photo)
  await page.getByRole('button', { name: 'Abrir', exact: true }).click()
  await page.locator('input[type=file]').waitFor({ state: 'detached' })
  // Whoever saves before the photo has been read means him with it.
  await press('Control+Enter')
  await told('Pet salvo e prontuário atualizado.')
  await button('Trocar foto').waitFor()

  // His record is open. Somebody weighs him meanwhile, and what is typed here stays.
  await page.getByLabel('Raça').fill('Poodle')
  const { rows } = await ask('petshop:pets:list', { query: 'vera' })
  const { id } = rows[0]!
  await ask('petshop:pet:weight:add', { petId: id, weight: 13 })
  await told('13 kg')
  await press('Control+Enter')
  await expect
    .poll(async () => (await ask('petshop:pet:get', { id })).pet)
    .toMatchObject({ breed: 'Poodle', weight: 13 })
  // What is being saved is not left.
  await told('nada foi alterado')

  // An entry is typed from field to field. Half a date isn't stored as none, and a half entry isn't dropped, not for another
  // part either.
  await press('Control+3')
  await page.getByLabel('Vacina', { exact: true }).and(page.locator(':focus')).waitFor()
  await page.keyboard.type('Raiva')
  await press('Control+1')
  await told('O que foi escrito nesta parte será perdido.')
  await press('Escape')
  for (const text of ['', '', '0105']) {
    await page.keyboard.type(text, { delay: 60 })
    await press('Enter')
  }
  await told('Complete a data.')
  await press('Escape')
  await told('Fechar sem salvar?')
  await press('Escape')
  await page.keyboard.type('01052099', { delay: 60 })
  await press('Enter')
  await told('Vacina registrada.')
  expect((await ask('petshop:pet:get', { id })).vaccinations[0]!.next_due_date).toMatch(/^2099-/)
  await press('Escape')

  await area('Agenda')
  await told('Nenhum agendamento no período')
  await press('Control+Enter')
  await page.getByRole('combobox', { name: 'Tutor' }).fill('lobato')
  await page.getByRole('option', { name: /Vera Lobato/ }).click()
  await expect.poll(() => page.locator('[name="petId"]').inputValue()).toBe(String(id))
  await page.getByLabel('Serviço').fill('Banho')
  // A press beside the form throws nothing away.
  await page.mouse.click(5, 400)
  await told('Fechar sem salvar?')
  await press('Escape')
  const today = new Date().toLocaleDateString('sv', { timeZone: 'America/Sao_Paulo' })
  await page.getByLabel('Início').fill(`${today}T23:50`)
  // The second half of a double press finds the form gone, and receives nobody.
  const save = (await button('Salvar agendamento').boundingBox())!
  await page.mouse.click(save.x + save.width - 8, save.y + 8)
  await told('Agendamento salvo sem conflito de horário.')
  await told('Alergias: Frango')
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  // A double press is one step.
  await button(/^Recepcionar/).dblclick()
  await told('Atendimento marcado como Recepcionado.')
  const status = async () => (await ask('petshop:appointments:list', {})).rows[0]!.status
  for (const [step, next] of [
    ['Iniciar', 'in_service'],
    ['Concluir', 'completed'],
  ] as const) {
    await button(new RegExp(`^${step}`)).waitFor()
    // Too close to the one before, a press counts for nothing.
    const pressed = async () => {
      await press('Control+Enter')
      return status()
    }
    await expect.poll(pressed, { interval: 1000, timeout: 10_000 }).toBe(next)
  }
  await told('Atendimento marcado como Concluído.')

  await page.evaluate(() => location.assign('#/clientes'))
  await page.locator('tr', { hasText: 'Cliente ' }).first().waitFor()
  await page.keyboard.type('Vera Lobato')
  await page.locator('tr', { hasText: 'Vera Lobato' }).click()
  await button('Editar cliente').click()
  await page.getByRole('dialog', { name: 'Editar cliente' }).getByText('Animais e prontuários').waitFor()
  await press('Control+4')
  await told('Cachorro • Poodle • 13 kg')
  await page.getByAltText('Rex').waitFor()
})

test('a pet that comes no more is called off, and nothing new is offered for it', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const { id: customerId } = await ask('petshop:tutor:save', { name: 'Davi Prates', whatsapp: '11988885678' })
  const { pet } = await ask('petshop:pet:save', { customerId, name: 'Tor' })
  const today = new Date().toLocaleDateString('sv', { timeZone: 'America/Sao_Paulo' })
  const booked = { customerId, petId: pet.id, serviceName: 'Tosa', startsAt: `${today}T23:55` }
  const { id } = await ask('petshop:appointment:save', booked)
  const times = { checkinAt: `${today}T08:00`, checkoutAt: `${today}T23:00` }
  await ask('petshop:stay:save', { customerId, petId: pet.id, ...times, status: 'cancelled' })
  await ask('petshop:appointment:status', { id, status: 'cancelled' })
  await ask('petshop:pet:save', { id: pet.id, active: 0 })
  await page.reload()
  await button('Abrir menu').waitFor()
  await page.evaluate(() => location.assign('#/petshop'))
  for (const [part, next] of [
    ['Agenda', 'Agendar'],
    ['Hospedagem', 'Nova hospedagem'],
  ] as const) {
    await area('Mais')
    await page.getByRole('group', { name: 'Mais áreas do Pet Shop' }).getByRole('button', { name: part }).click()
    await page.locator('tr', { hasText: 'Davi Prates' }).click()
    await page.locator('.next:disabled', { hasText: next }).getByText('Este pet está inativo.').waitFor()
  }
})
