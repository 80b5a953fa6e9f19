import { type Fields, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { saleParts } from '../../sale/parts'

/**
 * What sales of other registers mean for the records that this computer keeps for all of them. Each part of the program
 * hears its own, a sale at a time.
 */
export function* hearNews(sales: readonly Fields[]): Generator<void, void> {
  for (const sale of sales) {
    const told = recordOf(sale.payload)
    const register = textOf(sale.device_name) || textOf(sale.register_code)
    for (const part of saleParts) part.heard?.(told, register)
    yield
  }
}

/** Once for each version of this program: an older one may have stored sales whose news it didn't understand. */
export function* hearOlderNews(): Generator<void, void> {
  const { db, desktop } = state
  if (getSetting('host_news_heard_by') === desktop.version) return
  const next = statement<{ id: number; detail: string }>(
    db,
    'SELECT id, detail FROM host_history544 WHERE id > ? ORDER BY id LIMIT 1',
  )
  for (let sale = next.get(0); sale; sale = next.get(sale.id)) yield* hearNews([storedRecord(sale.detail)])
  setSetting('host_news_heard_by', desktop.version)
}
