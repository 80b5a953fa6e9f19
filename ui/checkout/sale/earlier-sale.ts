import type { SaleCheckoutSnapshot, SaleResult } from '../../../common/selling/sale'
import { wasSent } from '../../pos/request-ids'
import { rendererApi } from '../../shell/client'
import { finishSale } from './after/finish-sale'
import { payloadFor } from './finalize'

/**
 * A sale whose storing was never confirmed may be there all the same. Before anybody pays once more, it is asked for: a
 * request without payments brings back what was stored, and can store nothing by itself. True when it was there; the
 * screen then shows what it did not hold.
 */
export async function foundEarlierSale(sale: SaleCheckoutSnapshot): Promise<boolean> {
  if (!wasSent(sale.requestId)) return false
  const payload = payloadFor(sale, [], null)
  // Refused for want of payments, as a sale that is not stored has to be.
  const stored = await rendererApi.invoke('sales:create', payload).catch(() => null)
  if (!stored) return false
  finishSale({ sale, stored: stored as SaleResult, payload, parked: false, active: true })
  return true
}
