import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'
import { lookAt } from './until'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  const save = (data: Record<string, unknown>) => shop.ask('products:save', { data })
  const boxes = { fraction_sale_enabled: 1, package_quantity: 12, package_unit: 'UN', sale_package_unit: 'CX' }
  const supplier = (await shop.ask('db:insert', { table: 'suppliers', data: { name: 'Bebidas do Vale' } })) as {
    id: number
  }
  await save({ name: 'Café', sku: 'CAFE', price: 20, cost: 12, stock: 3 })
  await save({ name: 'Suco', price: 5, cost: 3, stock: 24, supplier_id: supplier.id, ...boxes })
  await save({ name: 'Camisa', price: 50, cost: 20, variants: [{ name: 'M', stock: 2 }] })
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('a delivery comes in while the till goes on selling', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const { keyboard } = page
  const told = (text: string) => page.getByText(text).first().waitFor()
  const card = (name: string) => page.getByRole('button', { name }).and(page.locator('[aria-pressed]')).first()

  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/produtos'))
  await page.getByRole('button', { name: 'Ferramentas do catálogo' }).click()
  await page.getByText('Entrada de estoque', { exact: true }).click()

  // A code that is read twice is two; Enter then leads to the quantity, and back.
  for (const pieces of ['1', '2']) {
    await keyboard.type('CAFE')
    await keyboard.press('Enter')
    await card('Café').getByText(pieces, { exact: true }).waitFor()
  }
  await keyboard.press('Enter')
  await keyboard.type('10')
  await keyboard.press('Enter')
  await page.locator('[aria-label="Pesquisar produto"]:focus').waitFor()
  // After a press on the shelf somebody types how many boxes there are.
  await card('Suco').click()
  await page.locator('[aria-label="CX fechadas"]:focus').waitFor()
  await keyboard.type('2')
  await told('Bebidas do Vale • compra')
  await card('Camisa').click()
  await page.getByText('Fornecedor, lote e datas').click()
  await page.getByPlaceholder('Nome do fornecedor').fill('Atacado São Jorge')
  await page.getByRole('button', { name: 'Aplicar aos 3' }).click()
  await keyboard.press('Control+Enter')
  await told('3 item(ns) para receber')

  const { rows } = await ask('db:page', { table: 'products', search: 'Suco' })
  await ask('stock:bulk-add', { entries: [{ productId: rows[0]!.id as number, quantity: 1 }] })
  const confirm = page.getByRole('button', { name: 'Confirmar e adicionar ao estoque' })
  // The second half of a double press confirms nothing.
  await lookAt(page)
  await confirm.click()
  const refusal = page.getByText('Suco: o estoque mudou durante a conferência.')
  await refusal.waitFor()
  await page.getByRole('button', { name: 'Voltar e ajustar' }).click()
  await page.getByRole('button', { name: 'Conferir quantidades' }).click()
  await confirm.waitFor()
  expect(await refusal.count()).toBe(0)
  await lookAt(page)
  await confirm.click()
  await told('3 produto(s) recebido(s)')

  const stocks = (await ask('db:list', { table: 'products' })).map(({ name, stock }) => [name, stock])
  expect(Object.fromEntries(stocks)).toEqual({ Café: 13, Suco: 49, Camisa: 3 })
})
