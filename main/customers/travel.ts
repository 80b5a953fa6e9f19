import { documentOf } from '../../common/documents'
import { type Fields, numberOf, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { customers } from '../database/schema/customers'
import { statement } from '../database/statements'
import { purgeCustomerReplica } from '../finance/purge/replica'
import { tombstones } from '../finance/purge/tombstones'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import type { MasterKind, Source } from '../sync/people/master/travel'

/** What every register works out for itself. */
const own = ['total_spent', 'purchase_count', 'last_purchase_at', 'credit_balance', 'synced_at']

export const customerSource: Source = {
  section: 'customers',
  table: customers,
  most: 200_000,
  without: own,
  // A voucher is paid by its code, where it was issued: in the balance, too, it would be worth double at the next Host.
  read: (condition, ...values) =>
    statement<Fields>(
      state.db,
      `SELECT customers.*, ${vouchers('customers.id')} AS vouchers FROM customers WHERE ${condition}`,
    )
      .all(...values)
      .map(({ vouchers, ...row }) => ({
        ...row,
        store_credit_balance: roundCurrency(numberOf(row.store_credit_balance) - numberOf(vouchers)),
      })),
  madeOf: {
    watched: { customers: Object.keys(customers.columns).filter(column => !own.includes(column)) },
    // A voucher never changes without its customer's balance.
    rowsWith: () => [],
  },
  purged: () => tombstones('customers'),
}

export const customerKind: MasterKind = {
  section: 'customers',
  table: customers,
  label: 'name',
  references: { vendor_id: 'vendors' },
  sharesTable: true,
  signColumns: ['name', 'document', 'email', 'phone'],
  signs(row) {
    const [document, email, phone] = [documentOf(row.document), textOf(row.email).toLowerCase(), textOf(row.phone)]
    return [
      ...(document ? [{ by: ['document', document] }] : []),
      ...(email ? [{ by: ['email', email] }] : []),
      // Two people of one name, and nobody wrote down a number of either.
      { by: ['name', textOf(row.name).toLowerCase(), phone], unsure: phone === '' },
    ]
  },
  // Whoever owes something here.
  staysWithoutHost: 'credit_balance <> 0',
  withOwn: (values, { id }) =>
    typeof values.store_credit_balance === 'number'
      ? { ...values, store_credit_balance: roundCurrency(values.store_credit_balance + vouchersHere(Number(id))) }
      : values,
  purge: purgeCustomerReplica,
}

/** What a customer can spend with vouchers of this register, in reais. */
const vouchers = (customer: string, since = '0') =>
  `(SELECT COALESCE(SUM(balance_cents), 0) / 100.0 FROM customer_credit_vouchers447
    WHERE customer_id = ${customer} AND status = 'active' AND return_id > ${since})`

/**
 * The Host's balance knows nothing of them. Only those that this computer sent as its Host while older versions still did
 * so are part of what its successor took over.
 */
const vouchersHere = (customerId: number): number =>
  statement<number>(state.db, `SELECT ${vouchers('?', '?')}`)
    .pluck()
    .get(customerId, Number(getSetting('host_master_sent_voucher')) || 0)!
