import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { financeChanged } from '../ledger/changed'
import { assertNotHostManaged } from '../ledger/from-host'
import { purgeLedgerEntries } from './purge'

/** Deletes one entry for good. An installment of store credit goes with its debt, not from here. */
export function removeLedgerEntry(id: number): void {
  assertNotHostManaged([id])
  if (statement(state.db, 'SELECT 1 FROM credit_installments WHERE account_id = ?').get(id))
    throw new Error('Este cadastro está em uso por outros registros. Nada foi alterado.')
  state.db.transaction(purgeLedgerEntries).immediate([id])
  financeChanged('finance-ledger')
}
