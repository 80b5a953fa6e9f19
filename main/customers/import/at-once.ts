import { importRows } from '../../finance/sheets/import/import-rows'
import { state } from '../../frame/state'
import { accountsOfCustomers, assertMayImportAccounts, openIn } from './accounts'
import { importCustomerFile } from './import'

export async function chooseSheet(title: string): Promise<string | undefined> {
  const [filePath] = await state.desktop.chooseFiles({
    title,
    filters: [{ name: 'Planilhas', extensions: ['xlsx', 'xls', 'csv', 'tsv'] }],
  })
  return filePath
}

/** Imports a file in one step, without a look at what it will do. Only debts are asked about. */
export async function importChosenFile() {
  const { db, currentOperator } = state
  const assertOwner = () => {
    if (db !== state.db || currentOperator?.id !== state.currentOperator?.id)
      throw new Error('A empresa ou o operador mudou. Abra a importação novamente.')
  }
  const filePath = await chooseSheet('Importar ou atualizar clientes')
  if (!filePath) return { canceled: true as const }
  assertOwner()
  const accounts = await accountsOfCustomers(filePath)
  assertOwner()
  if (!accounts) return importCustomerFile(filePath, { assertOwner })

  assertMayImportAccounts('Libere a permissão de importar financeiro para ler esta planilha de dívidas.')
  const rows = accounts.rows.filter(({ person }) => person)
  const answer = await state.desktop.ask({
    type: 'question',
    title: 'Planilha de contas a receber reconhecida',
    message: `Foram reconhecidas ${rows.length} parcelas.`,
    detail:
      'Os clientes serão vinculados pelo nome único ou cadastrados. As dívidas aparecerão em Clientes, Financeiro e Fiado. Contas repetidas não serão duplicadas. Saldos antigos serão corrigidos somente quando não houver baixas registradas neste PDV.',
    buttons: ['Importar e vincular dívidas', 'Voltar'],
    cancel: 1,
  })
  if (answer !== 0) return { canceled: true as const }
  assertOwner()
  const counters = importRows(rows, { repair: true })
  return {
    canceled: false as const,
    created: counters.customersCreated,
    debtCreated: counters.imported,
    debtUpdated: counters.updated,
    debtTotal: openIn(rows),
    ...counters,
  }
}
