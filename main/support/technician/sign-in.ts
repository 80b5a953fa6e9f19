import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { getSetting, setSetting, setSettings, storedValue } from '../../frame/settings'
import { state } from '../../frame/state'
import type { TechnicianAccess } from './exchange'

/**
 * What a technician's access takes the place of, beside the token. Name, look and owner of a file are its company's own:
 * they stay, and so does what the technician was called to put right there.
 */
const replaced = ['api_url', 'api_route_mode', 'subscription_cache'] as const

/**
 * Signs the technician in to the company whose file is open. The company's own sign-in is put aside in the same file, so
 * that nothing of it can be given back to another one.
 */
export function signTechnicianIn(access: TechnicianAccess, token = access.token): void {
  state.db
    .transaction(() => {
      const before = Object.fromEntries(replaced.map(key => [key, storedValue(key)]))
      setSettings({
        maintenance_active: '1',
        maintenance_expires_at: access.expiresAt,
        maintenance_subscription: JSON.stringify(access.subscription),
        maintenance_tenant_id: access.tenantId,
        maintenance_tenant_name: access.tenantName,
        maintenance_previous_session: JSON.stringify(before),
        maintenance_previous_token: getSetting('auth_token'),
        api_url: access.server,
        api_route_mode: access.routeMode,
        auth_token: token,
      })
      // The plan decides what the program offers, and the company's privacy what leaves this computer.
      if (Object.keys(access.subscription).length) setSetting('subscription_cache', JSON.stringify(access.subscription))
      if (!getSetting('tenant_id')) nameCompany(access)
    })
    .immediate()
}

/** A file in which nobody was signed in yet. */
function nameCompany({ tenantId, tenantName }: TechnicianAccess): void {
  setSetting('tenant_id', tenantId)
  if (tenantName) setSettings({ company_name: tenantName, tenant_trade_name: tenantName })
}

/**
 * The company's own sign-in, as it was. A file that had none keeps the cloud that it now knows. Without a token that can
 * still be read, the company signs in anew.
 */
export function signTechnicianOut(): void {
  state.db
    .transaction(() => {
      const before = storedRecord(getSetting('maintenance_previous_session'))
      setSettings({
        ...Object.fromEntries(replaced.filter(key => key in before).map(key => [key, textOf(before[key])])),
        auth_token: getSetting('maintenance_previous_token'),
        maintenance_active: '',
        maintenance_expires_at: '',
        maintenance_subscription: '',
        maintenance_tenant_id: '',
        maintenance_tenant_name: '',
        maintenance_previous_session: '',
        maintenance_previous_token: '',
      })
    })
    .immediate()
}
