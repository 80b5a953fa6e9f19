import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  await fetch(`${shop.cloudUrl}/store`, { method: 'POST' })
  await shop.ask('storefront:provisioning')
})
afterAll(() => shop?.close())

test('an order of iFood goes its way from the list; the owner sees the finance, a cashier does not', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  await page.reload()
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/delivery'))
  const row = page.getByRole('row', { name: /WEB-1001/ })
  await row.click()
  // A double click is one step.
  await button('Aceitar pedido').dblclick()
  await button('Iniciar preparo').click()
  await button('Pedido pronto').click()
  await button('Saiu para entrega').waitFor()
  await row.getByText('Pronto').waitFor()

  await button(/^99Food/).click()
  await button('Financeiro').click()
  await button('Consultar canal').click()
  await page.getByText('Exibindo 3 registros').waitFor()
  // What the marketplace itself lists stands beside the list of all channels, too.
  await button('Pedidos').click()
  await page
    .getByRole('dialog')
    .getByRole('row', { name: /WEB-1004/ })
    .click()
  await button('Aceitar pedido').waitFor()

  await ask('operator:save', {
    ...{ name: 'Juliana', username: 'juliana', pin: '1590', role: 'cashier', permissions: ['sell'] },
  })
  await ask('operator:save', {
    ...{ name: 'Marcos', username: 'marcos', pin: '2601', role: 'manager', permissions: ['sell', 'reports'] },
  })
  await ask('operator:login', { pin: '1590' })
  await page.reload()
  await button('Abrir frente de caixa').waitFor()
  await page.evaluate(() => location.assign('#/delivery'))
  await page.getByRole('row', { name: /WEB-1002/ }).click()
  await button('Iniciar preparo').waitFor()
  expect(await button('Solicitar cancelamento').count()).toBe(0)
  await button(/^iFood/).click()
  await button('Atendimento').waitFor()
  expect(await button('Financeiro').count()).toBe(0)

  // Among the sales it is closed, too, and says to whom it is open.
  await page.evaluate(() => location.assign('#/vendas?sale=online:1002'))
  await button('Cancelar Somente o administrador').waitFor()
  expect(await button('Cancelar Somente o administrador').isDisabled()).toBe(true)
  await page.evaluate(() => location.assign('#/delivery'))
  await ask('operator:login', { pin: '2601' })
  await page.reload()
  await button('Abrir frente de caixa').waitFor()
  await page.evaluate(() => location.assign('#/delivery'))
  await page.getByRole('row', { name: /WEB-1002/ }).click()
  const request = button('Solicitar cancelamento • só administrador')
  await request.waitFor()
  expect(await request.isDisabled()).toBe(true)
})
