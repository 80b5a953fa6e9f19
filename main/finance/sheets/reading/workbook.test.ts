import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import exceljs from 'exceljs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { memoryDesktop } from '../../../../desktop/memory/desktop'
import { state } from '../../../frame/state'
import { detectMapping } from './columns'
import { normalizeStatus, parseDate, parseMoney } from './values'
import { parseFinanceWorkbook, type WantedType } from './workbook'

const folder = mkdtempSync(join(tmpdir(), 'accounts-'))
const { desktop, machine } = memoryDesktop()
beforeAll(() => void Object.assign(state, { desktop, machine }))
afterAll(() => {
  desktop.dispose()
  rmSync(folder, { recursive: true })
})

function listOf(...lines: string[]): string {
  const path = join(folder, 'contas.csv')
  writeFileSync(path, lines.join('\n'))
  return path
}

test.each([
  ['R$ 7.850,40', 7850.4],
  ['7,850.40', 7850.4],
  ['150,5', 150.5],
  [',50', 0.5],
  ['8.765.430', 8765.43],
  ['7.850', 7.85],
  ['1 234,56', 1234.56],
  ['(50,00)', -50],
  ['R$ -10,00', -10],
  ['10,00-', -10],
  ['12,50 C', 12.5],
  ['2%', 0],
  ['isento', 0],
  ['', 0],
  [0.1 + 0.2, 0.1 + 0.2],
  ['1O0,00', Number.NaN],
  ['1,2,3', Number.NaN],
  ['3 x 50,00', Number.NaN],
])('reads %j as the amount %d', (cell, amount) => expect(parseMoney(cell)).toBe(amount))

test.each([
  ['2024-1-5', '2024-01-05'],
  ['5/1/2024 10:30', '2024-01-05'],
  ['05.01.24', '2024-01-05'],
  ['05/03/69', '2069-03-05'],
  ['05/03/70', '1970-03-05'],
  [45_296, '2024-01-05'],
  [10, ''],
  ['31/02/2024', ''],
  ['12/31/2024', ''],
  ['amanhã', ''],
])('reads %j as the day %j', (cell, day) => expect(parseDate(cell)).toBe(day))

test.each([
  ['Estornado', 100, 100, 'cancelled'],
  ['Pago', 20, 100, 'paid'],
  ['Em aberto', 100, 100, 'paid'],
  ['Parcialmente pago', 20, 100, 'open'],
  ['', 0, 100, 'open'],
])('an account that is %j with %d of %d paid is %s', (text, paid, amount, status) =>
  expect(normalizeStatus(text, paid, amount)).toBe(status),
)

test('titles are known by their best fit', () => {
  expect(detectMapping(['Nome/Razão Social', 'Vencimento', 'Valor Original', 'Saldo Atual'])).toEqual({
    mapping: { person: 0, dueDate: 1, originalAmount: 2, currentAmount: 3 },
    score: 16,
  })
  expect(detectMapping(['Situação', 'Estado', 'Código do cliente', 'Valor pago', 'Valor']).mapping).toMatchObject({
    status: 0,
    state: 1,
    externalCode: 2,
    paidAmount: 3,
    originalAmount: 4,
  })
  expect(detectMapping(['Data pagamento', 'Valor']).score).toBe(5)
})

