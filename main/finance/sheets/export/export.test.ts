/*
 * Runs two spreadsheet exports against a fresh test shop and reads the saved file back with
 * exceljs. Each test queues a path as the answer to the save dialog, invokes the export and looks
 * at the sheets by name. The first export lists the ledger with real dates and Portuguese status
 * words. The second writes out the month's dashboard, so its figures are compared with what the
 * dashboard call returns for the same period.
 */
import { join } from 'node:path'
import exceljs from 'exceljs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'

let shop: Shop
// The clock stands at 31 July 2026, which makes July the month of the second test. The three
// payables are an overpaid bill, a partly paid one and a deleted one.
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T12:00:00.000Z' })
  shop.db.exec(`
    INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Luz', '', '');
    INSERT INTO accounts (type, description, person, amount, paid_amount, due_date, status, paid_at, supplier_id, deleted_at, created_at, updated_at) VALUES
      ('payable', '=1+1', 'Luz', 100, 120, '2026-07-10', 'paid', '2026-07-11T01:30:00.000Z', 1, '', '', ''),
      ('payable', 'Aluguel', 'Luz', 900, 300, '2026-07-05', 'partial', NULL, 1, '', '', ''),
      ('payable', 'Apagada', 'Luz', 7, 0, '2026-07-06', 'open', NULL, 1, '2026-07-07', '', '')`)
})
afterEach(() => shop.close())

const path = () => join(shop.desktop.root, 'financeiro.xlsx')

/** What was written: each sheet's rows, without its titles. */
async function written() {
  // exceljs counts rows and columns from 1, so index 0 is a hole in both: slice(2) drops it
  // together with the titles of row 1, and slice(1) drops it from each row.
  const workbook = await new exceljs.Workbook().xlsx.readFile(path())
  return Object.fromEntries(
    workbook.worksheets.map(sheet => [
      sheet.name,
      (sheet.getSheetValues() as unknown[][]).slice(2).map(row => row.slice(1)),
    ]),
  )
}

test('the ledger’s entries stand on a sheet for each kind, days as days and texts as texts', async () => {
  // With no answer queued, the dialog counts as canceled.
  expect(await shop.invoke('finance:accounts:export')).toEqual({ canceled: true })
  shop.desktop.answers.push(path())
  expect(await shop.invoke('finance:accounts:export')).toEqual({
    canceled: false,
    fileName: 'financeiro.xlsx',
    rows: 2,
  })
  const sheets = await written()
  expect(Object.keys(sheets)).toEqual(['Contas a pagar', 'Contas a receber'])
  expect(sheets['Contas a receber']).toEqual([['Nenhuma conta encontrada']])
  // Sorted by due day, the rent of the 5th comes before the bill of the 10th, which was inserted
  // first. The overpaid bill has 0 left, not 100 − 120 = −20.
  const [rent, light] = sheets['Contas a pagar']!
  expect(rent!.slice(3, 12)).toEqual([
    'Aluguel',
    undefined,
    undefined,
    new Date('2026-07-05T12:00:00Z'),
    undefined,
    'Em aberto',
    900,
    300,
    600,
  ])
  // Paid late in the evening of the 10th.
  expect([light![3], light![7], light![8], light![11]]).toEqual(['=1+1', new Date('2026-07-10T12:00:00Z'), 'Paga', 0])
  shop.desktop.answers.push(path())
  await shop.invoke('finance:accounts:export', { type: 'receivable' })
  expect(Object.keys(await written())).toEqual(['Contas a receber'])
})

test('the month’s file has the sums of the screen, and the bills that are due in it', async () => {
  shop.db.exec(`
    INSERT INTO sales (number, customer_name, subtotal, total, net_profit, status, payment_method, business_date, business_time, created_at)
      VALUES ('V1', '', 50, 50, 20, 'completed', 'Pix', '2026-07-15', '10:00:00', '2026-07-15T13:00:00.000Z'),
        ('V0', '', 80, 80, 30, 'completed', 'Pix', '2026-06-15', '10:00:00', '2026-06-15T13:00:00.000Z');
    INSERT INTO accounts (type, description, amount, due_date, created_at, updated_at)
      VALUES ('receivable', 'Agosto', 5, '2026-08-01', '', '')`)
  const { summary } = await shop.invoke('finance:dashboard', { period: 'month' })
  shop.desktop.answers.push(path())
  expect(await shop.invoke('finance:export-excel', { period: 'month' })).toEqual({
    ok: true,
    canceled: false,
    filePath: path(),
    fileName: 'financeiro.xlsx',
  })
  const sheets = await written()
  // Row 1 is gone already, so slice(4) begins at row 6, past the blank row 5 that would not make a
  // pair. The titles in row 6 become one more key, which toMatchObject ignores.
  const figures = Object.fromEntries(sheets.Resumo!.slice(4) as [string, number][])
  expect(figures).toMatchObject({
    'Quantidade de vendas': 1,
    'Faturamento bruto': summary.gross_sales,
    'Lucro líquido real': summary.real_net_profit,
    'Margem líquida (%)': summary.margin_percent / 100,
    'Contas a pagar em aberto': summary.payable_open,
  })
  // The open 600 is 900 less the 300 paid; neither the paid bill nor the deleted one adds to it.
  expect(summary).toMatchObject({ gross_sales: 50, payable_open: 600 })
  expect(sheets.Vendas!.map(row => row.slice(0, 4))).toEqual([['V1', '2026-07-15', '10:00:00', 'Consumidor']])
  // Unlike the ledger's export, this one keeps days and statuses as they are stored.
  expect(sheets['Contas a pagar']!.map(([day, text, , , , , status]) => [day, text, status])).toEqual([
    ['2026-07-05', 'Aluguel', 'partial'],
    ['2026-07-10', '=1+1', 'paid'],
  ])
  expect(sheets['Contas a receber']).toEqual([['Sem lançamentos no período']])
})
