/*
 * Keeps the look of the sales screen on two levels: a record per register and one for the company,
 * which stands in where a register has none. Saving normalizes the choices first, writes them to
 * the level that scope names, pushes the company's choice to the screens and answers with the look
 * of the register that asked.
 */
import { type Fields, numberOf, textOf } from '../../common/fields'
import { byOperator } from '../access/guards'
import { assertCurrentOperatorOwnerAdmin } from '../access/rights'
import { assertHostMasterWrite, deviceRoleState } from '../computer/role'
import { push } from '../frame/push'
import { getSetting, setSetting, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { emitHostManagedSettingsChanged } from '../settings/host-settings'
import {
  companyDisplayKey,
  hostManagedPosDisplayPreferences,
  normalizeHostManagedPosDisplay,
  storedPosDisplay,
} from './pos-display-choices'

/**
 * Names that differ only in case or in replaced characters share one record: "Loja Caixa 01" and
 * "loja-caixa-01" give the same key. An empty name falls back to caixa-local.
 */
const registerKey = (deviceScope: unknown) => `local_pos_display_preferences_${scopeOf(deviceScope)}` as const

/** The page names its register; the name becomes part of a setting's key and of nothing else. */
const scopeOf = (text: unknown) =>
  textOf(text)
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '-')
    .slice(0, 120) || 'caixa-local'

/**
 * A register without a record gets the company's look unchanged, and local tells the page which of
 * the two it sees.
 */
function posDisplay({ deviceScope }: { deviceScope?: string } = {}) {
  const own = storedPosDisplay(registerKey(deviceScope))
  const companyPreferences = hostManagedPosDisplayPreferences()
  return {
    preferences: own ? normalizeHostManagedPosDisplay(own, companyPreferences) : companyPreferences,
    companyPreferences,
    local: own !== null,
    canEditCompany: deviceRoleState().role !== 'terminal',
  }
}

type DisplaySave = { deviceScope?: string; preferences: Fields; scope?: 'device' | 'company' }

function savePosDisplay({ deviceScope, preferences, scope = 'device' }: DisplaySave) {
  // Both checks come before anything is written, so a refused company save leaves the settings as
  // they were. A register's own look skips them.
  if (scope === 'company') {
    assertCurrentOperatorOwnerAdmin('alterar as configurações compartilhadas da empresa')
    assertHostMasterWrite('As configurações compartilhadas da empresa')
  }

  // The version and the time come after the spread, so they replace what the page sent. Without
  // the 521 a chosen counter would be read back as showcase.
  const record = normalizeHostManagedPosDisplay({ ...preferences, galleryDefaultVersion: 521, updatedAt: Date.now() })
  const text = JSON.stringify(record)
  if (scope === 'company') {
    const changes = { [companyDisplayKey]: text, pos_front_model: record.model, pos_catalog_grid: String(record.grid) }
    // The record, the model and the grid are written in one transaction, since displaySettings
    // reads the last two from their own keys and they must agree with the record.
    state.db.transaction(() => setSettings(changes)).immediate()
    emitHostManagedSettingsChanged(Object.keys(changes), 'pos-display')
  } else setSetting(registerKey(deviceScope), text)
  push('pos:display-settings-changed', displaySettings())
  return posDisplay({ deviceScope })
}

/** The company's choice, as it is also told when the settings are saved. */
const displaySettings = () => {
  // The separate keys win; an empty model or a grid of 0 falls back to the company's record.
  const preferences = hostManagedPosDisplayPreferences()
  return {
    model: getSetting('pos_front_model') || preferences.model,
    grid: numberOf(getSetting('pos_catalog_grid')) || preferences.grid,
    preferences,
  }
}

export const posDisplayChannels = byOperator({
  'pos-display:get': posDisplay,
  'pos-display:save': byOperator(
    savePosDisplay,
    'Entre com o seu PIN. Somente o proprietário ou um administrador altera a aparência de todos os caixas.',
  ),
  'pos:display-settings': displaySettings,
})
