/*
 * Turns a page's request into a map of strings to store, and filters which settings a page may
 * see. A request is either the values themselves or a patch with the values that the page
 * expected, and only the second form is compared with what is stored now. One bad entry throws
 * before a map is returned.
 */
import { isRecord } from '../../common/json'
import { isPublicSetting, isSettingKey, type SettingsMap, type SettingsOf } from '../../common/settings/table'

export const publicSettings = (map: SettingsMap | null | undefined): SettingsMap =>
  Object.fromEntries(Object.entries(map ?? {}).filter(([key]) => isPublicSetting(key)))

type Values = SettingsOf<string | number | boolean | null>
export type SettingsWrite = Values | { patch: Values; expected?: Values }

/** What a save must store. With expected values it refuses to overwrite what somebody else changed meanwhile. */
export function prepareSettingsWrite(request: unknown, current: SettingsMap): SettingsMap {
  const guarded = isRecord(request) && Object.hasOwn(request, 'patch')
  const patch = guarded ? request.patch : request
  const expected = guarded && isRecord(request.expected) ? request.expected : {}
  // Nothing was asked for, so "Salvo" would be untrue.
  if (!isRecord(patch) || !Object.keys(patch).length) throw new Error('Configurações inválidas.')

  const changes: SettingsMap = {}
  for (const [key, value] of Object.entries(patch)) {
    if (!isSettingKey(key)) throw new Error(`Configuração desconhecida: ${key}.`)
    if (!isPublicSetting(key))
      throw new Error('Esta configuração é protegida. Use a operação de alteração de credenciais para mudá-la.')
    if (value !== null && !['string', 'number', 'boolean'].includes(typeof value))
      throw new Error('Valor de configuração inválido.')
    // A null expected value and a missing row both count as ''. A key left out of expected is
    // refused as if it had changed.
    if (guarded && (!Object.hasOwn(expected, key) || String(expected[key] ?? '') !== (current[key] ?? '')))
      throw new Error(
        'Uma configuração foi alterada em outro computador. Recarregue os dados e revise antes de salvar.',
      )
    changes[key] = String(value ?? '')
  }
  // A guarded save returns the whole public map with the changes on top, so callers must expect
  // keys that did not change.
  return guarded ? { ...publicSettings(current), ...changes } : changes
}
