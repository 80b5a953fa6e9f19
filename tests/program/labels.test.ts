import { rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { nfeXml } from '../invoice-files'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
const file = join(tmpdir(), `nota-camisetas-${process.pid}.xml`)
const sizes = [
  { name: 'P', barcode: '7896412070013', arrived: 2 },
  { name: 'M', barcode: '7896412070020', arrived: 3 },
]

beforeAll(async () => {
  shop = await startShop()
  const variants = sizes.map(({ name, barcode }) => ({ name, barcode, price: 39.9, stock: 0 }))
  await shop.ask('products:save', { data: { name: 'Camiseta', price: 39.9, cost: 18, variants } })
  const issuer = { document: '98765432000198', name: 'Malharia do Vale Ltda' }
  const lines = sizes.map(({ name, barcode, arrived }) => ({
    ...{ code: name, name: `CAMISETA ${name}`, ean: barcode },
    ...{ unit: 'UN', quantity: arrived, price: 18 },
  }))
  writeFileSync(file, nfeXml({ number: '77', issuer, lines }))
  await shop.ask('fiscal:purchase:import', { filePath: file, financialMode: 'none' })
  await shop.page.reload()
})
afterAll(() => {
  rmSync(file, { force: true })
  return shop?.close()
})

test('goods arrive: each piece gets its label, on what is left of a sheet, and its code finds its size', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const told = (text: string) => page.getByText(text).first().waitFor()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const printer = page.getByLabel('Impressora instalada no Windows')
  const print = (labels: number) => page.getByRole('button', { name: `Imprimir ${labels} etiquetas` }).click()

  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/fornecedores?entrada=notas&nota=1'))
  await press('Etiquetas dos produtos')
  const amounts = page.locator('.label-studio tbody [inputmode]')
  const typed = () => amounts.evaluateAll(fields => fields.map(field => (field as HTMLInputElement).value))
  await amounts.first().waitFor()
  for (const key of ['4', 'Tab', '7']) await page.keyboard.press(key)
  expect(await typed()).toEqual(['4', '7'])
  await page.keyboard.press('Tab')
  // In passing: what was typed is not given up for it.
  await page.keyboard.press('Escape')
  await press('Voltar')
  await press('Uma por unidade em estoque')
  await page.keyboard.press('Control+1')
  await page.getByLabel('Começar com um modelo').selectOption('Folha A4 · 3 colunas · 63,5 × 38,1 mm')
  await press('Começar na etiqueta 20')

  // No printer: nothing of the sheet is used up.
  await printer.selectOption('Padrão do Windows')
  await print(5)
  await told('Nenhuma impressora encontrada.')
  await told('Continuar a cartela na etiqueta 20')
  await printer.selectOption('Bar (teste)')
  await print(5)
  await told('5 etiquetas enviadas para impressão. Próxima posição: 4.')

  const sheet = (await page.getByTitle('Prévia das etiquetas').getAttribute('srcdoc')) ?? ''
  const printed = [...sheet.matchAll(/<code>(\d+)/g)].map(([, code]) => code!)
  expect(printed).toEqual(sizes.flatMap(({ barcode, arrived }) => Array(arrived).fill(barcode)))
  for (const { name, barcode } of sizes)
    expect(await ask('pos:product-find', { query: barcode, exactOnly: true })).toMatchObject({
      ...{ selected_variant: { name }, effective_price: 39.9 },
    })

  // The next ones go on where these ended.
  await page.keyboard.press('Escape')
  await page.reload()
  await told('Continuar a cartela na etiqueta 4')

  // What labels look like is chosen anew; how far the sheet is used up stays as it is.
  await page.keyboard.press('Control+1')
  const model = page.getByLabel('Começar com um modelo')
  await model.selectOption('Bobina · 1 coluna · 50 × 30 mm')
  await page.getByText('Continuar a cartela').waitFor({ state: 'hidden' })
  await model.selectOption('Folha A4 · 3 colunas · 63,5 × 38,1 mm')
  await told('Continuar a cartela na etiqueta 4')
})
