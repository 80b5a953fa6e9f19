import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { type ProgramShop, startShop } from './shop'
import { until } from './until'

let shop: ProgramShop

/** Any shop that also drives its goods to the customer; its water comes in gallons that go back. */
beforeAll(async () => {
  shop = await startShop()
  const { ask, page } = shop
  const gallon = (await ask('products:save', { data: { name: 'Vasilhame', price: 25, stock: 50 } })) as { id: number }
  const returned = { returnable_enabled: 1, return_product_id: gallon.id, return_quantity: 1 }
  await ask('products:save', { data: { name: 'Água', price: 20, stock: 50, ...returned } })
  await ask('products:save', { data: { name: 'Carvão', price: 30, stock: 10 } })
  await ask('checkout:customer-save', { name: 'Ana Prado', phone: '(18) 99999-0001', createOnly: true })
  await ask('cash:open', { openingAmount: 0 })
  await page.evaluate(() => location.assign('#/pdv'))
  await page.reload()
})
afterAll(() => shop?.close())

const button = (name: string | RegExp) => shop.page.getByRole('button', { name })
const told = (text: string | RegExp) => shop.page.getByText(text).first().waitFor()
const product = (name: string) => shop.page.locator('.product', { hasText: name }).first().click()
const orders = async () => ((await shop.ask('gas:overview', {})) as { rows: Fields[] }).rows
const focused = (name: string) => shop.page.locator(`[name="${name}"]:focus`).waitFor()

test('an order by phone: Enter leads from one missing thing to the next, and to the order itself', async () => {
  onTestFailed(() => shop.tell())
  const { keyboard } = shop.page
  await product('Água')
  await button(/^Receber/).click()
  await button(/^Pagar na entrega.*troco/).click()
  await shop.page.locator('[data-door-next]:focus').waitFor()
  await keyboard.press('Enter')
  await shop.page.getByPlaceholder('Digite para localizar o cliente...').fill('Ana')
  await shop.page
    .locator('.customers > button')
    .and(button(/Ana Prado/))
    .click()
  for (const [field, text] of [
    ['address', 'Rua das Acácias'],
    ['number', '12'],
    ['neighborhood', 'Centro'],
    ['city', 'Assis'],
    ['state', 'SP'],
  ] as const) {
    await focused(field)
    await keyboard.type(text)
    await keyboard.press('Enter')
  }
  // Nobody said whether her empty gallon comes back.
  await keyboard.press('Enter')
  await told('Escolha se o cliente pagou o vasilhame antes de cobrar a venda.')
  await button('Não pagou o vasilhame').click()
  await shop.page.getByLabel('Troco para quanto?').first().fill('50')
  await told('Troco a levar: R$ 30,00')
  // Two presses within a moment count as one, and nobody types an amount as fast as this.
  await shop.page.waitForTimeout(350)
  await keyboard.press('Enter')
  await told('G000001 salvo como pendente.')
  expect(await orders()).toMatchObject([
    { total_cents: 2000, change_for_cents: 5000, payment_state: 'pending', customer: { address: 'Rua das Acácias' } },
  ])
  await shop.page.getByRole('dialog', { name: 'Central de entregas' }).getByText('Ana Prado').first().waitFor()
})

test('the next one is paid before it leaves; a kitchen then takes over, and what is open can still be finished', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await button(/Novo pedido/)
    .first()
    .click()
  await told('Entrega aberta no frente de caixa.')
  await page.keyboard.press('F6')
  await page
    .locator('.customers > button')
    .and(button(/Ana Prado/))
    .click()
  await product('Carvão')
  await page.keyboard.press('F1')
  // An Enter out of habit must not turn the delivery into a sale at the counter.
  await page.locator('button:focus', { hasText: 'Pagar na entrega' }).waitFor()
  await page.getByRole('dialog', { name: 'Quando o cliente vai pagar?' }).getByText('Entrega · pagar agora').click()
  await told('Rua das Acácias · 12 · Centro · Assis / SP')
  await page.keyboard.press('Enter')
  await button(/^Não imprimir/).click()
  await until(async () => (await orders()).length === 2)
  expect(await orders()).toMatchObject(
    expect.arrayContaining([expect.objectContaining({ payment_state: 'paid', total_cents: 3000, sale_id: 1 })]),
  )

  await button('Entregas: 2 em andamento').waitFor()
  await ask('settings:save', { restaurant_kitchen_enabled: '1' })
  await product('Carvão')
  await page.keyboard.press('F10')
  await button('Pedido').waitFor()
  expect(await page.getByText('Como vamos finalizar?').count()).toBe(0)
  await page.keyboard.press('Escape')
  await ask('gas:saveDriver', { name: 'Toninho Reis' })
  await button('Entregas: 2 em andamento').click()
  await page.getByLabel('Selecionar G000002').check()
  await page.keyboard.press('Control+Enter')
  await page.locator('select:focus').selectOption({ label: 'Toninho Reis' })
  await page.keyboard.press('Control+Enter')
  await told('Saída #1 registrada com 1 pedido(s).')
  // The field that had the focus is gone; the next key is heard all the same.
  await page.keyboard.press('Control+Enter')
  await told('Sem impressora: relação da saída salva como PDF')
})
