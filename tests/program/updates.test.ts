import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  process.env.QUORVO_TRY_UPDATE = '1'
  shop = await startShop()
  await shop.page.reload()
})
afterAll(() => shop?.close())

const button = (name: string) => shop.page.getByRole('button', { name, exact: true })

/** The program looks at once, and not after its first seconds. */
async function publish(release: string) {
  await fetch(`${shop.cloudUrl}/releases/${release}`, { method: 'POST' })
  await shop.ask('app:update:startup')
  await button('Atualização disponível').click()
}

test('the PIN is typed once, however long the new version takes to load', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await publish('9.0.0/slow')
  await button('Atualizar e reabrir').click()
  await page.keyboard.type(ownerPin)
  // Somebody looks for the version at this very moment.
  await shop.ask('app:update:startup')
  await page.keyboard.press('Enter')

  const dialog = page.getByRole('dialog')
  await dialog.getByText(/^Baixando a versão 9\.0\.0: \d+%$/).waitFor()
  expect(await dialog.getByRole('textbox').isDisabled()).toBe(true)
})

test('whoever puts the notice away types their PIN on', async () => {
  onTestFailed(() => shop.tell())
  await shop.restart()
  await publish('9.1.0')
  await button('Atualizar e reabrir').click()
  await shop.page.keyboard.press('Escape')
  await shop.page.keyboard.type(ownerPin.slice(0, 2))
  await button('Atualização disponível').click()
  await button('Fechar aviso').click()
  await shop.page.keyboard.type(ownerPin.slice(2))
  await shop.page.keyboard.press('Enter')
  await shop.page.getByRole('heading', { name: 'Visão geral' }).waitFor()
})
