import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('a weekly task is typed, and done by a press that came twice: the next one is there once', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/lembretes'))
  await page.getByText('Nenhum lembrete').waitFor()

  await press('Control+Enter')
  await page.locator('.modal input:focus').waitFor()
  for (const typed of ['Fornecedor de bebidas', '10/3/26', '1000', 'Toda']) {
    await page.keyboard.type(typed, { delay: 50 })
    await press('Enter')
  }
  await press('Control+Enter')
  const row = page.getByRole('row', { name: /Fornecedor de bebidas/ })
  await page.getByRole('cell', { name: '10/03/2026, 10:00' }).waitFor()

  await row.click()
  await page.getByRole('button', { name: /^Concluir/ }).dblclick()
  await page.getByRole('cell', { name: '17/03/2026, 10:00' }).waitFor()
  expect(await row.count()).toBe(2)
  expect((await ask('reminders:list', { includeCompleted: true })).map(({ active }) => active)).toEqual([1, 0])
})

test('a task that names a screen opens itself for whoever lacks that screen', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const dueAt = new Date(Date.now() + 86_400_000).toISOString()
  await ask('reminders:save', { title: 'Pagar o aluguel', dueAt, repeatRule: 'none', route: '/financeiro' })
  await ask('operator:save', {
    name: 'Juliana',
    username: 'juliana',
    pin: '1590',
    role: 'cashier',
    permissions: ['sell'],
  })
  await ask('operator:login', { pin: '1590' })
  await page.reload()
  await page.getByRole('button', { name: 'Avisos' }).click()
  await page.getByRole('button', { name: /Pagar o aluguel/ }).click()
  await page.getByRole('heading', { name: 'Pagar o aluguel' }).waitFor()
})
