import { textOf } from '../../common/fields'
import { paymentMethods } from '../database/schema/sales'
import type { MasterKind, Source } from '../sync/people/master/travel'

export const methodSource: Source = { section: 'paymentMethods', table: paymentMethods, most: 500 }

export const methodKind: MasterKind = {
  section: 'paymentMethods',
  table: paymentMethods,
  label: 'name',
  unique: 'code',
  // Every shop takes money somehow.
  neverEmpty: true,
  signs: ({ code }) => [{ by: [textOf(code).toLowerCase()] }],
  signColumns: ['code'],
}
