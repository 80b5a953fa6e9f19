import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import exceljs from 'exceljs'
import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  const { ask } = shop
  const { id } = await ask('products:save', { data: { name: 'Café', price: 20, cost: 12, stock: 9 } })
  await ask('cash:open', { openingAmount: 0 })
  await ask('sales:create', {
    requestId: 'report-1',
    items: [{ id, name: 'Café', price: 20, quantity: 2 }],
    payments: [{ methodCode: 'cash', amount: 40 }],
  } as never)
})
afterAll(() => shop?.close())

test('a written question is read, opened, and followed down to the sale', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.reload()
  // With a cash session open, the day begins at the till.
  await page.getByRole('button', { name: /^Receber/ }).waitFor()
  await page.evaluate(() => {
    location.hash = '#/relatorios'
  })
  const next = page.getByRole('button', { name: /^Visualizar relatório/ })
  const write = async (sentence: string) => {
    await page.getByLabel('Escreva seu relatório').fill(sentence)
    await page.keyboard.press('Enter')
  }

  await write('vendas das 22h às 2h')
  await page.getByText('Divida horários que atravessam a meia-noite em duas consultas.').waitFor()
  expect(await next.isDisabled()).toBe(true)

  // Whoever owes today or in a year is named, and no other question follows that.
  await write('quem me deve?')
  await page.getByRole('button', { name: 'Tudo', pressed: true }).waitFor()
  await page.keyboard.press('Control+Enter')
  await page.getByRole('dialog').getByText('ao todo').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: 'Visão geral' }).click()
  await page.locator('.question', { hasText: 'hoje' }).waitFor()
  await page.getByRole('tab', { name: 'Todos os relatórios' }).click()

  await write('vendas deste mês')
  await page.getByRole('button', { name: 'Mês', pressed: true }).waitFor()
  await page.keyboard.press('Control+Enter')
  const report = page.getByRole('dialog', { name: 'Vendas e lucratividade' })
  await report.locator('.total', { hasText: '40,00' }).waitFor()
  await report.getByRole('button', { name: 'Ver venda' }).click()
  await page
    .getByRole('dialog', { name: /^Venda/ })
    .getByText('Café')
    .waitFor()
})

test('an open report goes into a PDF and into a sheet', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const folder = mkdtempSync(join(tmpdir(), 'report-'))
  await page.evaluate(() => {
    location.hash = '#/relatorios'
  })
  await page.getByText('Vendas e lucratividade').first().click()
  const report = page.getByRole('dialog', { name: 'Vendas e lucratividade' })
  const save = async (key: string, title: string, name: string) => {
    await report.getByRole('button', { name: key, exact: true }).click()
    const dialog = page.getByRole('dialog', { name: title })
    await dialog.locator('input').fill(join(folder, name))
    await dialog.getByRole('button', { name: 'OK' }).click()
    await page.getByText(`: ${name}`).waitFor()
  }
  await report.getByRole('button', { name: /^Colunas/ }).click()
  await report.getByRole('group', { name: 'Colunas' }).getByText('Operador', { exact: true }).click()
  await page.keyboard.press('Escape')
  try {
    await save('PDF', 'Salvar relatório em PDF', 'vendas.pdf')
    expect(readFileSync(join(folder, 'vendas.pdf'), 'latin1')).toMatch(/^%PDF/)
    await save('Excel', 'Baixar planilha do relatório', 'vendas.xlsx')
    const workbook = await new exceljs.Workbook().xlsx.readFile(join(folder, 'vendas.xlsx'))
    const records = workbook.getWorksheet('Registros')!
    expect(records.getRow(1).values).not.toContain('Operador')
    expect(records.getRow(2).values).toContain(40)
  } finally {
    rmSync(folder, { recursive: true })
  }
})
