import { afterAll, beforeAll, expect, onTestFailed, test, vi } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
})
afterAll(() => shop?.close())

const play = (address: string) => fetch(shop.cloudUrl + address, { method: 'POST' })
const visit = async () => (await fetch(`${shop.cloudUrl}/loja-da-maria`)).text()

test('an owner creates a store, fills it in and publishes it; nothing typed on the way is lost', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await ask('products:save', { data: { name: 'Café da Serra', price: 18.9, storefront_published: 1 } })
  await page.reload()
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/catalogo-whatsapp'))

  const link = page.getByLabel('Escolha o endereço da loja')
  await link.waitFor()
  await page.keyboard.type('Mercado Central')
  await page.getByText('já está em uso').waitFor()
  await link.fill('Loja da Maria')
  await page.getByText('Este endereço está disponível.').waitFor()
  await play('/store/unheard')
  await page.keyboard.press('Enter')
  await page.getByText('Catálogo criado. Agora personalize').waitFor()

  const save = () => page.keyboard.press('Control+Enter')
  const area = (name: string) => page.getByRole('button', { name }).first().click()
  await area('Dados da empresa')
  const name = page.getByLabel('Nome da loja')
  await expect.poll(() => name.inputValue()).not.toBe('')
  await name.fill('Empório da Maria')
  await area('Modelos e aparência')
  await page.getByLabel('Botões', { exact: true }).fill('#8a1c4a')
  await area('Atendimento')

  // The cloud takes its time, and the owner goes on.
  shop.setCloud(false)
  await save()
  await page.getByRole('button', { name: 'Publicando...' }).waitFor()
  await area('Dados da loja')
  await page.getByLabel('Slogan').fill('Fresco todo dia')
  await name.fill('Empório Maria')
  shop.setCloud(true)
  await page.getByText('Loja publicada e catálogo sincronizado').waitFor({ timeout: 30_000 })
  expect(await visit()).toMatch(/Empório da Maria.*Café da Serra/s)
  expect(await name.inputValue()).toBe('Empório Maria')
  await page.getByText('Alterações ainda não publicadas').waitFor()
  await save()
  await page.getByText('Configuração carregada').waitFor()
  await vi.waitUntil(async () => /Empório Maria.*Fresco todo dia/s.test(await visit()))
  expect(await visit()).toContain('#8a1c4a')
})

test('an order goes from the list to the counter, and only its own code takes it away', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await play('/store/online')
  console.log(1, Math.round(performance.now()))
  const orders = await (await play('/orders/pickup')).json()
  console.log(2, Math.round(performance.now()))
  const { id, order_number } = orders.at(-1)
  await ask('storefront:config')
  console.log(3, Math.round(performance.now()))
  await page.getByRole('button', { name: 'Pedidos' }).click()
  console.log(4, Math.round(performance.now()))
  await page.getByRole('row', { name: order_number }).click()
  console.log(5, Math.round(performance.now()))
  for (const step of ['Confirmar', 'Preparar', 'Pronto']) {
    await page.getByRole('button', { name: step }).waitFor()
    await page.keyboard.press('Control+Enter')
  }
  await page.getByRole('button', { name: 'Mensagens', exact: true }).click()
  console.log(6, Math.round(performance.now()))
  await page.getByLabel('Responder').fill('Está pronto!')
  console.log(7, Math.round(performance.now()))
  await page.keyboard.press('Control+Enter')
  console.log(8, Math.round(performance.now()))
  await page.getByRole('listitem').getByText('Está pronto!').waitFor()
  console.log(9, Math.round(performance.now()))
  await page.keyboard.press('Escape')
  console.log(10, Math.round(performance.now()))

  const code = page.getByLabel('Código de retirada')
  await code.fill('111111')
  console.log(11, Math.round(performance.now()))
  await page.keyboard.press('Enter')
  console.log(12, Math.round(performance.now()))
  await page.getByRole('alert').getByText('Código de retirada incorreto.').first().waitFor()
  console.log(13, Math.round(performance.now()))
  await code.fill(String(id).padStart(6, '0'))
  console.log(14, Math.round(performance.now()))
  await page.keyboard.press('Enter')
  console.log(15, Math.round(performance.now()))
  await page.getByText('Código correto. Receba o pagamento no caixa').waitFor()
  console.log(16, Math.round(performance.now()))
})
