/*
 * Serves the two channels of the data cleanup: one counts what would go, the other wipes it. A
 * wipe first passes its checks, then makes a backup, then checks again what may have changed
 * meanwhile, and only then deletes, in one transaction that also writes the audit entry. Alerts
 * and screens are refreshed after the commit, so that a failure there cannot undo a finished wipe.
 * The deleting itself is left to the scope functions, among which clean chooses by action.
 */
import { type CleanupAction, type CleanupScope, cleanupPhrases, cleanupScopes } from '../../common/company/cleanup'
import { textOf } from '../../common/fields'
import { isExactOwnerAdminRole } from '../../common/people/roles'
import { type Approver, authorizeAdminPin } from '../access/authorize'
import { byOperator } from '../access/guards'
import { currentOperatorMaintainsComputer } from '../access/rights'
import { beforeCleanup, createLocalBackup } from '../backup/local-backup'
import { getCurrentOpenCashSession } from '../cash/sessions'
import { emitSyncedDataUpdated } from '../changes/data-updated'
import { assertHostMasterWrite } from '../computer/role'
import { audit } from '../frame/audit'
import { formatBusinessDateTime, now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { refreshLowStockAlerts } from '../stock/alerts/refresh'
import { dataCleanupPreview } from './preview'
import { withLinkIndexes } from './rows'
import {
  assertPeriod,
  cleanupCustomers,
  cleanupEverything,
  cleanupFiscalHistory,
  cleanupProducts,
  cleanupSalesBetween,
  cleanupSuppliers,
  type Period,
} from './scopes'

/**
 * The dates limit only the removal of sales, and the scopes count only for 'selected_data'. The
 * values are checked again at run time, since a type binds nobody at the other end of a channel.
 */
export type CleanupRequest = Period & {
  action: CleanupAction
  scopes?: readonly CleanupScope[]
  pin: string
  confirmation: string
}

/**
 * Asks about the operator at work, not about the PIN, which is a check of its own. The preview
 * needs this one alone.
 */
function dataCleanupPermission(): void {
  if (!currentOperatorMaintainsComputer())
    throw new Error('Somente proprietário ou administrador pode acessar a limpeza de dados.')
}

/**
 * A PIN good for 'settings' is not enough: the role behind it must also be exactly owner or
 * administrator. The approver returned is the one whom the audit entry names.
 */
function strictDataCleanupAdmin(pin: unknown): Approver {
  const approver = authorizeAdminPin(pin, 'settings')
  if (!isExactOwnerAdminRole(approver.role)) throw new Error('Use o PIN do proprietário ou de um administrador.')
  return approver
}

function assertCashClosed(): void {
  const session = getCurrentOpenCashSession()
  if (!session) return
  const place = session.register_code || session.device_name || 'caixa deste computador'
  const name = session.operator_name || session.operator_username || 'operador não informado'
  const since = session.opened_at ? formatBusinessDateTime(session.opened_at) : 'horário não informado'
  throw new Error(
    `Ainda existe uma sessão aberta em ${place}, operador ${name}, desde ${since}. Feche essa sessão na tela Caixa e tente novamente.`,
  )
}

/**
 * Filtering the known list instead of the request drops unknown names and duplicates and fixes the
 * order: ['x', 'sales', 'sales'] becomes ['sales']. Anything but an array gives no scopes.
 */
const chosenScopes = (scopes: unknown): CleanupScope[] => {
  const named = Array.isArray(scopes) ? scopes.map(textOf) : []
  return cleanupScopes.filter(scope => named.includes(scope))
}

/** Wipes a part of the company's data, after four checks and with a way back. */
async function executeDataCleanup(request: CleanupRequest) {
  dataCleanupPermission()
  const action = textOf(request.action) as CleanupAction
  // The cast above checks nothing. Only own keys count, so an inherited name such as 'toString' is
  // no action.
  if (!Object.hasOwn(cleanupPhrases, action)) throw new Error('Ação de limpeza inválida.')
  const phrase = cleanupPhrases[action]
  // The typed text is put in capitals before it is compared, so lower case passes too, but a
  // phrase in cleanupPhrases must itself be in capitals to be matched at all.
  if (textOf(request.confirmation).toLocaleUpperCase('pt-BR') !== phrase)
    throw new Error(`Digite exatamente ${phrase} para confirmar.`)
  const approver = strictDataCleanupAdmin(request.pin)
  assertCashClosed()
  const scopes = chosenScopes(request.scopes)
  if (action === 'selected_data' && !scopes.length) throw new Error('Marque pelo menos um grupo de dados para apagar.')
  if (action === 'sales_period' || (action === 'selected_data' && scopes.includes('sales'))) assertPeriod(request)
  if (action === 'all_customers' || (action === 'selected_data' && scopes.includes('customers')))
    assertHostMasterWrite('Os clientes')
  if (action === 'selected_data' && scopes.includes('suppliers')) assertHostMasterWrite('Os fornecedores')

  // The backup is awaited, and the company in context could be another one afterwards. It is noted
  // here and compared before anything is deleted.
  const company = tenantRequestContext()
  const { filePath: backupPath } = await createLocalBackup(`${beforeCleanup}-${action}`, false)
  assertTenantRequestContext(company)
  // While the copy was made, the till went on.
  assertCashClosed()

  // Taking the write lock at the start keeps other writers out from the first read on. An error
  // inside rolls back the deletions, the temporary indexes and the audit entry together.
  const done = state.db
    .transaction(() => {
      const result = withLinkIndexes(() => clean(action, scopes, request))
      const { startDate = '', endDate = '' } = request
      audit(approver.id, `data.cleanup.${action}`, { ...result, startDate, endDate, backupPath })
      return result
    })
    .immediate()

  // Each step has its own try, so the second still runs when the first fails.
  for (const follow of [refreshLowStockAlerts, () => emitSyncedDataUpdated({ source: 'data-cleanup' })]) {
    try {
      follow()
    } catch (error) {
      appendRuntimeLog(`Limpeza concluída; atualização pendente: ${messageOf(error)}`)
    }
  }
  push('data:cleanup-completed', { action, ...done, at: now() })
  return { ok: true as const, action, ...done, backupPath, preview: dataCleanupPreview(request) }
}

type Done = { count: number; detail: string; removed?: Partial<Record<CleanupScope, number>> }

function clean(action: CleanupAction, chosen: readonly CleanupScope[], { startDate = '', endDate = '' }: Period): Done {
  const scopes = {
    sales: () => cleanupSalesBetween(startDate, endDate),
    fiscal: cleanupFiscalHistory,
    products: cleanupProducts,
    customers: cleanupCustomers,
    suppliers: cleanupSuppliers,
  }
  switch (action) {
    case 'all_products':
      return {
        count: scopes.products(),
        detail: 'Produtos removidos do catálogo ativo; itens já vendidos mantêm a descrição histórica.',
      }
    case 'all_customers':
      return {
        count: scopes.customers(),
        detail:
          'Clientes retirados da busca e dados pessoais apagados; totais históricos das vendas foram preservados.',
      }
    case 'sales_period': {
      const count = scopes.sales()
      return { count, detail: `${count} venda(s) removida(s) do período informado.` }
    }
    case 'selected_data': {
      // The scopes run one after another in the order chosen. With 3 sales and 10 products,
      // removed is { sales: 3, products: 10 } and count is 13.
      const removed = Object.fromEntries(chosen.map(scope => [scope, scopes[scope]()]))
      const count = Object.values(removed).reduce((sum, one) => sum + one, 0)
      return { count, detail: `${count} registro(s) removido(s) dos grupos selecionados.`, removed }
    }
    case 'all_data': {
      // Counted before the wipe, because afterwards these numbers would be gone.
      const { products, customers, suppliers, sales, fiscalDocuments } = dataCleanupPreview()
      cleanupEverything()
      return {
        count: products + customers + suppliers + sales + fiscalDocuments,
        detail:
          'Dados operacionais e histórico fiscal apagados. Empresa, plano, certificado, credenciais fiscais, formas de pagamento e funcionários foram preservados.',
      }
    }
  }
}

export const cleanupChannels = byOperator({
  'data:cleanup-preview': (period?: Period) => {
    dataCleanupPermission()
    return dataCleanupPreview(period)
  },
  'data:cleanup-execute': executeDataCleanup,
})
