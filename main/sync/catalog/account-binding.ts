import { getSetting, setSetting } from '../../frame/settings'
import { reconcileVersion } from './shared-fields'

/** Ties the shared catalog to the company. What was learned from another company's catalog is asked for anew. */
export function bindSharedCatalogTenant(tenantId: string = getSetting('tenant_id')) {
  const id = tenantId.trim()
  if (!id) return { changed: false, tenantId: '', reconcileRequired: false }
  const changed = getSetting('catalog_tenant_id') !== id
  const version = reconcileVersion()
  const reconcileRequired = changed || getSetting('catalog_reconcile_version') !== version
  if (reconcileRequired) {
    setSetting('catalog_cloud_revision', '0')
    setSetting('catalog_remote_signature', '')
    setSetting('catalog_remote_active_count', '0')
    setSetting('catalog_force_reconcile', '1')
    setSetting('catalog_reconcile_version', version)
  }
  setSetting('catalog_tenant_id', id)
  return { changed, tenantId: id, reconcileRequired }
}