test('another program’s workbook: its accounts, its people, and what is wrong', async () => {
  const workbook = new exceljs.Workbook()
  const people = workbook.addWorksheet('Fornecedores')
  people.addRows([
    ['Cadastro de fornecedores'],
    ['Código', 'Nome', 'CNPJ', 'Estado'],
    ['9', 'Atacadão', 998224740, 'São Paulo'],
  ])
  const list = workbook.addWorksheet('Contas a pagar')
  list.addRows([
    ['Relatório de contas'],
    [],
    [
      'Fornecedor',
      'CNPJ',
      'Vencimento',
      'Valor',
      'Juros',
      'Valor pago',
      'Saldo',
      'Estado',
      'Número documento',
      'Baixado em',
    ],
    ['Atacadão', '', new Date('2024-01-31'), 100, 0.02, 20, 80, 'Em aberto', 17, ''],
    ['Luz e Força', '11.222.333/0001-81', '05/02/2024', 100, 5, 0, 0, 'Pago', '18', new Date('2024-02-05')],
    [],
    ['', '', '', 250, '', '', '', '', '', ''],
    ['Padaria', '000.000.000-00', '31/02/2024', '1O0,00', '', '', '', '', '', ''],
  ])
  list.getCell('E4').numFmt = '0%'
  const path = join(folder, 'contas.xlsx')
  await workbook.xlsx.writeFile(path)

  const result = await parseFinanceWorkbook(path)
  expect(result).toMatchObject({
    fileName: 'contas.xlsx',
    sheetName: 'Contas a pagar',
    headerRow: 3,
    detectedMapping: { person: 'Fornecedor', dueDate: 'Vencimento', currentAmount: 'Saldo' },
    contacts: [{ name: 'Atacadão', kind: 'supplier', external_code: '9', document: '00998224740', state: 'SP' }],
    summary: { total: 4, contacts: 1, valid: 2, invalid: 2, payable: 4, receivable: 0, amount: 205 },
  })
  expect(result.rows).toMatchObject([
    {
      sourceRow: 4,
      type: 'payable',
      party: { name: 'Atacadão', number: '', state: '' },
      description: 'Atacadão',
      due_date: '2024-01-31',
      status: 'open',
      amount: 100,
      paid_amount: 20,
      paid_at: null,
      document_number: '17',
    },
    { due_date: '2024-02-05', status: 'paid', amount: 105, paid_amount: 0, paid_at: '2024-02-05T12:00:00' },
    { sourceRow: 7, description: 'Conta importada', warnings: ['Vencimento ausente ou inválido.'], valid: false },
    {
      sourceRow: 8,
      party: { document: '' },
      amount: 0,
      warnings: ['Vencimento ausente ou inválido.', 'Valor ausente ou inválido.'],
    },
  ])
})

test('whether accounts are paid or received says the operator, else the sheet', async () => {
  const typesOf = async (wanted?: WantedType) =>
    (await parseFinanceWorkbook(listOf('Tipo;Vencimento;Valor', 'Receber;1/1/24;5', ';1/1/24;5'), wanted)).rows.map(
      ({ type, warnings }) => [type, ...warnings],
    )
  expect(await typesOf({ all: 'payable' })).toEqual([['payable'], ['payable']])
  expect(await typesOf({ others: 'payable' })).toEqual([['receivable'], ['payable']])
  expect(await typesOf()).toEqual([['receivable'], ['', 'Escolha se esta planilha é de contas a pagar ou receber.']])
})

test.each([
  [
    'a column that says whether',
    ['Cliente;Valor;Vencimento;Pago', 'Ana;50;1/1/24;Sim', 'Bia;50;1/1/24;Não'],
    ['paid', 50],
    ['open', 50],
  ],
  [
    'what was paid so far',
    ['Cliente;Valor;Vencimento;Pago', 'Ana;50;1/1/24;50,00', 'Bia;50;1/1/24;20,00'],
    ['paid', 50],
    ['open', 50],
  ],
  [
    'what all installments still come to',
    ['Cliente;Valor da parcela;Vencimento;Total em aberto', 'Ana;50;1/1/24;350'],
    ['open', 350],
  ],
])('accounts with %s', async (_, lines, ...accounts) => {
  const { rows } = await parseFinanceWorkbook(listOf(...lines), { all: 'receivable' })
  expect(rows.map(({ status, amount }) => [status, amount])).toEqual(accounts)
})

test.each([
  ['without titles', ['Luz;05/01/2024;100', 'Água;06/01/2024;80'], 'Não encontrei uma tabela de contas.'],
  ['of payments alone', ['Data pagamento;Valor', '05/01/2024;100'], 'Não encontrei uma tabela de contas.'],
  [
    'with a quotation mark left open',
    ['Vencimento;Valor;Nota', `1/1/24;5;"${'x;1\n'.repeat(9000)}`],
    'Linha 2: há um texto',
  ],
  ['that is damaged', ['PK\u0003\u0004'], 'o arquivo está danificado'],
])('a sheet %s is refused in a sentence', async (_, lines, message) => {
  await expect(parseFinanceWorkbook(listOf(...lines))).rejects.toThrow(message)
})
