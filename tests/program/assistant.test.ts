import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  await shop.ask('products:save', {
    data: { name: 'Café Sabiá', price: 10, cost: 6, stock: 20, barcode: '7890000000017' },
  })
  await shop.ask('cash:open', { openingAmount: 0 })
  // Whether there is an assistant is asked again soon where the first answer got lost.
  await fetch(`${shop.cloudUrl}/assistant/cut`, { method: 'POST' })
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('a question is answered while the till goes on: what is scanned is sold, and what is asked is not lost', async () => {
  onTestFailed(() => shop.tell())
  const { page, cloudUrl } = shop
  const press = (key: string) => page.keyboard.press(key)
  // With an open register the day begins there.
  await page.getByText('Nenhum item ainda').waitFor()
  await page.getByRole('button', { name: 'Abrir assistente do PDV' }).click()
  const question = page.getByLabel('Sua pergunta')

  await question.pressSequentially('Como receber uma ')
  await press('F10')
  await page.keyboard.type('7890000000017')
  await press('Enter')
  await page.locator('.cart .line', { hasText: 'Café Sabiá' }).waitFor()
  expect(await question.inputValue()).toBe('Como receber uma ')

  await question.pressSequentially('parcela?')
  await fetch(`${cloudUrl}/assistant/cut`, { method: 'POST' })
  await press('Enter')
  await page.getByRole('alert').waitFor()
  expect(await question.inputValue()).toBe('Como receber uma parcela?')
  await press('Enter')
  await page.getByRole('button', { name: 'Abrir Fiados e carnês' }).click()
  await page.getByRole('heading', { name: 'Fiados / convênio' }).first().waitFor()
  expect(await question.count()).toBe(0)
})
