/*
 * Describes the columns of the sheets behind the financial report: title, width, number format and
 * how a cell is got from its record. The lists write nothing themselves; report.ts hands them to
 * writeTable with the matching rows of the dashboard or the ledger. Values come over as they are,
 * except where a cell fills a gap, translates a code or computes something. The order in a list is
 * the order in the sheet, and the export test reads cells by that position.
 */
import type { FinanceDashboard } from '../../../../common/finance/dashboard'
import type { Account } from '../../../../common/finance/ledger'
import { roundCurrency } from '../../../../common/money'
import { agreedSurchargePercent } from '../../../../common/pricing/totals'
import { businessDate, businessTime } from '../../../frame/clock'
import { money, type SheetColumn, whole } from '../../../frame/workbook-table'

/** When it happened on the shop's clock. */
const shopTime = (moment: string) => `${businessDate(moment)} ${businessTime(moment)}`

/**
 * The row types are picked out of the dashboard's own arrays, so a field renamed there stops these
 * lists from compiling.
 */
type Columns<Row> = readonly SheetColumn<Row>[]

/**
 * The configured surcharge has no money format, since the mode beside it decides whether 10 means
 * an amount or a percentage. agreedSurchargePercent gets the whole sale. A sale with an empty
 * customer name is listed as Consumidor.
 */
export const saleColumns: Columns<FinanceDashboard['sales'][number]> = [
  { title: 'Venda', width: 16, cell: sale => sale.number },
  { title: 'Data', width: 12, cell: sale => sale.sale_date },
  { title: 'Hora', width: 10, cell: sale => sale.sale_time },
  { title: 'Cliente', width: 28, cell: sale => sale.customer_name || 'Consumidor' },
  { title: 'Operador', width: 22, cell: sale => sale.operator_name },
  { title: 'Pagamento', width: 22, cell: sale => sale.payment_method },
  { title: 'Bruto', width: 14, format: money, cell: sale => sale.gross },
  {
    title: 'Modo do acréscimo',
    width: 20,
    // Only 'fixed' is told apart: every other value, a missing one included, reads as Percentual.
    cell: sale => (sale.surcharge_mode === 'fixed' ? 'Valor fixo' : 'Percentual'),
  },
  { title: 'Valor configurado do acréscimo', width: 28, cell: sale => sale.surcharge_value },
  { title: 'Acréscimo %', width: 14, cell: agreedSurchargePercent },
  { title: 'Acréscimo', width: 16, format: money, cell: sale => sale.surcharge_amount },
  { title: 'Descontos', width: 14, format: money, cell: sale => sale.discount },
  { title: 'Total recebido', width: 18, format: money, cell: sale => sale.final_total },
  { title: 'Custo', width: 14, format: money, cell: sale => sale.product_cost },
  { title: 'Taxas', width: 14, format: money, cell: sale => sale.fees },
  { title: 'Impostos', width: 14, format: money, cell: sale => sale.taxes },
  { title: 'Lucro', width: 14, format: money, cell: sale => sale.profit },
]

/**
 * The net result is read from the row, not subtracted here, so a change to how it is reckoned
 * belongs in the dashboard.
 */
export const seriesColumns: Columns<FinanceDashboard['series'][number]> = [
  { title: 'Período', width: 16, cell: row => row.period_key },
  { title: 'Vendas', width: 12, format: whole, cell: row => row.sale_count },
  { title: 'Faturamento', width: 18, format: money, cell: row => row.gross },
  { title: 'Lucro antes despesas', width: 22, format: money, cell: row => row.sale_profit },
  { title: 'Despesas', width: 16, format: money, cell: row => row.expenses },
  { title: 'Resultado líquido', width: 20, format: money, cell: row => row.net },
]

/**
 * The paid value falls back to the amount of the account when it is 0 or missing: 0 paid of 80 is
 * listed as 80, while 30 of 80 stays 30.
 */
export const expenseColumns: Columns<FinanceDashboard['expenses'][number]> = [
  { title: 'Data', width: 12, cell: expense => expense.movement_date },
  { title: 'Descrição', width: 34, cell: expense => expense.description },
  { title: 'Categoria', width: 22, cell: expense => expense.category || 'Sem categoria' },
  { title: 'Favorecido', width: 28, cell: expense => expense.person },
  { title: 'Documento', width: 18, cell: expense => expense.document_number },
  { title: 'Forma de pagamento', width: 22, cell: expense => expense.payment_method },
  { title: 'Valor pago', width: 16, format: money, cell: expense => expense.paid_amount || expense.account_amount },
]

/**
 * created_at is a moment, so shopTime turns it into the shop's day and time; late in the evening
 * its UTC date may already be the next day. The last column ignores the movement and says on every
 * row that the amount is informative and not deducted from the profit again.
 */
export const drawerColumns: Columns<FinanceDashboard['cashMovements'][number]> = [
  { title: 'Data e hora', width: 21, cell: movement => shopTime(movement.created_at) },
  { title: 'Movimento', width: 18, cell: movement => movement.movement_type },
  { title: 'Finalidade', width: 28, cell: movement => movement.purpose_label },
  { title: 'O que foi gasto / detalhes', width: 44, cell: movement => movement.note },
  { title: 'Destino / favorecido', width: 28, cell: movement => movement.destination || 'Não informado' },
  { title: 'Forma', width: 22, cell: movement => movement.payment_method_label },
  { title: 'Operador do caixa', width: 24, cell: movement => movement.cash_operator },
  { title: 'Registrado por', width: 24, cell: movement => movement.created_by },
  { title: 'Caixa / computador', width: 28, cell: movement => movement.cash_label },
  { title: 'Valor', width: 16, format: money, cell: movement => movement.amount },
  { title: 'Impacto no lucro', width: 38, cell: () => 'Informativo — não descontado novamente' },
]

/**
 * Serves payables and receivables alike. Due day and status are written as stored, 'partial' for
 * instance.
 */
export const accountColumns: Columns<Account> = [
  { title: 'Vencimento', width: 13, cell: account => account.due_date },
  { title: 'Descrição', width: 34, cell: account => account.description },
  { title: 'Pessoa', width: 26, cell: account => account.person },
  { title: 'Categoria', width: 22, cell: account => account.category },
  { title: 'Documento', width: 18, cell: account => account.document_number },
  { title: 'Parcela', width: 10, cell: account => account.installment },
  { title: 'Status', width: 13, cell: account => account.status },
  { title: 'Valor', width: 15, format: money, cell: account => account.amount },
  { title: 'Valor baixado', width: 15, format: money, cell: account => account.paid_amount },
  { title: 'Pagamento', width: 22, cell: account => account.payment_method },
  { title: 'Conta/Banco', width: 20, cell: account => account.bank_account },
]

/**
 * The net value is the only one computed in this list. roundCurrency takes away what binary
 * subtraction leaves behind: 0.3 − 0.1 gives 0.19999999999999998.
 */
export const paymentColumns: Columns<FinanceDashboard['payments'][number]> = [
  { title: 'Forma de pagamento', width: 28, cell: payment => payment.name },
  { title: 'Vendas', width: 12, format: whole, cell: payment => payment.sale_count },
  { title: 'Valor bruto', width: 18, format: money, cell: payment => payment.amount },
  { title: 'Taxas', width: 16, format: money, cell: payment => payment.fees },
  { title: 'Valor líquido', width: 18, format: money, cell: payment => roundCurrency(payment.amount - payment.fees) },
]
