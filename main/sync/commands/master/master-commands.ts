import { financeChanged } from '../../../finance/ledger/changed'
import type { CommandHandlers } from '../command'
import { upsertAccount } from './account'
import { upsertCategory } from './category'
import { upsertCustomer, upsertSupplier } from './party'

const exchange = 'da alteração recebida pelo aplicativo Android'

/** Records and bills that somebody edits on the phone. Their ids are those of this computer. */
export const masterCommands: CommandHandlers = {
  'category.upsert': { run: upsertCategory, exchange },
  'customer.upsert': { run: upsertCustomer, exchange },
  'supplier.upsert': { run: upsertSupplier, exchange },
  'account.upsert': { run: upsertAccount, afterwards: () => void financeChanged('finance-account-remote'), exchange },
}
