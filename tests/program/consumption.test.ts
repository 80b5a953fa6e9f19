import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  const { ask, page } = shop
  await ask('operator:save', { name: 'Aline', username: 'aline', pin: '1590' })
  const inBoxes = { fraction_sale_enabled: 1, package_quantity: 12, package_unit: 'UN', sale_package_unit: 'FD' }
  const inGlasses = { unit: 'L', fraction_sale_enabled: 1, package_quantity: 30, package_unit: 'L' }
  for (const data of [
    { name: 'Guaraná', price: 5, cost: 2, stock: 48, sale_package_price: 50, ...inBoxes },
    { name: 'Chope', price: 25, cost: 10, stock: 30, ...inGlasses, variants: [{ name: 'Copo 300 ml', price: 9 }] },
    { name: 'Camisa', price: 40, cost: 18, variants: ['M', 'G'].map(name => ({ name, price: 40, stock: 3 })) },
  ])
    await ask('products:save', { data })
  await ask('cash:open', { openingAmount: 100 })
  await page.evaluate(() => {
    location.hash = '#/pdv'
  })
  await page.reload()
})
afterAll(() => shop?.close())

const shelf = async () => {
  const { rows } = await shop.ask('pos:products-page', { pageSize: 30 })
  return Object.fromEntries(rows.map(({ name, stock }) => [name, stock]))
}

test('a cart becomes what an employee used up, and comes back', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  const type = (text: string) => page.keyboard.type(text)
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()
  const full = await shelf()

  for (const [name, choice] of [
    ['Guaraná', /Embalagem fechada/],
    ['Chope', /Copo 300 ml/],
    ['Camisa', /^M\b/],
  ] as const) {
    await button(new RegExp(name)).click()
    await page.getByRole('dialog').getByRole('button', { name: choice }).click()
  }
  await button(/Receber.*99,00$/).waitFor()
  await press('F10')
  await page.getByText('Mais opções da venda').click()
  await button(/^Consumo interno/).click()
  await button(/^Limpar Funcionário/).click()
  await type('aline')
  await page.getByRole('option', { name: /Aline/ }).waitFor()
  await press('Enter')
  // The cashier's own PIN allows nothing.
  await type('1590')
  await press('Enter')
  await told(/^PIN sem permissão para lançar um consumo interno/)
  expect(await shelf()).toEqual(full)
  await type(ownerPin)
  await press('Enter')
  await told(/^CON-\d{8}-000001 registrado/)
  await told('Nenhum item ainda')
  expect(await shelf()).toEqual({ Guaraná: 36, Chope: 29.7, Camisa: 5 })
  expect(await ask('cash:status')).toMatchObject({ expected: 100, saleCount: 0 })

  await page.evaluate(() => {
    location.hash = '#/consumos'
  })
  await page.getByLabel('Pesquisar consumos').fill('camisa')
  await press('Enter')
  await page.getByRole('region', { name: 'Consumo escolhido' }).getByText('Aline').waitFor()
  await press('Delete')
  await type(ownerPin)
  await press('Enter')
  await told('Consumo cancelado e estoque devolvido.')
  expect(await shelf()).toEqual(full)
})

test('what was lost leaves the stock with its entry, and that is seen whatever was looked for', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const full = await shelf()
  await page.evaluate(() => {
    location.hash = '#/custos'
  })
  await page.getByLabel('Pesquisar lançamentos').fill('aluguel')
  await page.keyboard.press('Control+Enter')
  await page.getByLabel('Descrição da despesa').fill('Lata amassada')
  await page.getByRole('combobox', { name: 'Produto do desperdício' }).fill('guaraná')
  // Before it is found, as a scanner does.
  await page.keyboard.press('Enter')
  await page.getByLabel('Limpar Produto do desperdício').waitFor()
  await page.getByLabel('Valor').fill('2')
  // Found, but not in the list yet: saved like this, the stock would stay as it is.
  expect(await page.getByRole('button', { name: /^Salvar lançamento/ }).isDisabled()).toBe(true)
  await page.getByRole('button', { name: 'Adicionar' }).click()
  await page.keyboard.press('Control+Enter')
  await page.getByRole('row', { name: /Lata amassada/ }).waitFor()
  expect(await shelf()).toEqual({ ...full, Guaraná: full.Guaraná! - 1 })
})

test('a cost is written down with its day by one Enter after another', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await page.getByRole('tab', { name: /^Despesas/ }).click()
  await page.keyboard.press('Control+Enter')
  await page.getByLabel('Descrição da despesa').waitFor()
  for (const text of ['Conta de luz', '120,50', '1/1/2020', 'Energia']) {
    await page.keyboard.type(text, { delay: 30 })
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Control+Enter')
  await page.getByText('Despesa salva').waitFor()
  const { rows } = await ask('costs:list', { dateFrom: '2020-01-01', dateTo: '2020-01-01' })
  expect(rows).toMatchObject([{ title: 'Conta de luz', amount: 120.5, category: 'Energia' }])
})
