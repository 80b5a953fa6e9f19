import { join } from 'node:path'
import exceljs from 'exceljs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin, at: '2026-03-10T12:00:00.000Z' })
})
afterEach(() => shop.close())

async function exported() {
  const path = join(shop.desktop.root, 'clientes.xlsx')
  shop.desktop.answers.push(path)
  const answer = await shop.invoke('customers:export')
  const workbook = await new exceljs.Workbook().xlsx.readFile(path)
  const [titles, ...rows] = workbook.getWorksheet('Clientes')!.getSheetValues().slice(1) as unknown[][]
  const records = rows.map(row => Object.fromEntries(titles!.slice(1).map((title, at) => [title, row[at + 1] ?? ''])))
  return { answer, path, records, workbook }
}

test('the sheet holds everybody with today’s debt, and texts stay texts', async () => {
  shop.db.exec(`
    INSERT INTO customers (id, name, document, phone, notes, store_credit_balance, active, deleted_at, created_at, updated_at) VALUES
      (1, 'ana', '00998224725', '', replace(hex(zeroblob(500000)), '0', 'x'), 12.5, 1, NULL, '', ''),
      (2, '=HYPERLINK("http://mal.test";"Bia")', '', '11987654321', 'nota', 0, 0, '2026-01-01', '', '');
    INSERT INTO sales (id, number, customer_id, subtotal, total, payment_method, created_at) VALUES (1, '1', 2, 9, 9, 'credit', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, source, agreement_installment_amount, agreement_total_installments, agreement_note, first_due_date, created_at, updated_at)
      VALUES (1, 1, 2, 'imported', 10, 3, 'Todo dia 5', '2026-04-05', '', '');
    INSERT INTO credit_installments (credit_sale_id, installment_number, due_date, amount, paid_amount, created_at, updated_at)
      VALUES (1, 1, '2026-04-05', 30, 0.3, '', '');
    INSERT INTO accounts (type, description, amount, due_date, customer_id, created_at, updated_at)
      VALUES ('receivable', 'Antiga', 5, '2026-03-01', 2, '', '')`)
  const { answer, path, records, workbook } = await exported()
  expect(answer).toEqual({ canceled: false, filePath: path, count: 2 })
  // Capitals before small letters, and "=" before both.
  expect(records).toMatchObject([
    {
      Codigo: 2,
      Nome: '=HYPERLINK("http://mal.test";"Bia")',
      WhatsApp: '11987654321',
      'Saldo devedor': 34.7,
      'Status da divida': 'Atrasada',
      'Proximo pagamento': '2026-04-05',
      'Valor da parcela': 10,
      'Total de parcelas': 3,
      'Acordo da divida': 'Todo dia 5',
      Ativo: 'Nao',
    },
    {
      Codigo: 1,
      'CPF CNPJ': '00998224725',
      'Saldo devedor': 0,
      'Credito do cliente': 12.5,
      'Status da divida': 'Sem divida',
      'Indicador contribuinte': 9,
      // More than a cell can hold.
      Observacoes: '',
      Ativo: 'Sim',
    },
  ])
  expect(workbook.getWorksheet('Como importar')!.rowCount).toBe(8)
})

test('without a file nothing is written, and without customers there are only titles', async () => {
  expect(await shop.invoke('customers:export')).toEqual({ canceled: true })
  const { answer, records } = await exported()
  expect(answer).toMatchObject({ count: 0 })
  expect(records).toEqual([])
})
