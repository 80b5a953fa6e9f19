import { type Fields, textOf } from '../../../common/fields'
import { recoverHistoryInBackground } from '../../changes/schedule'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { hostHistory544 } from './store'
import { type ToldSale, toldSale } from './told'

/**
 * A sale of another register, for whoever shows or prints it: from the Host's copy, and from the cloud where that has none
 * yet. Where the register has been asked to do something, the cloud knows how that went.
 */
export async function saleElsewhere(uuid: string): Promise<ToldSale> {
  const history = hostHistory544()
  const copy = history.detail(getSetting('tenant_id'), uuid)
  if (copy) recoverHistoryInBackground('Histórico consolidado')
  if (copy && textOf((copy.sale as Fields).status) !== 'cancelled' && history.isAskedInVain(uuid))
    return { ...copy, last_action: { type: '', status: 'in vain', error: '' } }
  if (copy && !history.isAskedFor(uuid)) return copy
  const context = tenantRequestContext()
  const query = new URLSearchParams({ fingerprint: deviceFingerprint(), uuid })
  const asked = serverRequest(`/api/sync/company-sale-detail?${query}`, {
    timeout: copy ? 3000 : 10_000,
    retries: 0,
    cacheTtl: 0,
    priority: 'interactive',
  })
  const answer = copy ? await asked.catch((): Fields => ({})) : await asked
  assertTenantRequestContext(context)
  return copy ? { ...copy, last_action: answer.last_action } : toldSale(answer)
}
