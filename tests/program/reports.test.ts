import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  const { ask } = shop
  const { id } = await ask('products:save', { data: { name: 'Café', price: 20, cost: 12, stock: 9 } })
  await ask('cash:open', { openingAmount: 0 })
  await ask('sales:create', {
    requestId: 'report-1',
    items: [{ id, name: 'Café', price: 20, quantity: 2 }],
    payments: [{ methodCode: 'cash', amount: 40 }],
  } as never)
})
afterAll(() => shop?.close())

test('a written question is read, opened, and followed down to the sale', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.reload()
  // With a cash session open, the day begins at the till.
  await page.getByRole('button', { name: /^Receber/ }).waitFor()
  await page.evaluate(() => {
    location.hash = '#/relatorios'
  })
  const next = page.getByRole('button', { name: /^Visualizar relatório/ })
  const write = async (sentence: string) => {
    await page.getByLabel('Escreva seu relatório').fill(sentence)
    await page.keyboard.press('Enter')
  }

  await write('vendas das 22h às 2h')
  await page.getByText('Divida horários que atravessam a meia-noite em duas consultas.').waitFor()
  expect(await next.isDisabled()).toBe(true)

  await write('vendas deste mês')
  await page.getByRole('button', { name: 'Mês', pressed: true }).waitFor()
  await page.keyboard.press('Control+Enter')
  const report = page.getByRole('dialog', { name: 'Vendas e lucratividade' })
  await report.locator('.total', { hasText: '40,00' }).waitFor()
  await report.getByRole('button', { name: 'Ver venda' }).click()
  await page
    .getByRole('dialog', { name: /^Venda/ })
    .getByText('Café')
    .waitFor()
})
