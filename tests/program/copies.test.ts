import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
const cashierPin = '1590'

beforeAll(async () => {
  process.env.QUORVO_TRY_UPDATE = '1'
  shop = await startShop()
  await shop.ask('operator:save', { name: 'Juliana', username: 'juliana', role: 'cashier', pin: cashierPin })
  await shop.page.reload()
})
afterAll(() => shop?.close())

const button = (name: string | RegExp) => shop.page.getByRole('button', { name, exact: true })
const openSystem = () =>
  shop.page
    .getByRole('navigation', { name: 'Áreas das configurações' })
    .getByRole('button', { name: 'Sistema' })
    .click()
const said = (text: string | RegExp) => shop.page.getByText(text).first().waitFor()

test('copies of a silent cloud keep nobody waiting, and a wrong PIN takes nothing away', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.keyboard.press('Alt+8')
  await openSystem()
  await button('Criar backup agora').click()
  // The day's copy may be there already.
  await said(/^Backup local (e Cloud concluídos|atualizado)/)

  shop.setCloud(false)
  await page.keyboard.press('Alt+1')
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.keyboard.press('Alt+8')
  await openSystem()
  const [here, cloud] = [page.locator('.copies').first(), page.locator('.copies').last()]
  await here.getByRole('listitem').first().waitFor()
  expect(await cloud.getByRole('listitem').count()).toBe(0)
  shop.setCloud(true)
  await cloud.getByRole('listitem').first().waitFor()

  await here
    .getByRole('button', { name: /^Restaurar / })
    .first()
    .click()
  const part = (name: string) => page.getByRole('dialog').getByRole('checkbox', { name }).click()
  const restore = button('Restaurar seleção e reiniciar')
  await part('Clientes')
  await part('Clientes')
  expect(await restore.isDisabled()).toBe(true)
  await part('Clientes')
  await part('Financeiro')
  await page.locator('[name="pin"]').fill(cashierPin)
  await page.keyboard.press('Enter')
  await said('Este usuário não possui autorização administrativa.')
  expect(await page.getByRole('dialog').getByRole('checkbox', { checked: true }).count()).toBe(2)
  await page.keyboard.press('Escape')

  const copies = await here.getByRole('listitem').count()
  await here.getByRole('button', { name: 'Excluir somente este backup' }).first().click()
  await page.keyboard.type(cashierPin)
  await page.keyboard.press('Enter')
  await page.getByRole('alert').waitFor()
  expect(await here.getByRole('listitem').count()).toBe(copies)
  await page.keyboard.type(ownerPin)
  await page.keyboard.press('Enter')
  await expect.poll(() => here.getByRole('listitem').count()).toBe(copies - 1)
})

test('a new version that cannot be installed here leaves the till open, and stays away when it is put away', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.reload()
  await fetch(`${shop.cloudUrl}/releases/9.0.0`, { method: 'POST' })
  await shop.ask('app:update:check')
  await shop.ask('cash:open', { openingAmount: 100 })
  await page.keyboard.press('Alt+2')

  const notice = page.locator('.update-notice')
  await notice.getByRole('button').first().click()
  await button('Atualizar').click()
  await page.keyboard.type('15x90')
  await page.keyboard.press('Enter')
  await said('Somente o proprietário ou administrador pode atualizar o PDV.')
  await page.keyboard.type(ownerPin)
  await page.keyboard.press('Enter')
  await said('A instalação automática deste pacote está disponível somente no Windows.')

  await notice.getByRole('button').first().click()
  await button('Agora não').click()
  await expect.poll(() => notice.count()).toBe(0)
  await page.reload()
  await page.getByRole('searchbox').or(page.locator('.pos input')).first().waitFor()
  expect(await notice.count()).toBe(0)
})
