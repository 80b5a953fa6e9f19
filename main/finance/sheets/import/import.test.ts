/*
 * Takes sheets of bills through the whole import: a CSV file is written, chosen in the dialog,
 * shown as a preview and then stored by its token. The tests check the counters that come back and
 * read the tables with plain SQL. They cover whom a row is linked to, what a second import of the
 * same rows does, and when a preview is refused. Each test has a fresh shop and a clock it can
 * advance, so ids can be foreseen and expiry needs no waiting.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { EntryType } from '../../../../common/finance/ledger'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { setSetting } from '../../../frame/settings'
import type { FinanceSheetCommit } from './preview'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T12:00:00.000Z' })
})
afterEach(() => shop.close())

const all = (sql: string) => shop.db.prepare(sql).all()

/**
 * Writes the lines to contas.csv, replacing an earlier one, and queues it as the answer of the
 * open dialog, which is a list of paths. The throw also narrows the type, so callers can read the
 * token without a check.
 */
async function choose(lines: readonly string[], defaultType?: EntryType) {
  const path = join(shop.desktop.root, 'contas.csv')
  writeFileSync(path, lines.join('\n'))
  shop.desktop.answers.push([path])
  const preview = await shop.invoke('finance:spreadsheet:choose', { defaultType })
  if (preview.canceled) throw new Error('No file was chosen.')
  return preview
}
const commit = (request: FinanceSheetCommit) => shop.invoke('finance:spreadsheet:commit', request)
const importSheet = async (lines: readonly string[], how: Partial<FinanceSheetCommit> = {}) =>
  commit({ ...how, token: (await choose(lines, 'receivable')).token })

/**
 * Ana stands twice, with one CPF written in two ways and two installments of one debt. Caio is
 * paid without a day of payment, Consumidor Final names nobody in particular, and Atacadão is a
 * supplier and so a payable. The last row has an amount but neither name nor due date, which makes
 * it the one invalid row.
 */
const sheet = [
  'Cliente;CPF;Telefone;Vencimento;Valor;Situação;Parcela;Descrição;Tipo pessoa;Documento',
  'ana souza;529.982.247-25;1133334444;10/08/2026;100,00;Em aberto;1/2;Geladeira;;7',
  'Ana Souza;52998224725;;10/09/2026;100,00;Em aberto;2/2;Geladeira;;7',
  'Caio;;;05/01/2025;40,00;Pago;;Conserto;;8',
  'Consumidor Final;;;05/01/2026;10,00;;;;;9',
  'Atacadão;;;05/02/2026;300,00;;;Bonificação;Fornecedor;10',
  ';;;;650,00;;;;;',
]

test('two years of another program’s accounts enter with their people, and a second time nothing is added', async () => {
  // The name is spelled differently from the sheet's, so it is the CPF that leads to customer 7.
  shop.db.exec(`INSERT INTO customers (id, name, document, phone, city, created_at, updated_at)
    VALUES (7, 'Ana  Sousa', '529.982.247-25', '', 'Santos', '', '')`)
  const preview = await choose(sheet, 'receivable')
  expect(preview).toMatchObject({
    fileName: 'contas.csv',
    headerRow: 1,
    summary: { total: 6, valid: 5, invalid: 1, duplicates: 0 },
    previewRows: [{ person: 'ana souza', duplicate: false }, {}, {}, {}, {}, { valid: false }],
  })
  expect(all('SELECT * FROM accounts')).toEqual([])

  // The 6 rows are 5 stored and 1 rejected. Caio and Atacadão are created, Ana is known already,
  // and Consumidor Final is the entry left without a person.
  const counters = { duplicates: 0, updated: 0, rejected: 1, customersCreated: 1, suppliersCreated: 1, needsLink: 1 }
  expect(await commit({ token: preview.token })).toEqual({ ok: true, total: 6, imported: 5, ...counters })
  // The sheet fills in the missing phone, while the known name and city stay.
  expect(all('SELECT name, phone, city FROM customers')).toEqual([
    { name: 'Ana  Sousa', phone: '1133334444', city: 'Santos' },
    { name: 'Caio', phone: '', city: '' },
  ])
  const stored = all('SELECT * FROM accounts')
  // Both Geladeira rows share a group because customer and description are the same. Caio's row
  // has no installment and so no group.
  expect(stored).toMatchObject([
    { type: 'receivable', customer_id: 7, amount: 100, due_date: '2026-08-10', status: 'open', installment: '1/2' },
    { customer_id: 7, recurrence_group: (stored[0] as { recurrence_group: string }).recurrence_group },
    { customer_id: 8, status: 'paid', paid_amount: 40, paid_at: null, recurrence_group: '' },
    { customer_id: null, supplier_id: null, description: 'Consumidor Final' },
    { customer_id: null, supplier_id: 1 },
  ])
  expect(stored[0]).toMatchObject({ recurrence_group: expect.stringMatching(/^IMPORT-7-[\da-f]{20}$/) })
  // A successful commit uses up its token.
  await expect(commit({ token: preview.token })).rejects.toThrow('Esta prévia expirou. Escolha a planilha novamente.')

  // A day later a touched entry would get a new updated_at, so the comparison at the end also
  // shows that none was written to.
  shop.clock.advance(86_400_000)
  const again = await choose(sheet, 'receivable')
  // Made debts, what is known as a bill would be a new one.
  expect(again).toMatchObject({ summary: { duplicates: 5 }, duplicatesAs: { receivable: 4, payable: 1 } })
  const repeated = { imported: 0, duplicates: 5, updated: 0, customersCreated: 0, suppliersCreated: 0 }
  expect(await commit({ token: again.token, conflictMode: 'update_missing' })).toMatchObject(repeated)
  expect(all('SELECT * FROM accounts')).toEqual(stored)
})

