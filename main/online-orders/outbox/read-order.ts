import type { Fields } from '../../../common/fields'
import { networkGone } from '../../frame/remote/network'
import { getSetting } from '../../frame/settings'
import { isCloudSilent } from '../../server/memory'
import { confirmed } from '../../server/outcome'
import { within } from '../../server/patience'
import { serverRequest } from '../../server/request'
import { cacheOnlineOrders } from '../inbox'
import { orderIn } from '../order'

export const once = { timeout: 6500, retries: 0, cacheTtl: 0 } as const

/** An order as the cloud has it at this moment: an answer that was on its way before the last step would mislead. */
export const readOrder = async (id: number): Promise<Fields> =>
  orderIn(confirmed(await serverRequest(`/api/storefront/orders/${id}?_fresh=${Date.now()}`, once)))

/** The same while a customer waits at the till: two seconds at most, and a cloud that says nothing changes nothing. */
export async function hearOfOrder(id: number): Promise<void> {
  if (!getSetting('auth_token') || networkGone()) return
  const heard = readOrder(id).then(
    order => void cacheOnlineOrders([order]),
    () => {},
  )
  await within(isCloudSilent() ? 500 : 2000, heard)
}
