/*
 * Writes the opening sheet of the financial report: a short head with the period, the filter and
 * the scope, then one row for each indicator. A table ties each Portuguese name to a field of the
 * dashboard's summary and a format, and writeSummary walks it from top to bottom.
 */
import type { FinanceDashboard, FinanceIndicators } from '../../../../common/finance/dashboard'
import type { WorkbookWriter } from '../../../frame/workbook-file'
import { money, whole } from '../../../frame/workbook-table'

/**
 * Excel shows a cell of this format times 100. The constant also marks which figures writeSummary
 * has to divide first.
 */
const percent = '0.00%'

/**
 * An entry without a format is shown as money.
 */
const indicators: readonly [name: string, field: keyof FinanceIndicators, format?: string][] = [
  ['Quantidade de vendas', 'sale_count', whole],
  ['Faturamento bruto', 'gross_sales'],
  ['Acréscimos cobrados', 'surcharges'],
  ['Descontos concedidos', 'discounts'],
  ['Total vendido', 'total_sales'],
  ['Custo dos produtos vendidos', 'product_cost'],
  ['Custos adicionais dos produtos', 'additional_product_costs'],
  ['Taxas de pagamento', 'payment_fees'],
  ['Impostos', 'taxes'],
  ['Receita líquida das vendas', 'net_revenue'],
  ['Despesas financeiras pagas', 'operating_expenses'],
  ['Despesas lançadas', 'managed_expenses'],
  ['Desperdícios', 'waste_total'],
  ['Outras receitas recebidas', 'other_income'],
  ['Sangrias registradas (informativo)', 'cash_withdrawals'],
  ['Suprimentos de caixa (informativo)', 'cash_supplies'],
  ['Quantidade de sangrias', 'cash_withdrawal_count', whole],
  ['Lucro líquido real', 'real_net_profit'],
  ['Margem líquida (%)', 'margin_percent', percent],
  ['Contas a receber em aberto', 'receivable_open'],
  ['Contas a pagar em aberto', 'payable_open'],
  ['A receber vencido', 'overdue_receivable'],
  ['A pagar vencido', 'overdue_payable'],
]

/** The first sheet: every figure of the period under its name. */
export function writeSummary(workbook: WorkbookWriter, { period, summary, dataScopeLabel }: FinanceDashboard): void {
  const sheet = workbook.addWorksheet('Resumo')
  sheet.columns = [{ width: 34 }, { width: 24 }]
  // These take rows 1 to 6, so the indicators begin in row 7; the export test counts on that.
  for (const row of [
    ['QUORVOONLINE — RELATÓRIO FINANCEIRO'],
    ['Período', `${period.dateFrom} a ${period.dateTo}`],
    ['Filtro', period.label],
    ['Abrangência', dataScopeLabel],
    [],
    ['Indicador', 'Valor'],
  ])
    sheet.addRow(row).commit()
  for (const [name, field, format = money] of indicators) {
    const value = summary[field] ?? 0
    // The margin arrives in percent: 12.5 is stored as 0.125 and reads 12.50%.
    const row = sheet.addRow([name, format === percent ? value / 100 : value])
    // Has to come before the commit, which hands the row over for writing.
    row.getCell(2).numFmt = format
    row.commit()
  }
  sheet.commit()
}