test('rows that are left out stay out, and the operator says what the others are', async () => {
  const lines = ['Nome;Vencimento;Valor', 'Luz;1/8/2026;80', 'Água;2/8/2026;50', 'Gás;3/8/2026;30']
  const { token, summary } = await choose(lines)
  expect(summary).toMatchObject({ valid: 0, invalid: 3 })
  // Source rows are counted with the title line as 1, so 3 is Água, and the total counts only the
  // two rows left. partyType makes customers of people who would be suppliers on a payable.
  const done = await commit({ token, forceType: 'payable', partyType: 'customer', excludedSourceRows: [3] })
  expect(done).toMatchObject({ total: 2, imported: 2, customersCreated: 2, suppliersCreated: 0 })
  expect(all('SELECT type, person, customer_id FROM accounts')).toEqual([
    { type: 'payable', person: 'Luz', customer_id: 1 },
    { type: 'payable', person: 'Gás', customer_id: 2 },
  ])
})

test('a list of both kinds is of both, whatever tab it was opened on', async () => {
  const both = ['Tipo;Nome;Vencimento;Valor', 'Pagar;Luz;1/8/2026;80', 'Receber;Ana;1/8/2026;50', ';Água;1/8/2026;30']
  const preview = await choose(both, 'payable')
  // Água names no type and takes the tab's, payable, which makes two. With both kinds in the list
  // the preview proposes 'auto'; the Pagar row alone gives 'payable' below.
  expect(preview).toMatchObject({ forceType: 'auto', summary: { payable: 2, receivable: 1 } })
  const done = await commit({ token: preview.token, forceType: preview.forceType })
  expect(done).toMatchObject({ imported: 3, customersCreated: 1, suppliersCreated: 2 })
  expect(await choose(both.slice(0, 2), 'payable')).toMatchObject({ forceType: 'payable' })
})

type Person = { name: string; document?: string; external_code?: string; deleted_at?: string }
// Each case has the customers on file, then name, CPF and code as the sheet gives them, then the
// expected customer id. Ids follow the order of insertion: 1 is the first on file, people.length +
// 1 is one made by the import, and null leaves the bill without a person.
test.each<[string, Person[], string, number | null]>([
  ['the code', [{ name: 'Outra', external_code: '5' }], 'Ana;;5', 1],
  ['the name, accents and capitals aside', [{ name: 'ÁNA' }], 'Ana;;', 1],
  ['nobody of another document', [{ name: 'Ana', document: '11222333000181' }], 'Ana;52998224725;', 2],
  ['neither of two namesakes', [{ name: 'Ana' }, { name: 'ana' }], 'Ana;;', null],
  ['nobody who was deleted', [{ name: 'Ana', deleted_at: '2026' }], 'Ana;;', null],
  [
    'nobody whose code has another document',
    [{ name: 'Ana', external_code: '5', document: '11222333000181' }],
    'Ana;52998224725;5',
    null,
  ],
])('a row belongs to %s', async (_, people, line, id) => {
  for (const { name, document = '', external_code = '', deleted_at = null } of people)
    shop.db
      .prepare(
        "INSERT INTO customers (name, document, external_code, deleted_at, created_at, updated_at) VALUES (?, ?, ?, ?, '', '')",
      )
      .run(name, document, external_code, deleted_at)
  // The second row finds whom the first one made or completed.
  const done = await importSheet([
    'Nome;CPF;Código cliente;Vencimento;Valor',
    `${line};1/8/2026;1`,
    `${line};1/9/2026;1`,
  ])
  // At most one creation for two rows: the second has to reuse the customer of the first.
  expect(done).toMatchObject({ imported: 2, customersCreated: id === people.length + 1 ? 1 : 0 })
  expect(all('SELECT customer_id FROM accounts')).toEqual([{ customer_id: id }, { customer_id: id }])
})

