import { scheduleOperationalSync } from '../../changes/schedule'
import { bumpDataRevision } from '../../frame/data-revision'
import { quietly } from '../../frame/quietly'
import { refreshCustomerBalances } from './customer-balances'

/** After every change of the ledger, once it is stored. What fails here cannot take that back. */
export function financeChanged(reason = 'finance-ledger'): void {
  quietly('Saldos dos clientes', refreshCustomerBalances)
  bumpDataRevision(reason)
  scheduleOperationalSync('do financeiro integrado')
}
