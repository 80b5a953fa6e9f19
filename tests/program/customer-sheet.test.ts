import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  await shop.ask('db:insert', { table: 'customers', data: { name: 'Bia Souza', whatsapp: '11987654321' } })
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('a sheet is put right, says what it will do, and does it once', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const told = (text: string) => page.getByText(text).first().waitFor()
  const corner = page.locator('footer > .next')
  const choose = async (button: string, ...lines: string[]) => {
    // The corner chooses the customers' sheet; accounts have buttons of their own.
    await page.getByRole('button', { name: button }).last().click()
    const file = { name: 'clientes.csv', mimeType: 'text/csv', buffer: Buffer.from(lines.join('\n')) }
    await page.locator('input[type=file]').setInputFiles(file)
    await page.getByRole('button', { name: 'Abrir', exact: true }).click()
  }
  const openImport = async () => {
    await page.getByRole('button', { name: 'Importar, exportar e excluir' }).click()
    await page.getByRole('menuitem', { name: 'Importar', exact: true }).click()
  }
  const sheet = ['Celular;Nome', '(13) 99999-0000;Bia Souza', '(13) 99999-0000;Caio']

  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/clientes'))
  await told('Bia Souza')
  await openImport()
  await choose('Selecionar planilha', ...sheet, '11;')
  await told('Linha 4 sem nome')
  expect(await corner.isDisabled()).toBe(true)
  await page.getByRole('button', { name: 'Deixar de fora a linha 4' }).click()
  await told('Linha 4 fica de fora')
  expect(await corner.isEnabled()).toBe(true)
  await choose('Trocar arquivo', 'Nome;Anotado', 'Seu Antonio;50')
  await told('Coluna(s) não reconhecida(s): “Anotado”')
  await choose('Trocar arquivo', ...sheet)
  await told('Pronto para importar')
  await told('(13) 99999-0000')
  await page.keyboard.press('Control+Enter')
  await told('Importação concluída')
  await page.keyboard.press('Control+Enter')
  await told('Caio')

  await openImport()
  await choose('Selecionar planilha', ...sheet)
  await told('Nada muda')
  await page.keyboard.press('Escape')
})
