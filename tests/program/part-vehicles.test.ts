import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
let [pads, disc, fluid]: number[] = []

/** A shop for car parts that has three parts and three cars. */
beforeAll(async () => {
  shop = await startShop()
  const { ask, page, cloudUrl } = shop
  await fetch(`${cloudUrl}/business/autoparts`, { method: 'POST' })
  await ask('account:state', { forceOnline: true })
  await ask('operator:login', { pin: ownerPin })
  await ask('autoparts:catalog-preferences:save', { vehicleTypes: ['car'] })
  for (const model of ['Gol', 'Palio', 'Uno']) await ask('autoparts:vehicles:save', { make: 'Marca', model })
  const save = async (name: string, cost: number) =>
    (await ask('products:save', { data: { name, price: 90, cost, stock: 20 } })).id
  ;[pads, disc, fluid] = [await save('Pastilha', 30), await save('Disco', 50), await save('Fluido', 10)]
  await ask('cash:open', { openingAmount: 100 })
  await page.reload()
  await page.getByLabel('Avisos').first().waitFor()
})
afterAll(() => shop?.close())

const fitted = async () =>
  (await shop.ask('autoparts:fitments:get', { productId: pads! })).map(({ model, position, compatibility_status }) =>
    [model, position, compatibility_status].join(' '),
  )

test('many parts are linked at once, and a third car leaves what is said of the others', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()
  const mark = (model: string) =>
    page.getByRole('listitem').filter({ hasText: model }).getByRole('button', { name: 'Marcar' }).click()

  await page.evaluate(() => location.assign('#/autopecas'))
  await page.getByRole('tab', { name: 'Aplicações' }).click()
  await page.getByRole('button', { name: /^Pastilha/ }).click()
  await mark('Uno')
  await page.getByLabel('Posição').fill('front')
  await page.keyboard.press('Control+Enter')
  await told('1 aplicações técnicas vinculadas com sucesso.')
  await page.getByRole('button', { name: /^Disco/ }).click()
  await mark('Gol')
  await page.getByLabel('Posição').fill('rear')
  await page.getByLabel('Conferência').selectOption('incompatible')
  await page.keyboard.press('Control+Enter')
  await told('2 aplicações técnicas vinculadas com sucesso.')

  await page.evaluate(id => location.assign(`#/produtos?edit=${id}`), pads!)
  const editor = page.getByRole('dialog', { name: 'Editar produto' })
  await editor.waitFor()
  // Meanwhile a cashier sells one, and somebody changes its price.
  await ask('sales:create', {
    ...{ items: [{ id: pads!, quantity: 1 }], printAfterSale: false },
    payments: [{ methodCode: 'cash', amount: 90 }],
  })
  await ask('products:save', { id: pads!, data: { price: 95 } })
  await page.keyboard.press('Control+2')
  await page.locator('[aria-label="Buscar montadora, modelo ou ano"]:focus').waitFor()
  await mark('Palio')
  await editor.getByRole('tab', { name: 'Códigos técnicos' }).click()
  await editor.getByLabel('Código OEM').fill('77-A')
  await page.keyboard.press('Control+Enter')
  await editor.waitFor({ state: 'detached' })
  expect(await fitted()).toEqual(['Gol rear incompatible', 'Palio rear incompatible', 'Uno front confirmed'])
  expect(await ask('products:get', { id: pads! })).toMatchObject({ price: 95, stock: 19, oem_code: '77-A' })
})

test('a kit is put together in its product, costs what its parts do, and takes them from the shelf', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const { id } = await ask('products:save', { data: { name: 'Kit de freio', price: 200 } })
  await page.evaluate(id => location.assign(`#/produtos?edit=${id}`), id)
  const editor = page.getByRole('dialog', { name: 'Editar produto' })
  await editor.waitFor()
  await page.keyboard.press('Control+2')
  // What is said of no vehicle would be gone with the next key.
  expect(await editor.getByLabel('Chassi inicial').isDisabled()).toBe(true)
  await editor.getByRole('tab', { name: /^Relacionadas e kits/ }).click()
  await editor.getByLabel('Tipo da nova relação').selectOption('kit_component')
  const search = editor.getByLabel('Pesquisar produto por nome, OEM ou código')
  for (const part of ['Disco', 'Fluido']) {
    await search.fill('Pastilha')
    await editor.getByRole('option', { name: 'Pastilha' }).waitFor()
    // A scanner presses Enter before what it read was looked for.
    await search.fill(part)
    await page.keyboard.press('Enter')
    await editor.getByLabel(`Quantidade de ${part}`).waitFor()
  }
  expect(await editor.getByLabel(/^Quantidade de /).count()).toBe(2)
  // A part may be something else besides, but nothing twice.
  await editor.getByLabel('Tipo da nova relação').selectOption('similar')
  await search.fill('Disco')
  await page.keyboard.press('Enter')
  const besides = editor.getByLabel('O que Disco é para esta peça').nth(1)
  await besides.waitFor()
  expect(await besides.locator('option:disabled').allTextContents()).toEqual(['Componente do kit'])
  await editor.getByRole('button', { name: 'Remover Disco' }).last().click()
  // Nobody has so many: the rest is stored, and what was typed is still there to be put right.
  await editor.getByLabel('Quantidade de Disco').fill('1000000000,0')
  await page.keyboard.press('Control+Enter')
  await page.getByText(/^Produto salvo\. Revise .* Confira os valores/).waitFor()
  await editor.getByLabel('Quantidade de Disco').fill('2')
  await page.keyboard.press('Control+Enter')
  await editor.waitFor({ state: 'detached' })
  expect(await ask('products:get', { id })).toMatchObject({ cost: 110 })
  await ask('sales:create', {
    ...{ items: [{ id, quantity: 1 }], printAfterSale: false },
    payments: [{ methodCode: 'cash', amount: 200 }],
  })
  const stock = async (id: number) => (await ask('products:get', { id })).stock
  expect([await stock(disc!), await stock(fluid!)]).toEqual([18, 19])
})
