import { textOf } from '../../common/fields'
import { paymentMethods } from '../database/schema/sales'
import type { MasterKind, Source } from '../sync/people/master/travel'
import { hasPayments } from './methods'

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
  withOwn: (values, stored) => ({
    ...values,
    // Which PIX the till offers follows from how the company receives it, and the Host may have heard of that later.
    ...(stored.kind === 'pix' && { active: stored.active, quick_access: stored.quick_access }),
    ...(values.kind !== stored.kind &&
      hasPayments(Number(stored.id)) && { kind: stored.kind, affects_cash: stored.affects_cash }),
  }),
}