test('what the sheet says of a payment is taken over only where nothing was paid here', async () => {
  const open = ['Nome;Vencimento;Valor;Valor pago', 'Ana;1/6/2026;10;0', 'Bia;1/6/2026;20;0', 'Caio;1/6/2026;30;0']
  await importSheet(open)
  // The entries have ids 1 to 3 in the order of the sheet: Ana gets a payment made here, Bia is
  // cancelled, and only Caio is untouched.
  shop.db.exec(`
    INSERT INTO account_payments (account_id, amount, payment_date, created_at) VALUES (1, 5, '', '');
    UPDATE accounts SET paid_amount = 5 WHERE id = 1;
    UPDATE accounts SET status = 'cancelled' WHERE id = 2`)
  // Repeats the amount as the paid value: 'Caio;1/6/2026;30;0' becomes 'Caio;1/6/2026;30;30'. The
  // title line has no digits and stays as it is.
  const paid = open.map(line => line.replace(/(\d+);0$/, '$1;$1'))
  expect(await importSheet(paid)).toMatchObject({ duplicates: 3, updated: 0 })
  // Taking over payments has to be asked for; the plain import before this only counted
  // duplicates.
  expect(await importSheet(paid, { conflictMode: 'update_missing' })).toMatchObject({ duplicates: 3, updated: 1 })
  expect(all('SELECT status, paid_amount FROM accounts')).toEqual([
    { status: 'open', paid_amount: 5 },
    { status: 'cancelled', paid_amount: 0 },
    { status: 'paid', paid_amount: 30 },
  ])
})

test('a failure stores nothing, and the preview can be tried again', async () => {
  const { token } = await choose(sheet, 'receivable')
  // The trigger strikes at the fifth bill, after four were inserted and customers were created, so
  // the rollback has something to undo.
  shop.db.exec(`CREATE TRIGGER full BEFORE INSERT ON accounts WHEN NEW.person = 'Atacadão'
    BEGIN SELECT RAISE(ABORT, 'disco cheio'); END`)
  await expect(commit({ token })).rejects.toThrow('disco cheio')
  expect([all('SELECT * FROM accounts'), all('SELECT * FROM customers')]).toEqual([[], []])
  shop.db.exec('DROP TRIGGER full')
  // The failed commit has not used up the token.
  expect(await commit({ token })).toMatchObject({ imported: 5 })
})

test('a preview belongs to its person, to half an hour and to the company’s main computer', async () => {
  expect(await shop.invoke('finance:spreadsheet:choose')).toEqual({ canceled: true })
  const { token } = await choose(sheet, 'receivable')
  shop.login(julianaPin)
  await expect(commit({ token })).rejects.toThrow('Seu funcionário não tem permissão para esta operação financeira.')
  shop.login(ritaPin)
  setSetting('device_role', 'terminal')
  await expect(commit({ token })).rejects.toThrow('A importação de contas são gerenciados pelo computador Host')
  await expect(choose(sheet, 'receivable')).rejects.toThrow('gerenciados pelo computador Host')
  setSetting('device_role', 'host')
  // One millisecond more than half an hour, which is 1,800,000 ms.
  shop.clock.advance(1_800_001)
  await expect(commit({ token })).rejects.toThrow('Esta prévia expirou. Escolha a planilha novamente.')
  expect(all('SELECT * FROM accounts')).toEqual([])
})
