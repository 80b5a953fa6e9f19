/*
 * Saves the financial report of a period as an Excel file. The dashboard is computed first, and
 * its period decides which bills are fetched. Only then is a file asked for, and a generator
 * writes the sheets one after another while inTurns steps through it. Everything is read before
 * the first await, so the figures and the bills behind them come from the same moment.
 */
import { basename, join } from 'node:path'
import type { FinanceDashboard, FinancePeriodRequest } from '../../../../common/finance/dashboard'
import type { Account, EntryType } from '../../../../common/finance/ledger'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { inTurns } from '../../../frame/turns'
import { saveWorkbook, type WorkbookWriter } from '../../../frame/workbook-file'
import { writeTable } from '../../../frame/workbook-table'
import { publisher } from '../../../program/page/about'
import { financeDashboard } from '../../dashboard/dashboard'
import {
  accountColumns,
  drawerColumns,
  expenseColumns,
  paymentColumns,
  saleColumns,
  seriesColumns,
} from './report-columns'
import { writeSummary } from './summary'

/** Writes the figures of a period, as the screen shows them, and what is behind them into a spreadsheet. */
export async function exportFinance(request?: FinancePeriodRequest) {
  // The dates come from the computed period, not from the request, which may be left out or say
  // only 'month'.
  const dashboard = financeDashboard(request)
  const { dateFrom, dateTo } = dashboard.period
  const payables = accountsDue('payable', dateFrom, dateTo)
  const receivables = accountsDue('receivable', dateFrom, dateTo)
  const saved = await saveWorkbook(
    {
      title: 'Exportar financeiro para Excel',
      path: join(state.desktop.folder('documents'), `QuorvoOnline-Financeiro-${dateFrom}-a-${dateTo}.xlsx`),
    },
    workbook => {
      Object.assign(workbook, {
        title: 'Financeiro QuorvoOnline',
        subject: `Período ${dateFrom} a ${dateTo}`,
        creator: publisher.name,
        lastModifiedBy: publisher.name,
      })
      // Calling writeReport runs none of it yet; its body advances only as inTurns asks for the
      // next step.
      return inTurns(writeReport(workbook, dashboard, payables, receivables))
    },
  )
  if (!saved) return { canceled: true as const }
  state.desktop.showInFolder(saved.filePath)
  return { ok: true as const, canceled: false as const, filePath: saved.filePath, fileName: basename(saved.filePath) }
}

/**
 * Both ends count: for 1 to 31 July a bill due on the 31st is in, one due on 1 August is out.
 * Comparing texts works because the days are stored as YYYY-MM-DD. NULL and '' both mean not
 * deleted, paid and cancelled bills stay in, and the id settles the order within a day.
 */
const accountsDue = (type: EntryType, dateFrom: string, dateTo: string): Account[] =>
  statement<Account>(
    state.db,
    `SELECT * FROM accounts WHERE type = ? AND due_date BETWEEN ? AND ? AND COALESCE(deleted_at, '') = ''
     ORDER BY due_date, id`,
  ).all(type, dateFrom, dateTo)

/**
 * The order of the calls is the order of the sheets.
 */
function* writeReport(
  workbook: WorkbookWriter,
  dashboard: FinanceDashboard,
  payables: readonly Account[],
  receivables: readonly Account[],
) {
  writeSummary(workbook, dashboard)
  yield* writeTable(workbook, {
    name: 'Vendas',
    columns: saleColumns,
    rows: dashboard.sales,
    none: ['Venda', 'Sem vendas no período'],
    filters: true,
  })
  yield* writeTable(workbook, {
    name: 'Evolução',
    columns: seriesColumns,
    rows: dashboard.series,
    none: ['Período', 'Sem dados'],
  })
  yield* writeTable(workbook, {
    name: 'Despesas',
    columns: expenseColumns,
    rows: dashboard.expenses,
    none: ['Data', 'Sem despesas no período'],
  })
  yield* writeTable(workbook, {
    name: 'Sangrias e suprimentos',
    columns: drawerColumns,
    rows: dashboard.cashMovements,
    none: ['Data e hora', 'Sem sangrias ou suprimentos no período'],
    filters: true,
  })
  // Without the cast the pair would widen to string[], which does not fit the title and text that
  // writeTable expects.
  const due = { columns: accountColumns, none: ['Vencimento', 'Sem lançamentos no período'] as [string, string] }
  yield* writeTable(workbook, { name: 'Contas a pagar', rows: payables, ...due })
  yield* writeTable(workbook, { name: 'Contas a receber', rows: receivables, ...due })
  yield* writeTable(workbook, {
    name: 'Pagamentos',
    columns: paymentColumns,
    rows: dashboard.payments,
    none: ['Forma de pagamento', 'Sem dados'],
  })
}
