import { byOperator, byOwner, onHost } from '../../access/guards'
import { parseFinanceWorkbook } from '../../finance/sheets/reading/workbook'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import {
  type AccountsFile,
  type AccountsPreview,
  type AccountsResult,
  accountsOfCustomers,
  assertMayImportAccounts,
  importAccounts,
  previewAccounts,
} from './accounts'
import { chooseSheet, importChosenFile } from './at-once'
import { type CustomerImportResult, importCustomerFile } from './import'
import { type CustomerSheetPreview, previewCustomers } from './preview'
import { createCustomerImportSession } from './session'
import { type CustomerSheet, readCustomerSheet, withLine } from './sheet'

/** What can be imported, by the title under which its file is chosen. */
const kinds = {
  customers: 'Selecionar clientes',
  receivable: 'Selecionar contas a receber',
  payable: 'Selecionar gastos / contas a pagar',
}
export type CustomerImportKind = keyof typeof kinds

const authorizeAny = byOwner(
  'alterar a importação de clientes e contas',
  onHost('A importação de clientes e contas', (_: CustomerImportKind) => {}),
)

type Content = AccountsFile | CustomerSheet
type Preview = AccountsPreview | CustomerSheetPreview

async function inspect(kind: CustomerImportKind, filePath: string): Promise<{ content: Content; preview: Preview }> {
  if (kind !== 'customers')
    return previewAccounts({ ...(await parseFinanceWorkbook(filePath, { all: kind })), combined: false })
  // Read as a register, a list of accounts would make credit of debts.
  const accounts = await accountsOfCustomers(filePath)
  if (accounts) {
    assertMayImportAccounts('Libere a permissão de importar financeiro para cadastrar clientes com dívidas.')
    return previewAccounts({ ...accounts, combined: true })
  }
  const sheet = await readCustomerSheet(filePath)
  if (!sheet.rows.some(({ values }) => values.name))
    throw new Error('Nenhum cliente reconhecido. Confira a coluna Nome/Razão social.')
  return { content: sheet, preview: await previewCustomers(sheet) }
}

const files = createCustomerImportSession({
  context: () => ({ db: state.db, operatorId: state.currentOperator?.id ?? null }),
  authorize(kind: CustomerImportKind) {
    authorizeAny(kind)
    if (kind !== 'customers') assertMayImportAccounts('Seu operador não tem permissão para importar financeiro.')
  },
  choose: kind => chooseSheet(kinds[kind]),
  inspect,
  async commit(
    { filePath, content, assertOwner },
    { restoreArchived }: { restoreArchived: boolean },
    onProgress,
  ): Promise<AccountsResult | CustomerImportResult> {
    if ('contacts' in content) return importAccounts(content, onProgress)
    return importCustomerFile(filePath, { rows: content.rows, restoreArchived, onProgress, assertOwner })
  },
})

/** The previews hold a company's customers. */
export const forgetCustomerImports = files.forget

function chooseImport({ kind }: { kind: CustomerImportKind }) {
  if (!Object.hasOwn(kinds, kind)) throw new Error('Tipo de planilha inválido.')
  return files.choose(kind)
}

/** Takes a line out of a sheet that was looked at, or back in. Of accounts only those go that could not be imported. */
const leaveOut = ({ token, line, isOut }: { token: string; line: number; isOut: boolean }) =>
  files.change(token, async content => {
    if ('contacts' in content)
      return previewAccounts({ ...content, rows: content.rows.filter(row => row.valid || row.sourceRow !== line) })
    const sheet = withLine(content, line, isOut)
    return { content: sheet, preview: await previewCustomers(sheet) }
  })

const commitImport = ({ token, restoreArchived }: { token: string; restoreArchived?: boolean }) =>
  files.commit(token, { restoreArchived: restoreArchived === true }, (processed, total) =>
    push('customers:import:progress', { token, processed, total }),
  )

export const customerImportChannels = byOperator({
  'customers:import:choose': chooseImport,
  'customers:import:leave-out': leaveOut,
  'customers:import:commit': commitImport,
  'customers:import': byOwner(
    'alterar a importação de clientes e dívidas',
    onHost('A importação de clientes e dívidas', importChosenFile),
  ),
})
