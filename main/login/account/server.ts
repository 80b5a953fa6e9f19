import { assertCurrentOperatorOwnerAdmin } from '../../access/rights'
import { forgetCloudsWord, syncRemoteBranding } from '../../company/record/receive'
import { normalizeCloudBaseUrl, sameCloud } from '../../frame/cloud-address'
import { getSetting, setSetting } from '../../frame/settings'
import { probeCloudBase } from '../../server/session'
import { assertNoTechnician } from '../../support/technician/state'
import { forgetAccountSession } from './record'

export function testServer({ apiUrl }: { apiUrl: string }) {
  const address = normalizeCloudBaseUrl(apiUrl)
  if (!address) throw new Error('Informe a URL completa, começando com https://')
  return probeCloudBase(address)
}

/**
 * A cloud says who owns a company: somebody's own would say that they do. So as soon as there is an owner, nobody else
 * chooses another one.
 */
function assertMayMoveTo(address: string): void {
  assertNoTechnician()
  const ownerless = getSetting('first_admin_pin_pending') === '1'
  if (getSetting('api_url') && !sameCloud(address, getSetting('api_url')) && !ownerless)
    assertCurrentOperatorOwnerAdmin('trocar o servidor da empresa')
}

export async function configureServer({ apiUrl }: { apiUrl: string }) {
  const address = normalizeCloudBaseUrl(apiUrl)
  if (!address) throw new Error('Informe a URL completa do servidor')
  assertMayMoveTo(address)
  const health = await probeCloudBase(address)
  assertMayMoveTo(address)
  // Another cloud knows nothing of this one's sessions: who was signed in signs in again.
  if (!sameCloud(address, getSetting('api_url'))) forgetAccountSession()
  setSetting('api_url', address)
  forgetCloudsWord()
  syncRemoteBranding(health)
  return { ok: true as const, apiUrl: address, health }
}
