import { textOf } from '../../common/fields'
import { refreshCustomerCreditBalance } from '../credit/customer-balance'
import { followEntry } from '../credit/follow-entry'
import { accounts } from '../database/schema/finance'
import type { MasterKind, Source } from '../sync/people/master/travel'
import { purgeEntryReplica } from './purge/replica'
import { tombstones } from './purge/tombstones'

export const entrySource: Source = {
  section: 'accounts',
  table: accounts,
  most: 200_000,
  purged: () => tombstones('accounts'),
}

export const entryKind: MasterKind = {
  section: 'accounts',
  table: accounts,
  label: 'description',
  references: { customer_id: 'customers', supplier_id: 'suppliers' },
  ownLinks: ['purchase_id'],
  sharesTable: true,
  retiredBy: 'deleted_at',
  // Registers number their sales alike, so that debts of two people can be called the same.
  isOwn: 'EXISTS (SELECT 1 FROM credit_installments WHERE account_id = accounts.id)',
  signColumns: ['document_number', 'installment', 'description', 'due_date', 'type'],
  signs({ document_number, installment, description, due_date, type }) {
    const document = textOf(document_number)
    const kind = textOf(type) || 'payable'
    // "2/3" becomes "2/4" when a rest is put on another day.
    const [number = ''] = textOf(installment).split('/')
    return document
      ? [{ by: ['document', document, number, kind] }]
      : [{ by: ['entry', textOf(description).toLowerCase(), textOf(due_date), kind] }]
  },
  purge: purgeEntryReplica,
  followers: [
    { of: before => [before?.id], run: followEntry },
    // Whoever's entries changed, or are gone, owes something else in all.
    {
      of: (before, now) => [before?.customer_id, now.customer_id],
      run: customer => void refreshCustomerCreditBalance(customer),
    },
  ],
}
