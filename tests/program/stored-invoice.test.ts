import { rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { nfeXml } from '../invoice-files'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
const file = join(tmpdir(), `nota-${process.pid}.xml`)
const coffee = { name: 'Café', barcode: '7891000100103', price: 20, cost: 12 }

beforeAll(async () => {
  shop = await startShop()
  const line = { code: '1', name: 'CAFE 500G', ean: coffee.barcode, unit: 'UN', quantity: 10, price: 12 }
  const issuer = { document: '98765432000198', name: 'Torrefação do Vale Ltda' }
  writeFileSync(
    file,
    nfeXml({ number: '481', issuer, lines: [line, { code: '2', name: 'CHA 50G', unit: 'UN', quantity: 4, price: 3 }] }),
  )
  await shop.ask('products:save', { data: { ...coffee, stock: 0 } })
  await shop.ask('fiscal:purchase:import', { filePath: file, financialMode: 'none' })
  await shop.page.reload()
})
afterAll(() => {
  rmSync(file, { force: true })
  return shop?.close()
})

test('an invoice is put right in the evening and taken back the next day', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const told = (text: string) => page.getByText(text).first().waitFor()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const line = (name: string) => page.getByRole('button', { name }).and(page.locator('.line')).click()
  const stockOf = async (name: string) =>
    (await ask('db:list', { table: 'products' })).find(product => product.name === name)?.stock
  const leave = async (stock: number) =>
    ask('db:update', {
      table: 'products',
      id: (await ask('db:page', { table: 'products', search: coffee.name })).rows[0]!.id as number,
      data: { ...coffee, stock },
    })

  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/fornecedores?entrada=notas&nota=1'))
  await line('CHA 50G')
  await page.getByLabel('Descrição na nota').fill('Chá de erva-doce')
  await line('CAFE 500G')
  await page.getByLabel('Quantidade', { exact: true }).click()
  await page.keyboard.type('12')
  await press('Confirmar vínculo')
  await press('Confirmar atualização')
  // What was typed on the other line is still there.
  await told('1 alteração sem confirmar')
  expect(await stockOf('Café')).toBe(12)

  await page.keyboard.press('Control+Enter')
  await told('Conferir atualização da nota')
  await leave(11)
  await press('Confirmar atualização')
  await told('O estoque ou os vínculos mudaram.')
  await page.keyboard.press('Control+Enter')
  await press('Confirmar atualização')
  await told('Nota confirmada')
  expect(await stockOf('Café')).toBe(11)

  for (const key of ['Control+2', '9', 'Enter', '5']) await page.keyboard.press(key, { delay: 40 })
  await told('2 alterações sem confirmar')
  await press('Excluir e estornar')
  const reason = page.getByLabel('Motivo da exclusão / reimportação')
  await reason.fill('Mercadoria devolvida')
  await page.locator('[name="pin"]').fill('9999')
  await press('Excluir nota e seus lançamentos')
  await told('PIN do proprietário ou administrador inválido.')
  expect(await reason.inputValue()).toBe('Mercadoria devolvida')
  await page.locator('[name="pin"]').fill(ownerPin)
  await press('Excluir nota e seus lançamentos')
  await told('1 produto(s) ficaram com saldo negativo')
  await page.getByRole('dialog', { name: 'Nota removida' }).getByText('Café').waitFor()
  await press('Entendi')
  await told('Nenhuma nota encontrada')
})

test('a supplier is registered, corrected while another window does the same, and removed', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const suppliers = () => ask('db:list', { table: 'suppliers' })
  await page.evaluate(() => location.assign('#/fornecedores'))
  await page.getByRole('tab', { name: /Fornecedores/ }).click()
  await page.getByRole('button', { name: 'Novo fornecedor' }).click()
  // No hand is on the keys before the form is drawn.
  await page.getByRole('dialog').locator('input:focus').waitFor()
  await page.keyboard.type('Sítio Boa Vista')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Boa Vista Ltda')
  await page.getByLabel('WhatsApp', { exact: true }).fill('11 98888-7777')
  await page.keyboard.press('Control+Enter')
  await page.getByText('Fornecedor salvo').waitFor()
  const [{ id, ...stored }] = (await suppliers()) as [{ id: number }]
  expect(stored).toMatchObject({ name: 'Sítio Boa Vista', corporate_name: 'Boa Vista Ltda' })

  await page.evaluate(id => location.assign(`#/fornecedores?detail=${id}`), id)
  await page.getByRole('button', { name: 'Editar', exact: true }).click()
  await page.getByLabel('Categoria').fill('Hortaliças')
  await ask('db:update', { table: 'suppliers', id, data: { city: 'Ibiúna' } })
  await page.keyboard.press('Control+Enter')
  await page.getByText('Hortaliças').waitFor()
  expect((await suppliers())[0]).toMatchObject({ category: 'Hortaliças', city: 'Ibiúna', phone: '11 98888-7777' })

  await page.getByText('Sítio Boa Vista').click()
  await page.keyboard.press('Delete')
  await page.getByLabel('Motivo da remoção').fill('Fechou')
  await page.locator('[name="pin"]').fill(ownerPin)
  await page.keyboard.press('Enter')
  await page.getByText('1 fornecedor removido').waitFor()
  expect((await suppliers()).some(supplier => supplier.id === id)).toBe(false)
})
