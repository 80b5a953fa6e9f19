import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  const { ask, page } = shop
  await page.reload()
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  const { id } = await ask('products:save', { data: { name: 'Arroz 5 kg', price: 30, cost: 22, stock: 50 } })
  await ask('cash:open', { openingAmount: 100 })
  await ask('sales:create', {
    customerName: 'Dona Célia',
    printAfterSale: false,
    items: [{ id, quantity: 1 }],
    payments: [{ methodCode: 'cash', amount: 30, receivedAmount: 30 }],
  })
  // Nobody listens there: a printer that is off.
  await ask('printer:profile:save', {
    printer_transport: 'network',
    printer_network_host: '127.0.0.1',
    printer_network_port: 9,
  })
})
afterAll(() => shop?.close())

test('the printer is off: the screen says so, and the receipt goes to the customer’s WhatsApp', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const press = (key: string) => page.keyboard.press(key)
  await press('Alt+3')
  await page.getByText('1–1 de 1 registro(s)', { exact: true }).waitFor()
  await page.keyboard.type('célia')
  await press('Enter')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Arroz 5 kg').waitFor()
  await press('Control+Enter')
  await page.getByText(/ela está desligada ou ocupada\. O PDF pode ir pelo WhatsApp\./).waitFor()

  await page.getByRole('button', { name: 'WhatsApp' }).click()
  await page.keyboard.type('11 98765-4321')
  const chat = page.context().waitForEvent('page')
  await press('Enter')
  await page.getByText(/^WhatsApp aberto/).waitFor()
  expect(await chat).toBeTruthy()
})
