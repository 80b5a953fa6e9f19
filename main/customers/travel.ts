import { textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { digitsOf } from '../../common/text'
import { customers } from '../database/schema/customers'
import { statement } from '../database/statements'
import { purgeCustomerReplica } from '../finance/purge/replica'
import { tombstones } from '../finance/purge/tombstones'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import type { MasterKind, Source } from '../sync/people/master/travel'

export const customerSource: Source = {
  section: 'customers',
  table: customers,
  most: 200_000,
  without: ['total_spent', 'purchase_count', 'last_purchase_at', 'credit_balance', 'synced_at'],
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
    const [document, email, phone] = [
      digitsOf(textOf(row.document)),
      textOf(row.email).toLowerCase(),
      textOf(row.phone),
    ]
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

/**
 * What a customer can spend with vouchers of this register: the Host's balance knows nothing of them. Those that this
 * computer sent while it was the Host itself are part of what its successor took over.
 */
const vouchersHere = (customerId: number): number =>
  statement<{ cents: number }>(
    state.db,
    `SELECT COALESCE(SUM(balance_cents), 0) AS cents FROM customer_credit_vouchers447
     WHERE customer_id = ? AND status = 'active' AND return_id > ?`,
  ).get(customerId, Number(getSetting('host_master_sent_voucher')) || 0)!.cents / 100
