import type { Fields } from '../../../../../common/fields'
import type { EntryChanges } from '../../../../../common/finance/changes'
import { isChanged } from '../../../../shell/kit/record/record'

const fields = [
  'type',
  'description',
  'person',
  'amount',
  'due_date',
  'category',
  'note',
  'customer_id',
  'supplier_id',
  'document_number',
  'installment',
  'payment_method',
  'bank_account',
  'recurrence',
] as const satisfies readonly (keyof EntryChanges)[]

/** What somebody changed, and nothing that was merely loaded: others may have changed that meanwhile. */
export const changesOf = (record: Fields, loaded: Fields): EntryChanges =>
  Object.fromEntries(
    fields.filter(field => isChanged(record[field], loaded[field])).map(field => [field, record[field]]),
  )
