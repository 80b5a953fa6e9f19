/*
 * Builds an Excel workbook of bills and debts whose dates all hang on the day passed in. Each
 * entry of the series is spread by billsOf into dated rows, which oldAccountsSheet sorts by due
 * date, numbers and formats. Whether a bill is paid, paid in part or open follows from its due
 * date alone. The rows are plain arrays, so titles, rows and column formats must keep the same
 * order.
 */
import exceljs from 'exceljs'
import { shiftDate } from '../../../common/dates'
import { roundCurrency } from '../../../common/money'

type Person = { kind: 'Cliente' | 'Fornecedor'; name: string; document?: string; phone?: string }

/** Customers and suppliers whom the shop knows, under names as another program spelt them, and some whom it doesn't. */
const people = {
  market: { kind: 'Fornecedor', name: 'ATACADO BOA MESA', phone: '(11) 3000-4411' },
  dairy: { kind: 'Fornecedor', name: 'Laticinios Boa Cria' },
  light: { kind: 'Fornecedor', name: 'Luz do Vale Energia', phone: '(11) 3000-9100' },
  landlord: { kind: 'Fornecedor', name: 'Imobiliária Pedra Branca', phone: '(11) 3000-9200' },
  beatriz: { kind: 'Cliente', name: 'Beatriz Nogueira Lima', document: '529.982.247-25' },
  antonio: { kind: 'Cliente', name: 'antonio ferreira' },
  marina: { kind: 'Cliente', name: 'Marina Tavares', phone: '(11) 99000-3311' },
  bakery: { kind: 'Cliente', name: 'Padaria Forno de Lenha', phone: '(11) 3000-9300' },
} satisfies Record<string, Person>

type Series = {
  of: Person
  description: string
  category: string
  amount: number
  /** Months before today of its first bill, how many there are, and the months between them. */
  from: number
  bills: number
  every: number
}

/**
 * A series reaches today when from equals (bills - 1) × every. The electricity does, with 22 = 11
 * × 2, and so its last bill is still to fall due; the rent stops two months short and is all paid.
 */
const series: readonly Series[] = [
  {
    of: people.landlord,
    description: 'Aluguel do depósito',
    category: 'Aluguel',
    amount: 650,
    from: 23,
    bills: 8,
    every: 3,
  },
  { of: people.light, description: 'Conta de luz', category: 'Energia', amount: 312.4, from: 22, bills: 12, every: 2 },
  {
    of: people.market,
    description: 'Compra de mercadorias',
    category: 'Mercadorias',
    amount: 1840.75,
    from: 20,
    bills: 5,
    every: 4,
  },
  {
    of: people.dairy,
    description: 'Leite e queijos',
    category: 'Mercadorias',
    amount: 420,
    from: 9,
    bills: 4,
    every: 3,
  },
  {
    of: people.beatriz,
    description: 'Festa de aniversário',
    category: 'Vendas a prazo',
    amount: 95,
    from: 3,
    bills: 4,
    every: 1,
  },
  {
    of: people.antonio,
    description: 'Caderneta',
    category: 'Vendas a prazo',
    amount: 62.3,
    from: 14,
    bills: 3,
    every: 6,
  },
  {
    of: people.marina,
    description: 'Cesta básica',
    category: 'Vendas a prazo',
    amount: 130,
    from: 2,
    bills: 3,
    every: 1,
  },
  {
    of: people.bakery,
    description: 'Farinha e fermento',
    category: 'Vendas a prazo',
    amount: 288.9,
    from: 11,
    bills: 3,
    every: 5,
  },
]

/**
 * Fifteen titles for the fifteen values that billsOf returns, in the same order. A column put in
 * between also shifts index 9 of the sort and the column numbers of the formats.
 */
const titles = [
  'Código',
  'Tipo',
  'Tipo cadastro',
  'Nome/Razão social',
  'CPF/CNPJ',
  'Telefone',
  'Descrição',
  'Categoria',
  'Parcela',
  'Data de vencimento',
  'Data de pagamento',
  'Situação',
  'Valor',
  'Valor pago',
  'Saldo',
]

/** Two years of bills and debts, as a program that the shop used before exports them. */
export async function oldAccountsSheet(today: string): Promise<Buffer> {
  const workbook = new exceljs.Workbook()
  const sheet = workbook.addWorksheet('Contas')
  // Three lines stand above the titles, the third of them empty, so the bills begin in row 5.
  sheet.addRows([['Relatório de contas'], [`Emitido em ${today.split('-').reverse().join('/')}`], [], titles])
  // The codes are given after sorting, so they rise with the due date from 5001 on; they take the
  // place of the 0 with which each row begins.
  sheet.addRows(
    series
      .flatMap(one => billsOf(one, today))
      .sort((one, other) => Number(one[9]) - Number(other[9]))
      .map((bill, at) => [5001 + at, ...bill.slice(1)]),
  )
  // These numbers count from 1, while the index in the loop over the columns counts from 0: there
  // 3 and 6 are name and description.
  for (const column of [10, 11]) sheet.getColumn(column).numFmt = 'dd/mm/yyyy'
  for (const column of [13, 14, 15]) sheet.getColumn(column).numFmt = '#,##0.00'
  sheet.columns.forEach((column, at) => {
    column.width = at === 3 || at === 6 ? 28 : 16
  })
  return Buffer.from(await workbook.xlsx.writeBuffer())
}

/** What fell due long ago was paid, of the last one a part. */
function billsOf({ of, description, category, amount, from, bills, every }: Series, today: string) {
  return Array.from({ length: bills }, (_, at) => {
    // A month counts as 30.4 days, and the 7 moves everything a week ahead. With from 3 and every
    // 1, the four bills fall due 84, 54 and 23 days ago and in 7 days.
    const due = shiftDate(today, 7 - Math.round((from - at * every) * 30.4))
    // Dates written year first compare correctly as text. One due exactly 45 days ago is not paid
    // in full, and one due today has nothing paid yet.
    const isPaid = due < shiftDate(today, -45)
    const isPart = !isPaid && due < today
    // In the series of 95, the bill of 23 days ago has 23.75 paid and 71.25 left. It keeps the
    // status "Em aberto" all the same.
    const paid = isPaid ? amount : isPart ? roundCurrency(amount / 4) : 0
    return [
      0,
      of.kind === 'Cliente' ? 'Receber' : 'Pagar',
      of.kind,
      of.name,
      of.document,
      of.phone,
      description,
      category,
      `${at + 1}/${bills}`,
      new Date(due),
      isPaid ? new Date(shiftDate(due, -1)) : undefined,
      isPaid ? 'Pago' : 'Em aberto',
      amount,
      paid,
      roundCurrency(amount - paid),
    ]
  })
}
