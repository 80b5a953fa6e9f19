import { idOf } from '../../../common/fields'
import { customerImportDateOnly } from '../../../common/import-dates'
import type { ObjectRow } from '../../catalog/import/reading/object-rows'
import { messageOf } from '../../frame/failure'
import { longestCell } from '../../frame/workbook-file'
import type { NotedBalance } from '../export/noted-balances'
import { amountIn, columnNames, type SheetValues, sheetColumns } from './columns'

/** What a row says that a customer owes. */
export type SheetDebt = {
  amount: number
  /** The row comes from the shop's own export, which tells all that is owed here already, whatever for. */
  isOwn: boolean
  nextDueDate: string
  totalInstallments: number
  paidInstallments: number
  installmentAmount: number
  note: string
}

export type Unread = { line: number; label: string; text: string }

/** A row of a sheet, read. Without a name it is nobody. */
export type SheetCustomer = {
  line: number
  values: SheetValues
  debt?: SheetDebt
  /** Whom the shop's own export wrote there, and with what balance; it decides only among several who it may be. */
  ownId: number
  noted?: NotedBalance
  /** Cells that could not be understood, and so say nothing. */
  unread: Unread[]
}

type Cells = Record<string, string>

const debtTitles = ['divida', 'debito', 'saldo devedor', 'valor em aberto', 'valor aberto', 'fiado', 'conta a receber']
const balanceTitles = ['saldo', 'saldo atual', 'saldo cliente', 'saldo financeiro']
const agreementTitles = {
  next: ['proximo pagamento', 'proxima parcela', 'vencimento', 'data pagamento', 'data do pagamento'],
  total: ['total de parcelas', 'quantidade parcelas', 'qtd parcelas', 'parcelas'],
  paid: ['parcelas pagas', 'parcela paga', 'pagas', 'parcela atual'],
  amount: ['valor parcela', 'valor da parcela', 'parcela valor'],
  note: ['acordo da divida', 'acordo', 'combinado', 'observacao divida'],
}

/** Reads the rows of a customer sheet. What no shop could mean ends it all, with the row's number. */
export function* readCustomers(
  rows: readonly ObjectRow[],
  noted?: ReadonlyMap<number, NotedBalance>,
): Generator<void, SheetCustomer[]> {
  const read = rowReader(Object.keys(rows[0]?.cells ?? {}), noted)
  const customers: SheetCustomer[] = []
  for (const row of rows) {
    try {
      customers.push(read(row))
    } catch (error) {
      throw new Error(`Linha ${row.line}: ${messageOf(error)}`)
    }
    yield
  }
  return customers
}

function rowReader(titles: readonly string[], noted?: ReadonlyMap<number, NotedBalance>) {
  const has = (title: string) => titles.includes(title)
  const present = (wanted: readonly string[]) => wanted.filter(has)
  // The shop's own export has both, and "Codigo" is then the number of the record, which is nobody's code elsewhere.
  const hasOwnIds = has('codigo externo') && has('codigo')
  const isOwn = has('saldo devedor') && has('credito do cliente')
  const columns = columnNames
    .filter(column => column !== 'store_credit_balance' || isOwn)
    .map(column => ({
      column,
      ...sheetColumns[column],
      titles: present(sheetColumns[column].titles).filter(title => title !== 'codigo' || !hasOwnIds),
    }))
  const debtColumns = present(debtTitles)
  const balanceColumns = isOwn ? [] : present(balanceTitles)

  return ({ line, cells }: ObjectRow): SheetCustomer => {
    const unread: Unread[] = []
    const amountOf = (names: readonly string[], label: string) => {
      const text = first(cells, names)
      const amount = text ? amountIn(text) : undefined
      if (text && amount === undefined) unread.push({ line, label, text })
      return amount
    }
    const values: SheetValues = {}
    for (const { column, label, titles, read } of columns) {
      const text = first(cells, titles)
      if (!text) continue
      if (text.length > longestCell)
        throw new Error(`o texto de “${label}” é longo demais. Encurte-o e escolha a planilha novamente.`)
      const value = read(text)
      if (value === undefined) unread.push({ line, label, text })
      else Object.assign(values, { [column]: value })
    }
    const customer: SheetCustomer = { line, values, ownId: hasOwnIds ? idOf(cells.codigo) : 0, unread }
    if (noted) customer.noted = noted.get(customer.ownId) ?? { debt: 0, credit: 0 }

    const owed = amountOf(debtColumns, 'Dívida')
    const balance = amountOf(balanceColumns, 'Saldo')
    if (owed === undefined && balance === undefined) return customer
    if (!isOwn) values.store_credit_balance = owed === undefined ? Math.max(0, balance!) : 0
    const amount = Math.abs(owed ?? Math.min(0, balance!))
    if (amount || !isOwn) customer.debt = { amount, isOwn, ...agreementOf(cells, values.notes ?? '') }
    return customer
  }
}

const first = (cells: Cells, titles: readonly string[]): string => {
  for (const title of titles) {
    const text = cells[title]!.trim()
    if (text) return text
  }
  return ''
}

function agreementOf(cells: Cells, notes: string): Omit<SheetDebt, 'amount' | 'isOwn'> {
  const said = (names: readonly string[]) =>
    first(
      cells,
      names.filter(name => name in cells),
    )
  const count = (names: readonly string[]) => Math.trunc(amountIn(said(names)) ?? 0)
  const totalInstallments = Math.min(240, Math.max(1, count(agreementTitles.total)))
  return {
    nextDueDate: customerImportDateOnly(said(agreementTitles.next)),
    totalInstallments,
    paidInstallments: Math.min(totalInstallments - 1, Math.max(0, count(agreementTitles.paid))),
    installmentAmount: Math.max(0, amountIn(said(agreementTitles.amount)) ?? 0),
    note: said(agreementTitles.note) || notes,
  }
}
