import { byOwner, onHost } from '../../access/guards'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { importCustomerFile } from './import'
import { previewCustomers } from './preview'
import { createCustomerImportSession } from './session'
import { readCustomerSheet } from './sheet'

/** What can be imported, by the title under which its file is chosen. */
const kinds = {
  // TODO(finance): 'receivable' and 'payable', sheets of accounts.
  customers: 'Selecionar clientes',
}
export type CustomerImportKind = keyof typeof kinds

const chooseSheet = async (title: string): Promise<string | undefined> => {
  const [filePath] = await state.desktop.chooseFiles({
    title,
    filters: [{ name: 'Planilhas', extensions: ['xlsx', 'xls', 'csv', 'tsv'] }],
  })
  return filePath
}

const owner = () => ({ db: state.db, operatorId: state.currentOperator?.id ?? null })

const files = createCustomerImportSession({
  context: owner,
  authorize: byOwner(
    'alterar a importação de clientes e contas',
    onHost('A importação de clientes e contas', (_: CustomerImportKind) => {}),
  ),
  choose: kind => chooseSheet(kinds[kind]),
  async inspect(_, filePath) {
    const sheet = await readCustomerSheet(filePath)
    if (!sheet.rows.some(({ values }) => values.name))
      throw new Error('Nenhum cliente reconhecido. Confira a coluna Nome/Razão social.')
    return { rows: sheet.rows, preview: await previewCustomers(sheet) }
  },
  commit: ({ filePath, rows, assertOwner }, { restoreArchived }: { restoreArchived: boolean }, onProgress) =>
    importCustomerFile(filePath, { rows, restoreArchived, onProgress, assertOwner }),
})

/** The previews hold a company's customers. */
export const forgetCustomerImports = files.forget

function chooseImport({ kind }: { kind: CustomerImportKind }) {
  if (!Object.hasOwn(kinds, kind)) throw new Error('Tipo de planilha inválido.')
  return files.choose(kind)
}

const commitImport = ({ token, restoreArchived }: { token: string; restoreArchived?: boolean }) =>
  files.commit(token, { restoreArchived: restoreArchived === true }, (processed, total) =>
    push('customers:import:progress', { token, processed, total }),
  )

/** The same in one step, without a look at what it will do. */
async function importChosenFile() {
  const { db, operatorId } = owner()
  const assertOwner = () => {
    if (db !== owner().db || operatorId !== owner().operatorId)
      throw new Error('A empresa ou o operador mudou. Abra a importação novamente.')
  }
  const filePath = await chooseSheet('Importar ou atualizar clientes')
  if (!filePath) return { canceled: true as const }
  assertOwner()
  return importCustomerFile(filePath, { assertOwner })
}

export const customerImportChannels = {
  'customers:import:choose': chooseImport,
  'customers:import:commit': commitImport,
  'customers:import': byOwner(
    'alterar a importação de clientes e dívidas',
    onHost('A importação de clientes e dívidas', importChosenFile),
  ),
}
