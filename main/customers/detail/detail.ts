import { idOf } from '../../../common/fields'
import type { Consumption } from '../../../common/finance/consumption'
import { creditStatusRefresh } from '../../credit/status-refresh'
import type { accounts } from '../../database/schema/finance'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { listInternalConsumptions } from '../../finance/consumption/list'
import { unifiedFinance } from '../../finance/ledger/unified'
import { state } from '../../frame/state'
import { listCustomerReturnables } from '../../returns/containers/list'
import { listProductReturns } from '../../returns/goods/list'
import type { CustomerRow } from '../save'
import { debtsOf, debtTotals, receiptsOf } from './debts'
import { purchasesOf, purchaseTotals } from './purchases'
import { guardedReads } from './reads'
import type { CustomerDetail } from './types'

/** Everything that the shop knows about one customer, inactive and deleted ones included. */
export function customerDetail({ id }: { id?: unknown } = {}): CustomerDetail {
  unifiedFinance()
  const customerId = idOf(id)
  const stored = () => statement<CustomerRow>(state.db, 'SELECT * FROM customers WHERE id = ?').get(customerId)
  if (!stored()) throw new Error('Cliente não encontrado.')
  const { read, warnings } = guardedReads()
  read('atualização dos fiados', undefined, creditStatusRefresh)

  const purchases = purchasesOf(customerId, read)
  const receivables = read('contas a receber', [], () =>
    statement<RowOf<typeof accounts>>(
      state.db,
      "SELECT * FROM accounts WHERE type = 'receivable' AND customer_id = ? ORDER BY due_date DESC, id DESC LIMIT 500",
    ).all(customerId),
  )
  const totals = purchaseTotals(customerId, read)
  const debts = debtsOf(customerId, purchases, read)
  const creditPayments = receiptsOf(customerId, read)
  const owed = debtTotals(customerId, debts, creditPayments)
  const open = debts.filter(({ balance }) => balance > 0.009)
  const booklets = open.filter(({ booklet_enabled }) => booklet_enabled === 1)

  const returnables = read('vasilhames retornáveis', [], () => listCustomerReturnables({ customerId, limit: 500 }))
  const productReturns = read('devoluções do cliente', [], () => listProductReturns({ customerId, limit: 200 }))
  const pending = returnables.filter(({ status }) => status === 'pending' || status === 'partial')
  return {
    customer: {
      ...stored()!,
      debt_open: owed.open,
      debt_overdue: owed.overdue,
      debt_next_due: owed.nextDue,
      booklet_open_count: booklets.length,
      fiado_open_count: open.length - booklets.length,
    },
    sales: purchases.sales,
    receivables,
    debts,
    creditPayments,
    debtTotals: owed,
    totals,
    consumptions: consumptionsOf(customerId),
    returnables,
    productReturns,
    returnableTotals: {
      pending: pending.length,
      pendingQuantity: pending.reduce((sum, { quantity_remaining }) => sum + quantity_remaining, 0),
      returned: returnables.filter(({ status }) => status === 'returned').length,
    },
    partial: warnings.length > 0,
    dataWarnings: warnings,
  }
}

function consumptionsOf(customerId: number): Consumption[] {
  try {
    return listInternalConsumptions({ subjectType: 'customer', subjectId: customerId, limit: 500 })
  } catch {
    // Not everybody may see them, and who may not is not told about them.
    return []
  }
}
