import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

/** A shop for car parts on its first day. */
beforeAll(async () => {
  shop = await startShop()
  const { ask, page, cloudUrl } = shop
  await fetch(`${cloudUrl}/business/autoparts`, { method: 'POST' })
  await ask('account:state', { forceOnline: true })
  await ask('products:save', { data: { name: 'Lona de freio', price: 90, stock: 5 } })
  await ask('operator:login', { pin: ownerPin })
  await page.reload()
  await page.getByLabel('Avisos').first().waitFor()
})
afterAll(() => shop?.close())

test('the first catalog is chosen and fetched whole, a car is typed by hand, and a quote names its truck', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()

  await page.evaluate(() => location.assign('#/autopecas'))
  await told('Quais veículos esta empresa atende?')
  // The first choice can't be put off.
  await press('Escape')
  await page.getByRole('switch', { name: /Caminhões/ }).check()
  await button('Salvar e baixar selecionados').click()
  await told('Catálogo configurado: Carro, Caminhão.')
  // What was fetched counts at once.
  await button(/^Veículos no catálogo [1-9]/).waitFor()

  await page.getByRole('tab', { name: 'Catálogo de veículos' }).click()
  await told('Aurora Brisa 1.0')
  await press('Control+Enter')
  await told(/^Catálogo completo: 10 modelo\(s\)/)
  expect(await ask('autoparts:catalog:progress')).toMatchObject({ state: 'done', missing: 2 })

  await button('Cadastrar manualmente').click()
  await page.getByLabel('Montadora', { exact: true }).fill('Lumiara')
  await page.getByLabel('Modelo', { exact: true }).fill('Buggy')
  // Whoever goes on by Enter comes to its years before it is saved.
  await press('Enter')
  await press('Enter')
  await page.keyboard.type('1985', { delay: 60 })
  await press('Control+Enter')
  await told('Veículo salvo no catálogo.')
  await page.getByLabel('Buscar veículo').fill('buggy')
  await page.getByRole('row', { name: /Lumiara Buggy.*1985/ }).click()
  await button(/^Editar veículo/).waitFor()

  await page.evaluate(() => location.assign('#/orcamentos'))
  await button(/^Novo orçamento/)
    .last()
    .click()
  await page.getByLabel('Nome / empresa').fill('Transportes Reis')
  await page.getByLabel('Buscar veículo').fill('carruagem')
  await told(/^Nenhum veículo encontrado\. Procure/)
  await page.getByLabel('Buscar veículo').fill('BITREM')
  await page.getByRole('option', { name: /Carregar anos FIPE/ }).click()
  await page.getByRole('option', { name: /2018 Diesel/ }).waitFor()
  await press('Enter')
  await page.locator(':focus[placeholder="ABC1D23"]').waitFor()
  await page.keyboard.type('xyz9876')
  await page.getByLabel('Adicionar produto').fill('Lona')
  await page.getByRole('option', { name: /Lona de freio/ }).click()
  await button(/^Salvar.*90,00$/).click()
  await expect
    .poll(async () => (await ask('quotes:list', { page: 1 })).rows[0]?.vehicle_context)
    .toMatchObject({ vehicle_type: 'truck', label: 'Rodovia • Bitrem 440 • 2018 Diesel', year: 2018, plate: 'XYZ9876' })
})
