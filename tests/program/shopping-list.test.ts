import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'
import { lookAt } from './until'

let shop: ProgramShop
let loseNext = ''

/** A shop that has run low, on a line that can lose an answer. */
beforeAll(async () => {
  shop = await startShop()
  for (const name of ['Arroz', 'Feijão'])
    await shop.ask('products:save', { data: { name, price: 9, cost: 5, stock: 0, min_stock: 5 } })
  await shop.page.routeWebSocket(/./, line => {
    const program = line.connectToServer()
    let lost = 0
    line.onMessage(message => {
      const [, request, channel] = JSON.parse(String(message))
      if (loseNext && channel === loseNext) lost = request
      program.send(message)
    })
    program.onMessage(message => {
      const [kind, request] = JSON.parse(String(message))
      if (kind !== 'answer' || request !== lost) return line.send(message)
      loseNext = ''
      line.close()
    })
  })
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('half of an order arrives once, also when its answer is lost and the dialog was closed', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  const told = (text: string) => page.getByText(text).first().waitFor()
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/reposicao'))

  const quantity = page.getByLabel('Quantidade de Arroz')
  await quantity.fill('12')
  const arrive = async () => {
    await press('Control+Enter')
    await page.getByRole('dialog', { name: 'Comprei • Arroz' }).waitFor()
    await page.getByLabel('Quantidade comprada (UN)').fill('6')
    // The press that opened the dialog confirms nothing in it.
    await lookAt(page)
    await page.getByRole('button', { name: 'Confirmar compra' }).click()
  }
  loseNext = 'purchase-list:receive'
  await arrive()
  await told('A ligação com o programa foi interrompida.')
  await press('Escape')
  await arrive()
  await told('Pendente: 6 UN')
  await arrive()
  await page.getByLabel('Quantidade de Arroz').waitFor({ state: 'detached' })
  const { rows } = await ask('purchase-list:get')
  expect(rows.map(({ name }) => name)).toEqual(['Feijão'])
  expect((await ask('pos:products-page', { search: 'Arroz' })).rows).toMatchObject([{ stock: 12 }])

  // Printing leaves the keys where the next one belongs.
  await page.getByRole('button', { name: 'Imprimir lista' }).click()
  await page.locator('[aria-label="Buscar na lista de compras"]:focus').waitFor()
  await told('lista salva como')
})
