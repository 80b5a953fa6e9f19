import { afterAll, beforeAll, beforeEach, expect, onTestFailed, test } from 'vitest'
import { askLate } from './late'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

/** Two sales of the owner, and a cashier who has sold nothing yet. */
beforeAll(async () => {
  shop = await startShop()
  const { ask } = shop
  await ask('operator:save', { name: 'Juliana', username: 'juliana', pin: '1590' })
  const { id } = await ask('products:save', { data: { name: 'Arroz 5 kg', price: 30, cost: 22, stock: 50 } })
  await ask('cash:open', { openingAmount: 100 })
  for (const [customerName, quantity] of [
    ['Dona Célia', 2],
    ['Seu Tião', 1],
  ] as const)
    await ask('sales:create', {
      customerName,
      items: [{ id, quantity }],
      payments: [{ methodCode: 'cash', amount: 30 * quantity, receivedAmount: 30 * quantity }],
    })
})
afterAll(() => shop?.close())

/** Each test begins as after a start. */
beforeEach(async () => {
  await shop.page.evaluate(() => {
    location.hash = ''
  })
  await shop.page.reload()
})

test('what was sold is put right by keys, and Escape drops no more than what is being typed', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const press = (key: string) => page.keyboard.press(key)
  await page.getByText('Caixa aberto recuperado').first().waitFor()
  await press('Alt+3')
  await page.getByText('Seu Tião').click()
  // Tab goes on to what can be done with it, and chooses no other sale on the way.
  await press('Tab')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Seu Tião').waitFor()
  await page.getByRole('button', { name: 'Ver detalhes' }).click()
  await page.getByRole('button', { name: 'Editar produtos' }).click()
  const search = page.getByRole('combobox', { name: 'Pesquisar produto' })
  await search.fill('feijão')
  await press('Escape')
  await page.getByLabel('Quantidade').click()
  await page.keyboard.type('7')
  await press('Escape')
  expect([await search.inputValue(), await page.getByLabel('Quantidade').inputValue()]).toEqual(['', '1'])

  // Behind the button that took a line out, the next key is for the next product.
  await page.getByRole('button', { name: 'Remover item' }).click()
  for (const _ of [1, 2]) {
    await page.keyboard.type('arroz')
    await press('Enter')
  }
  await page.getByText(/Novo total estimado.*60,00/).waitFor()
  await press('Control+Enter')
  await page.getByLabel(/^Motivo/).fill('Levou dois')
  await page.getByLabel(/^PIN/).fill(ownerPin)
  await press('Enter')
  await page.getByText('Produtos da venda atualizados').waitFor()
})

test('a day that is half typed is told, and gives way to one that is chosen', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.getByText('Caixa aberto recuperado').first().waitFor()
  await page.keyboard.press('Alt+3')
  await page.getByText('Escolher datas').click()
  const from = page.getByLabel('Data inicial das vendas')
  await from.click({ position: { x: 15, y: 20 } })
  await page.keyboard.type('31/02/2026', { delay: 60 })
  await page.keyboard.press('Tab')
  await page.getByText('Complete a data.').waitFor()
  await page.getByLabel('Pesquisar um dia').fill('2026-12-05')
  await expect.poll(() => from.inputValue()).toBe('2026-12-05')
  expect(await page.getByText('Complete a data.').count()).toBe(0)
})

test('a sale of another day is typed from field to field, and not lost to an Escape', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const press = (key: string) => page.keyboard.press(key)
  await page.getByText('Caixa aberto recuperado').first().waitFor()
  await press('Alt+3')
  await page.getByRole('button', { name: 'Importar, exportar e atualizar' }).click()
  await page.getByText('Venda retroativa').click()
  await page.locator('[type="datetime-local"]:focus').waitFor()
  await page.keyboard.type('1/12/2025 9:30', { delay: 50 })
  await press('Tab')
  expect(await page.getByLabel('Data e horário da venda').inputValue()).toBe('2025-12-01T09:30')
  for (const typed of ['PIX', 'Dona Lourdes', '1,5', 'Estava no caderno', 'arroz']) {
    await page.keyboard.type(typed, { delay: 50 })
    await press('Enter')
  }
  await page.getByText(/Total retroativo.*28,50/).waitFor()
  await press('Escape')
  await page.getByRole('dialog', { name: 'Confirmar ação' }).waitFor()
  await press('Enter')
  await press('Control+Enter')
  await page.getByText(/^Venda retroativa .* lançada/).waitFor()
  await page.getByRole('row', { name: /Dona Lourdes.*PIX.*28,50/ }).waitFor()
})

test('a figure that is typed before the dialog is there changes nothing of what the dialog says', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await page.getByText('Caixa aberto recuperado').first().waitFor()
  await page.keyboard.press('Alt+3')
  await page.getByText('Dona Célia').click()
  await page.getByRole('button', { name: 'Ver detalhes' }).click()
  await page.getByRole('button', { name: 'Editar produtos' }).click()
  await askLate(page, 'update-items-preview', 700)
  await page.getByLabel('Quantidade').fill('1')
  await page.keyboard.press('Control+Enter')
  await page.keyboard.type('9')
  await page.getByText(/Entregue R\$\s30,00 do caixa aberto/).waitFor()
  await page.getByLabel(/^Motivo/).fill('Levou um')
  await page.getByLabel(/^PIN/).fill(ownerPin)
  await page.keyboard.press('Enter')
  await page.getByText('Produtos da venda atualizados').waitFor()
  expect(await ask('cash:status')).toMatchObject({ expected: 190 })
})

test('a sale is found by its customer, read and taken back by keys; a cashier sees none of it', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  const found = (count: string) => page.getByText(count, { exact: true }).waitFor()

  // With an open register the program goes on where one sells.
  await page.getByText('Caixa aberto recuperado').first().waitFor()
  await press('Alt+3')
  await found('1–3 de 3 registro(s)')
  await page.keyboard.type('célia')
  await press('Enter')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Arroz 5 kg').waitFor()
  await found('1–1 de 1 registro(s)')
  await press('Enter')
  await page.getByRole('dialog').getByText('ITENS DA VENDA').waitFor()
  await press('Escape')

  await page.getByRole('button', { name: 'Cancelar' }).click()
  await page.locator('[name="reason"]:focus').waitFor()
  // The figures behind the reason are a PIN, and no line of it.
  for (const typed of ['Devolveu tudo no balcão', '9753']) {
    await page.keyboard.type(typed, { delay: 50 })
    await press('Enter')
  }
  await page.getByText('PIN incorreto').waitFor()
  // The right one takes the place of the wrong one.
  await page.keyboard.type(ownerPin)
  await press('Enter')
  // It leaves the list, and stays beside it as what it is now.
  await found('0–0 de 0 registro(s)')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Cancelado').waitFor()
  await page.locator('[aria-label="Pesquisar vendas"]:focus').waitFor()

  await ask('cash:close', { closingAmount: 160, authorizationPin: ownerPin })
  await ask('operator:login', { pin: '1590' })
  await page.reload()
  await page.getByText('Nenhum caixa aberto neste computador').first().waitFor()
  expect(await page.getByText('Lucro').count()).toBe(0)
})
