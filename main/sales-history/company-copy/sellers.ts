import { type Fields, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

/**
 * Whose sale it was, in this computer's words. Registers tell it by the Host's numbers, which a renamed person keeps; those
 * of a former Host mean others here, and only the names are left.
 */
export function sellersHere(sent: Fields): { vendor_id: number | null; operator_username: string } {
  const isNumbered = textOf(sent.hostDeviceId) !== '' && textOf(sent.hostDeviceId) === getSetting('cloud_device_id')
  const numbered = (sql: string, number: unknown) =>
    isNumbered && textOf(number) !== '' ? statement(state.db, sql).pluck().get(textOf(number)) : undefined
  return {
    vendor_id: vendorOf(sent, numbered('SELECT id FROM vendors WHERE id = ?', sent.vendorHostId)),
    operator_username: textOf(
      numbered('SELECT username FROM users WHERE id = ?', sent.operatorHostId) ?? sent.operatorUsername,
    ),
  }
}

/** Nobody is 0. Nothing is known of a register that doesn't tell it yet, or where the cloud leaves it out. */
function vendorOf({ vendorName, saleOrigin }: Fields, numbered: unknown): number | null {
  if (typeof numbered === 'number') return numbered
  if (vendorName === undefined) return saleOrigin === 'mobile' ? 0 : null
  const named = 'SELECT id FROM vendors WHERE pdv_fold(name) = pdv_fold(?) ORDER BY active DESC, id LIMIT 1'
  return (statement(state.db, named).pluck().get(textOf(vendorName)) as number | undefined) ?? 0
}
