import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  process.env.QUORVO_TRY_UPDATE = '1'
  shop = await startShop()
  await shop.page.reload()
})
afterAll(() => shop?.close())

const publish = (release: string) => fetch(`${shop.cloudUrl}/releases/${release}`, { method: 'POST' })

test('the PIN is typed once, however long the new version takes to load', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await publish('9.0.0/slow')
  await shop.ask('app:update:startup')
  await button('Atualização disponível').click()
  await button('Atualizar e reabrir').click()
  await page.keyboard.type(ownerPin)
  // Somebody looks for the version at this very moment.
  await shop.ask('app:update:startup')
  await page.keyboard.press('Enter')

  const dialog = page.getByRole('dialog')
  await dialog.getByText(/^Baixando a versão 9\.0\.0: \d+%$/).waitFor()
  expect(await dialog.getByRole('textbox').isDisabled()).toBe(true)
})
