import { isRecord } from '../../common/json'
import type { SettingsMap } from '../frame/settings'

const secretWords = new Set([
  'auth',
  'token',
  'password',
  'secret',
  'pin',
  'hash',
  'private',
  'credential',
  'credentials',
])
const protectedPrefixes = [
  'secure_',
  'saved_account',
  'maintenance_',
  'device_fingerprint',
  'hardware_',
  'branding_sync_',
  'admin_operator_lease_',
]
const reservedNames = new Set(['__proto__', 'constructor', 'prototype'])

/** Keys that the page may neither read nor write. The drawer's connector pin is no secret: its screen edits it. */
function protectedSetting(key: string): boolean {
  const name = key.toLowerCase()
  if (name === 'drawer_pulse_pin') return false
  // A number at the end of a word is the feature's, not the word's: "secret533" is a secret.
  const words = name.split('_').map(word => word.replace(/\d+$/, ''))
  return (
    words.some(word => secretWords.has(word)) ||
    /(^|_)recovery_key(_|$)/.test(name) ||
    protectedPrefixes.some(prefix => name.startsWith(prefix)) ||
    name === 'api_url' ||
    name.includes('_sync_pending') ||
    reservedNames.has(name)
  )
}

export function publicSettings(map: SettingsMap | null | undefined): SettingsMap {
  return Object.fromEntries(Object.entries(map ?? {}).filter(([key]) => !protectedSetting(key)))
}

export type SettingsWrite = Record<string, unknown> | { patch: unknown; expected?: unknown }

/** What a save must store. With expected values it refuses to overwrite what somebody else changed meanwhile. */
export function prepareSettingsWrite(request: unknown, current: SettingsMap): SettingsMap {
  const guarded = isRecord(request) && Object.hasOwn(request, 'patch')
  const patch = guarded ? request.patch : request
  const expected = guarded && isRecord(request.expected) ? request.expected : {}
  if (!isRecord(patch)) throw new Error('Configurações inválidas.')

  const changes: SettingsMap = {}
  for (const [key, value] of Object.entries(patch)) {
    if (protectedSetting(key))
      throw new Error('Esta configuração é protegida. Use a operação de alteração de credenciais para mudá-la.')
    if (value !== null && !['string', 'number', 'boolean'].includes(typeof value))
      throw new Error('Valor de configuração inválido.')
    if (guarded && (!Object.hasOwn(expected, key) || String(expected[key] ?? '') !== (current[key] ?? '')))
      throw new Error(
        'Uma configuração foi alterada em outro computador. Recarregue os dados e revise antes de salvar.',
      )
    changes[key] = String(value ?? '')
  }
  return guarded ? { ...publicSettings(current), ...changes } : changes
}
