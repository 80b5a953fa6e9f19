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
  await ask('products:save', { data: { name: 'Café 500 g', price: 20, cost: 12, stock: 1 } })
  await ask('cash:open', { openingAmount: 100 })
  await ask('sales:create', {
    items: [{ id, quantity: 2 }],
    payments: [{ methodCode: 'cash', amount: 60, receivedAmount: 60 }],
    printAfterSale: false,
  })
  const { date } = await ask('settings:business-clock')
  await ask('finance:save', { type: 'payable', description: 'Luz', amount: 85.5, due_date: date })
  await page.reload()
  await page.getByText('Caixa aberto recuperado').first().waitFor()
})
afterAll(() => shop?.close())

test('behind each figure of the first page stands the same one', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  for (const [figure, behind] of [
    [/^Vendas do dia: 60,00/, /^Total vendido\s*60,00$/],
    [/^A pagar este mês: 85,50/, /^Saldo restante\s*85,50$/],
    // Both say in the same words what they hold.
    [
      /^Vendas do turno: 60,00.* com fiado recebido, antes de devoluções$/,
      /^TOTAL VENDIDO\s*60,00.* com fiado recebido, antes de devoluções$/s,
    ],
  ] as const) {
    await goTo('/')
    await page.getByRole('link', { name: figure }).click()
    await page.locator('.foot dl > div, .figures > div').filter({ hasText: behind }).waitFor()
  }
  await goTo('/retaguarda')
  await page.getByRole('link', { name: /^Contas a pagar no mês.*85,50$/ }).waitFor()
})

test('any day is typed, also over one that its month has not', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await goTo('/')
  const day = page.getByLabel('CONSULTAR QUALQUER DIA')
  await day.fill('2026-03-31')
  await day.focus()
  await page.keyboard.type('0210')
  // The browser's own language says whether the month comes first.
  expect(await day.inputValue()).toMatch(/^2026-(02-10|10-02)$/)
  await page.getByRole('link', { name: /^Vendas de (10\/02|02\/10)\/2026/ }).waitFor()
})

test('goods that have come are entered with the amount that stands in the field', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await goTo('/')
  await page.getByRole('button', { name: 'Repor', exact: true }).click()
  const quantity = page.getByLabel('Quantidade recebida (UN)')
  await quantity.pressSequentially('5')
  await quantity.press('Backspace')
  await quantity.press('Enter')
  await page.getByText('Informe uma quantidade válida.').waitFor()
  await quantity.pressSequentially('0,5')
  await quantity.press('Enter')
  await page.getByText(/^1,5 UN • mínimo/).waitFor()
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

test('notices and sales are those of whoever stands at the till', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await ask('cash:open', { openingAmount: 100 })
  await ask('operator:switch-admin', { pin: ownerPin })
  await goTo('/')
  await page.reload()
  const notices = page.getByRole('dialog', { name: 'Avisos importantes' })
  const bill = notices.getByText(/Luz •/)
  await page.getByRole('button', { name: 'Avisos' }).click()
  await bill.waitFor()
  await page.keyboard.press('Escape')
  // Of the sales, too, Juliana reads none but her own.
  await goTo('/vendas')
  const sold = page.locator('.sales-list .foot').getByText('60,00')
  await sold.first().waitFor()
  await page.getByRole('button', { name: 'Voltar ao funcionário' }).click()
  await page.getByRole('button', { name: 'Voltar a Juliana' }).click()
  await page.getByText('Atendimento devolvido para Juliana.').first().waitFor()
  await expect.poll(() => sold.count(), { timeout: 3000 }).toBe(0)
  await page.getByRole('button', { name: 'Avisos' }).click()
  await notices.getByText(/Café 500 g •/).waitFor()
  await expect.poll(() => bill.count(), { timeout: 3000 }).toBe(0)
})
