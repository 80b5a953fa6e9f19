import { financeChanged } from '../../../finance/ledger/changed'
import type { CommandHandlers } from '../command'
import { upsertAccount } from './account'
import { upsertCategory } from './category'
import { upsertCustomer, upsertSupplier } from './party'

/** Records and bills that somebody edits on the phone. Their ids are those of this computer. */
export const masterCommands: CommandHandlers = {
  'category.upsert': { run: upsertCategory, exchange: 'phone' },
  'customer.upsert': { run: upsertCustomer, exchange: 'phone' },
  'supplier.upsert': { run: upsertSupplier, exchange: 'phone' },
  'account.upsert': {
    run: upsertAccount,
    afterwards: () => void financeChanged('finance-account-remote'),
    exchange: 'phone',
  },
}
