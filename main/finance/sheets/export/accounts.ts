/*
 * Exports ledger entries to an Excel workbook that is saved where the user chooses. The entries
 * are read once with the list's filters, then split by type and written in turns to one or two
 * sheets with the same columns. After saving, the export is noted in the audit, provided the
 * tenant is still the one it began with. The caller learns the file's name and the number of rows,
 * or that the user cancelled.
 */
import { basename, join } from 'node:path'
import { calendarDay } from '../../../../common/dates'
import type { LedgerEntry, LedgerFilter } from '../../../../common/finance/ledger'
import { roundCurrency } from '../../../../common/money'
import { businessDate } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { inTurns } from '../../../frame/turns'
import { saveWorkbook } from '../../../frame/workbook-file'
import { money, type SheetColumn, writeTable } from '../../../frame/workbook-table'
import { financeAudit } from '../../audit'
import { ledgerList } from '../../ledger/list'

/** A day without a time of its own, which no time zone moves to another. */
const dayCell = (day: string) => (day ? new Date(`${day}T12:00:00Z`) : null)

/** Payments are noted by the shop's day, or by their moment. */
const paymentDay = (paidAt: string | null) =>
  dayCell(paidAt?.endsWith('Z') ? businessDate(paidAt) : calendarDay(paidAt))

/**
 * Only these two states have words of their own; an entry in another state, a partly paid one
 * included, reads "Em aberto".
 */
const states: Partial<Record<string, string>> = { paid: 'Paga', cancelled: 'Cancelada' }

const date = 'dd/mm/yyyy'
/**
 * One set of columns serves both sheets, and their order here is the order in the file. Days are
 * given as dates and amounts as numbers, so that Excel can sort and add them.
 */
const columns: readonly SheetColumn<LedgerEntry>[] = [
  { title: 'Código', width: 10, cell: ({ id }) => id },
  { title: 'Tipo', width: 12, cell: ({ type }) => (type === 'receivable' ? 'Receber' : 'Pagar') },
  { title: 'Nome/Razão social', width: 30, cell: ({ person }) => person },
  { title: 'Descrição', width: 36, cell: ({ description }) => description },
  { title: 'Conta/Categoria', width: 24, cell: ({ category }) => category },
  { title: 'Parcela', width: 12, cell: ({ installment }) => installment },
  { title: 'Data vencimento', width: 16, format: date, cell: ({ due_date }) => dayCell(calendarDay(due_date)) },
  { title: 'Data pagamento', width: 16, format: date, cell: ({ paid_at }) => paymentDay(paid_at) },
  { title: 'Situação', width: 14, cell: ({ status }) => states[status] ?? 'Em aberto' },
  { title: 'Valor', width: 16, format: money, cell: ({ amount }) => amount },
  { title: 'Valor pago', width: 16, format: money, cell: ({ paid_amount }) => paid_amount },
  {
    title: 'Saldo atual',
    width: 16,
    format: money,
    // Rounding removes the tails of binary fractions: 0.3 less 0.1 gives 0.19999999999999998 and
    // is shown as 0.2. An entry paid beyond its amount shows 0, not a negative balance.
    cell: ({ amount, paid_amount }) => Math.max(0, roundCurrency(amount - paid_amount)),
  },
  { title: 'Documento', width: 20, cell: ({ document_number }) => document_number },
  { title: 'Forma de pagamento', width: 22, cell: ({ payment_method }) => payment_method },
  { title: 'Conta/Banco', width: 22, cell: ({ bank_account }) => bank_account },
  { title: 'Observação', width: 36, cell: ({ note }) => note },
]

type AccountsFilter = Pick<LedgerFilter, 'type' | 'status' | 'search' | 'dateFrom' | 'dateTo'>

/** Writes the entries that the list's filters mean into a spreadsheet, payables and receivables on sheets of their own. */
export async function exportAccounts({ type, status, search, dateFrom, dateTo }: AccountsFilter = {}) {
  // Read before the save dialog opens, so the sheets, the audit and the returned count speak of
  // the same rows, even if the ledger changes meanwhile.
  const { rows } = ledgerList({ type, status, search, dateFrom, dateTo, selection: true })
  // Must be taken before the wait below, as it is what the tenant is compared with afterwards.
  const context = tenantRequestContext()
  const saved = await saveWorkbook(
    {
      title: 'Exportar contas para Excel',
      path: join(state.desktop.folder('documents'), `QuorvoOnline-Contas-${businessDate()}.xlsx`),
      filterName: 'Planilha Excel',
    },
    workbook =>
      inTurns(
        (function* () {
          // A chosen type gives one sheet; without one there are two, payables first. A sheet
          // without entries is still made and gets the text for none.
          for (const kind of type ? [type] : (['payable', 'receivable'] as const))
            yield* writeTable(workbook, {
              name: kind === 'receivable' ? 'Contas a receber' : 'Contas a pagar',
              columns,
              rows: rows.filter(entry => entry.type === kind),
              none: ['Descrição', 'Nenhuma conta encontrada'],
              filters: true,
            })
        })(),
      ),
  )
  // Without a saved file there is nothing to note, so this returns before the audit.
  if (!saved) return { canceled: true as const }
  const fileName = basename(saved.filePath)
  // The tenant can change while the dialog is open or the file is being written. The audit entry
  // would then land with the wrong one, so it is left out, while the caller still hears of the
  // saved file.
  if (!tenantContextChanged(context))
    financeAudit('finance.accounts_exported', { type: type || 'all', rows: rows.length, fileName })
  return { canceled: false as const, fileName, rows: rows.length }
}
