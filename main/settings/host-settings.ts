import { textOf } from '../../common/fields'
import { brandSettings } from '../../common/settings/chosen/look'
import { isHostMasterSettingKey, isSettingKey } from '../../common/settings/table'
import { emitSyncedDataUpdated } from '../changes/data-updated'
import { emitBrandingChanged } from '../company/branding'
import { deviceRoleState } from '../computer/role'
import { now } from '../frame/clock'
import { push } from '../frame/push'
import { getSetting, type SettingsMap, setSetting, settingsMap } from '../frame/settings'
import { state } from '../frame/state'
import { companyDisplayKey, hostManagedPosDisplayPreferences } from '../sale/pos-display-choices'

/** What the Host sends of its settings. */
export const hostMasterSettingsSnapshot = (): SettingsMap =>
  Object.fromEntries(Object.entries(settingsMap()).filter(([key]) => isHostMasterSettingKey(key)))

/** Takes over the Host's settings on another register. Only what differs is written and told. */
export function applyHostMasterSettings(
  settings: Readonly<Record<string, unknown>>,
  { source = 'host-master' }: { source?: string } = {},
) {
  const stored = settingsMap()
  const changedKeys: string[] = []
  state.db
    .transaction(() => {
      for (const [key, value] of Object.entries(settings)) {
        if (typeof value === 'object' && value !== null) continue
        const text = String(value ?? '')
        if (!isSettingKey(key) || !isHostMasterSettingKey(key) || stored[key] === text) continue
        setSetting(key, text)
        changedKeys.push(key)
      }
    })
    .immediate()
  const told = emitHostManagedSettingsChanged(changedKeys, source)
  if (changedKeys.some(key => key.startsWith('pos_product_surcharge_')))
    emitSyncedDataUpdated({ source: 'product-surcharge-settings', scopes: ['products', 'catalog'] })
  return { applied: changedKeys.length, changedKeys, ...told }
}

const look = new Set([...Object.keys(brandSettings), 'company_name', 'company_code'])
const displayKeys = new Set<string>([companyDisplayKey, 'pos_front_model', 'pos_catalog_grid'])

/** Tells the open screens which of the company's settings changed, and what they are now. */
export function emitHostManagedSettingsChanged(changed: readonly unknown[], source = 'host-master') {
  const keys = [...new Set(changed.map(textOf).filter(isSettingKey))]
  if (!keys.length) return { emitted: false as const, keys }
  const brandingChanged = keys.some(key => look.has(key))
  const displayChanged = keys.some(key => displayKeys.has(key))
  const event = {
    source,
    at: now(),
    keys,
    settings: Object.fromEntries(keys.map(key => [key, getSetting(key)])),
    preferences: hostManagedPosDisplayPreferences(),
    deviceRole: deviceRoleState(),
  }
  if (brandingChanged) emitBrandingChanged()
  push('settings:host-managed-changed', event)
  if (displayChanged) push('pos:display-settings-changed', event)
  return { emitted: true as const, keys, brandingChanged, displayChanged }
}
