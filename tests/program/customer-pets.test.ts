import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  const { ask, page, cloudUrl } = shop
  await fetch(`${cloudUrl}/business/petshop`, { method: 'POST' })
  await ask('account:state', { forceOnline: true })
  const permissions = ['sell', 'customers']
  await ask('operator:save', { name: 'Juliana', username: 'juliana', pin: '1590', role: 'cashier', permissions })
  await page.reload()
  await page.getByRole('button', { name: 'Abrir menu' }).waitFor()
})
afterAll(() => shop?.close())

test('the first tutor is saved, her dog follows, and who may not register animals reads why', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()
  const newCustomer = async (name: string, phone: string) => {
    await page.evaluate(() => location.assign('#/clientes'))
    await button(/^Novo cliente/).click()
    await page.locator('[name="name"]').fill(name)
    await page.locator('[name="whatsapp"]').fill(phone)
    await page.keyboard.press('Control+Enter')
  }

  await newCustomer('Marlene Dias', '11988881234')
  await told('Nenhum animal cadastrado para este tutor')
  await button('Cadastrar animal').click()
  await button('Salvar no prontuário').click()
  await told('Informe o nome do pet.')
  await page.locator('[name="name"]:focus').fill('Rex')
  await page.getByLabel('Peso atual (kg)').fill('12,5')
  await button('Salvar no prontuário').click()
  await told('Cachorro • sem raça informada • 12,5 kg')

  // Somebody weighs him meanwhile: who corrects his breed leaves that alone.
  const { rows } = await ask('petshop:pets:list', { query: 'marlene' })
  await ask('petshop:pet:weight:add', { petId: rows[0]!.id, weight: 13 })
  await button('Editar').click()
  await page.locator('[name="breed"]').fill('Poodle')
  await button('Salvar no prontuário').click()
  await told('Cachorro • Poodle • 13 kg')
  await button('Prontuário completo').click()
  await told('Perfil do pet atualizado')
  expect((await ask('petshop:pet:get', { id: rows[0]!.id })).weights).toHaveLength(2)
  await page.keyboard.press('Escape')

  // He has died: from now on nobody is reminded of him.
  await button('Editar').click()
  await page.getByText('Pet ativo').click()
  await button('Salvar no prontuário').click()
  await told('Inativo • Cachorro')

  await ask('operator:login', { pin: '1590' })
  await page.reload()
  await button('Abrir menu').waitFor()
  await newCustomer('Bento Lima', '11977770000')
  await told('Cliente salvo. Somente o proprietário ou um administrador pode cadastrar e editar animais.')
  await told('Nenhum animal cadastrado para este tutor')
  expect(await button('Cadastrar animal').count()).toBe(0)
})
