import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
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
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('a sale is found by its customer, read and taken back by keys; a cashier sees none of it', async () => {
  onTestFailed(() => console.log(shop.log()))
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  const found = (count: string) => page.getByText(count, { exact: true }).waitFor()

  // With an open register the program goes on where one sells.
  await page.getByText('Caixa aberto recuperado').waitFor()
  await press('Alt+3')
  await found('1–2 de 2 registro(s)')
  await page.keyboard.type('célia')
  await press('Enter')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Arroz 5 kg').waitFor()
  await found('1–1 de 1 registro(s)')
  await press('Enter')
  await page.getByRole('dialog').getByText('ITENS DA VENDA').waitFor()
  await press('Escape')

  await page.getByRole('button', { name: 'Cancelar' }).click()
  await page.getByLabel(/^Motivo/).fill('Devolveu tudo no balcão')
  await page.getByLabel(/^PIN/).fill(ownerPin)
  await press('Enter')
  // It leaves the list, and stays beside it as what it is now.
  await found('0–0 de 0 registro(s)')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Cancelado').waitFor()

  await ask('cash:close', { closingAmount: 130, authorizationPin: ownerPin })
  await ask('operator:login', { pin: '1590' })
  await page.reload()
  await page.getByText('Nenhum caixa aberto neste computador').first().waitFor()
  expect(await page.getByText('Lucro').count()).toBe(0)
})
