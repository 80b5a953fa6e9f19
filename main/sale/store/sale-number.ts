import { createHash } from 'node:crypto'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'

/**
 * "V202607311234567042": the shop's date, the time and three digits of this register. Two registers that sell in the
 * same millisecond must not make one number: an equal number means the same sale to the other computers. "VR" is a sale
 * that was entered later, under the day on which it happened.
 */
export function nextSaleNumber(kind: 'V' | 'VR' = 'V', date = businessDate()): string {
  const day = date.replaceAll('-', '')
  const register = createHash('sha256').update(deviceFingerprint()).digest().readUInt32BE(0) % 1000
  const taken = statement(state.db, 'SELECT 1 FROM sales WHERE number = ?')
  for (let moment = Date.now() % 10_000_000; ; moment = (moment + 1) % 10_000_000) {
    const number = `${kind}${day}${String(moment).padStart(7, '0')}${String(register).padStart(3, '0')}`
    if (!taken.get(number)) return number
  }
}
