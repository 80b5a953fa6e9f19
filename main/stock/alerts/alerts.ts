/*
 * Lists the low-stock alerts, marks one as seen, and puts goods into the stock from an alert. The
 * list is refreshed before it is answered, so it follows stock that moved in the meantime. A
 * replenishment commits the movement and its audit entry together; page cache, sync and alerts
 * come after that.
 */
import { idOf, numberOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { scheduleOperationalSync } from '../../changes/schedule'
import { stockAlerts } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { clearProductPages } from '../../sale/pos/page-cache'
import { shortText } from '../entry/lines'
import { goodsTarget } from '../goods-target'
import { moveGoods } from '../movement'
import {
  currentLowStockAlertRows,
  type LowStockAlertRow,
  lowStockAlertsEnabled,
  refreshLowStockAlerts,
} from './refresh'
import { globalLowStockThreshold } from './threshold'

export const listAlerts = () => ({
  alerts: refreshLowStockAlerts(),
  defaultThreshold: globalLowStockThreshold(),
  enabled: lowStockAlertsEnabled(),
})

type Alert = { id: number; product_id: number }

function alertById(id: unknown): Alert {
  const alert = statement<Alert>(state.db, 'SELECT id, product_id FROM stock_alerts WHERE id = ?').get(idOf(id))
  if (!alert) throw new Error('Alerta não encontrado.')
  return alert
}

/** Somebody knows of it: it stays quiet for as long as the product is low. */
export function markAlertSeen({ id }: { id: number }): { ok: true; alerts: LowStockAlertRow[] } {
  const stamp = now()
  updateRow(state.db, stockAlerts, alertById(id).id, {
    status: 'seen',
    seen_at: stamp,
    seen_by: state.currentOperator?.id ?? null,
    updated_at: stamp,
  })
  // Seen lasts only while the product is low: an alert that was marked after the goods came in is
  // resolved by this refresh.
  return { ok: true, alerts: refreshLowStockAlerts() }
}

export type Replenishment = { id: number; quantity: number | string; reason?: string }

/** Puts more of a product into the stock, straight from its alert. */
export function replenish({ id, quantity, reason }: Replenishment): {
  ok: true
  alerts: LowStockAlertRow[]
  product: ProductRow
} {
  const { product_id: productId } = alertById(id)
  const arrived = soundAmount(numberOf(quantity))
  if (arrived <= 0) throw new Error('Informe a quantidade reposta.')
  const { db } = state
  // The immediate transaction takes the write lock at once, so no other connection can change the
  // stock between the check and the movement.
  db.transaction(() => {
    // Called only for its refusal: a product with sizes throws here, because an alert doesn't say
    // which size arrived.
    goodsTarget(productId, null)
    const { before, after } = moveGoods(productId, arrived, {
      reason: shortText(reason) || 'Reposição manual',
      stamp: now(),
    })!
    soundAmount(after)
    audit(state.currentOperator?.id, 'stock.replenished', {
      productId,
      quantity: arrived,
      previous: before,
      next: after,
    })
  }).immediate()
  // Waits for the commit, so that pages read anew show the new stock.
  clearProductPages()
  scheduleOperationalSync('da reposição manual de estoque')
  // The goods are in: who is told of a failure puts them in once more.
  const alerts =
    quietly('Estoque reposto; avisos de estoque pendentes', refreshLowStockAlerts) ?? currentLowStockAlertRows()
  return { ok: true, alerts, product: productById(productId)! }
}
