import { isHexColor, tenantColorFields } from '../../../common/company/tenant-colors'
import type { SettingKey, SettingsMap } from '../../../common/settings/table'

export type SettingValues = Readonly<SettingsMap>

const textIn = (values: SettingValues, key: SettingKey) => String(values[key] ?? '')

/** What differs from what was loaded. Turned on and off again is no change. */
export const changedKeys = (draft: SettingValues, baseline: SettingValues): SettingKey[] =>
  (Object.keys(draft) as SettingKey[]).filter(key => textIn(draft, key) !== textIn(baseline, key))

/** A save sends what changed, and what stood there before: the main process never overwrites anything else. */
export function saveOf(draft: SettingValues, baseline: SettingValues) {
  const keys = changedKeys(draft, baseline)
  const patch: SettingsMap = Object.fromEntries(keys.map(key => [key, textIn(draft, key)]))
  // Older parts of the program read the same choice from a switch.
  if ('fiscal_issue_mode' in patch) patch.fiscal_auto_issue = patch.fiscal_issue_mode === 'automatic' ? '1' : '0'
  const expected: SettingsMap = Object.fromEntries(
    (Object.keys(patch) as SettingKey[]).map(key => [key, textIn(baseline, key)]),
  )
  return { patch, expected }
}

export const invalidColorText = 'Revise as cores antes de salvar. Use o formato #075BFF.'

export const hasInvalidColor = (draft: SettingValues): boolean =>
  tenantColorFields.some(({ key }) => !!draft[key] && !isHexColor(draft[key]))
