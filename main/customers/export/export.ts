import { join } from 'node:path'
import { keepNotes } from '../../catalog/export/notes-page'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { statement } from '../../database/statements'
import { unifiedFinance } from '../../finance/ledger/unified'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { inTurns } from '../../frame/turns'
import { longestCell, saveWorkbook, type WorkbookWriter } from '../../frame/workbook-file'
import { owed } from '../list/debts'
import { customerColumns, type ExportedCustomer } from './columns'
import { noteBalances } from './noted-balances'

const guide = [
  ['IMPORTAÇÃO INTELIGENTE DE CLIENTES E DÍVIDAS'],
  [
    'Planilha flexível',
    'As colunas podem estar em qualquer ordem. O sistema procura automaticamente a linha dos títulos e reconhece nomes equivalentes.',
  ],
  [
    'Atualização sem duplicar',
    'Prioridade: código externo, CPF/CNPJ, telefone, e-mail e, por último, nome exato quando ele for único. Reimportar atualiza o cadastro e a dívida existente.',
  ],
  [
    'Saldo negativo',
    'Entra em Fiado como dívida importada, pelo valor total, sem juros. Exemplo: -300,00 vira dívida de R$ 300,00.',
  ],
  [
    'Saldo positivo',
    'Entra como crédito disponível do cliente. Não é transformado em dívida, exceto quando nenhum saldo da planilha é negativo: então são os valores que os clientes devem.',
  ],
  [
    'Acordo opcional',
    'Use Próximo pagamento, Valor da parcela, Total de parcelas, Parcelas pagas e Acordo da dívida. Tudo também pode ser ajustado no PDV.',
  ],
  [
    'Pagamento da dívida',
    'Aceita pagamento parcial e forma recebida. O operador escolhe se o recebimento também deve ser lançado no relatório de Vendas.',
  ],
  [
    'Colunas reconhecidas',
    'Nome/Cliente/Razão Social; Código; CPF/CNPJ; Telefone/Celular/WhatsApp; Email; Saldo/Dívida/Débito/Fiado; endereço completo; limite; status; observações.',
  ],
]

/** Every customer, inactive and deleted ones too, in a sheet that the import reads back. */
export async function exportCustomers() {
  unifiedFinance()
  const today = businessDate()
  creditStatusRefresh()
  const customers = exportedCustomers(today)
  const saved = await saveWorkbook(
    {
      title: 'Exportar clientes',
      path: join(state.desktop.folder('documents'), `QuorvoOnline-Clientes-${today}.xlsx`),
    },
    workbook => inTurns(writeCustomers(workbook, customers)),
  )
  if (saved) await keepNotes('clientes', saved.filePath)
  return saved
    ? { canceled: false as const, filePath: saved.filePath, count: customers.length }
    : { canceled: true as const }
}

const exportedCustomers = (today: string): ExportedCustomer[] =>
  statement<ExportedCustomer>(
    state.db,
    `SELECT c.*, COALESCE(debt.open, 0) AS debt_open, COALESCE(debt.overdue, 0) AS debt_overdue, debt.next_due,
       agreed.agreement_installment_amount, agreed.agreement_total_installments, agreed.agreement_paid_installments,
       agreed.agreement_note
     FROM customers c
     LEFT JOIN (SELECT customer_id, ROUND(SUM(remaining), 2) AS open, ROUND(SUM(remaining * overdue), 2) AS overdue,
         MIN(iif(kind = 'credit', NULLIF(due_date, ''), NULL)) AS next_due
       FROM (${owed('all')}) GROUP BY customer_id) debt ON debt.customer_id = c.id
     LEFT JOIN (SELECT customer_id, MAX(id) AS id FROM credit_sales
       WHERE source = 'imported' AND status <> 'cancelled' GROUP BY customer_id) latest ON latest.customer_id = c.id
     LEFT JOIN credit_sales agreed ON agreed.id = latest.id
     ORDER BY pdv_fold(c.name), c.id`,
  ).all({ today })

function* writeCustomers(workbook: WorkbookWriter, customers: readonly ExportedCustomer[]) {
  const sheet = workbook.addWorksheet('Clientes')
  sheet.columns = [...customerColumns, { width: 10 }].map(({ width }) => ({ width }))
  sheet.addRow(customerColumns.map(({ header }) => header)).commit()
  for (const customer of customers) {
    const cells = customerColumns.map(({ cell }) => cell(customer) ?? '')
    // A text stays a text, whatever it begins with. An empty cell changes nothing when it returns.
    sheet.addRow(cells.map(cell => (String(cell).length > longestCell ? '' : cell))).commit()
    yield
  }
  sheet.commit()
  const help = workbook.addWorksheet('Como importar')
  help.columns = [{ width: 28 }, { width: 120 }]
  for (const row of guide) help.addRow(row).commit()
  help.commit()
  yield* noteBalances(workbook, customers)
}
