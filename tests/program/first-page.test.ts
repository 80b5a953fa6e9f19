import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
const goTo = (path: string) =>
  shop.page.evaluate(path => {
    location.hash = path
  }, path)

beforeAll(async () => {
  shop = await startShop()
  const { ask, page } = shop
  const { id } = await ask('products:save', { data: { name: 'Arroz 5 kg', price: 30, cost: 22, stock: 50 } })
  await ask('cash:open', { openingAmount: 100 })
  await ask('sales:create', {
    items: [{ id, quantity: 2 }],
    payments: [{ methodCode: 'cash', amount: 60, receivedAmount: 60 }],
    printAfterSale: false,
  })
  const { date } = await ask('settings:business-clock')
  await ask('finance:save', { type: 'payable', description: 'Luz', amount: 85.5, due_date: date })
  await page.reload()
  await page.getByText('Caixa aberto recuperado').waitFor()
})
afterAll(() => shop?.close())

test('behind each figure of the first page stands the same one', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  for (const [figure, behind] of [
    [/^Vendas do dia: 60,00/, /^Total vendido\s*60,00$/],
    [/^A pagar este mês: 85,50/, /^Saldo restante\s*85,50$/],
    [/^Vendas do turno: 60,00/, /^TOTAL VENDIDO\s*60,00/],
  ] as const) {
    await goTo('/')
    await page.getByRole('link', { name: figure }).click()
    await page.locator('.foot dl > div, .figures > div').filter({ hasText: behind }).waitFor()
  }
  await goTo('/retaguarda')
  await page.getByRole('link', { name: /^Contas a pagar no mês.*85,50$/ }).waitFor()
})

test('whoever may see no figures finds the way to the till', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await ask('cash:close', { closingAmount: 160, authorizationPin: ownerPin })
  const permissions = ['dashboard', 'sell']
  await ask('operator:save', { name: 'Juliana', username: 'juliana', pin: '1590', role: 'cashier', permissions })
  await ask('operator:login', { pin: '1590' })
  await goTo('/')
  await page.reload()
  await page.getByText('Visão financeira disponível somente para administrador ou gerente').waitFor()
  expect(await page.locator('main').innerText()).not.toMatch(/\d,\d\d/)
  await page.keyboard.press('Enter')
  await page.getByText('Nenhum item ainda').waitFor()
})
