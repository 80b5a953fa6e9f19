import { randomUUID } from 'node:crypto'
import { hostname } from 'node:os'
import { statement } from '../database/statements'
import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'
import { sha256 } from './sha256'
import { state } from './state'

export type SettingsMap = Record<string, string>

/** The cloud session's token. It lies in the settings like every other key, but never readable in the file. */
const tokenKey = 'auth_token'
const sealed = 'v1:'

export function getSetting(key: string, fallback = ''): string {
  const row = statement<{ value: string }>(state.db, 'SELECT value FROM settings WHERE key = ?').get(key)
  if (!row) return fallback
  return key === tokenKey ? openToken(row.value) : row.value
}

/** Stores the text form of a value. An unchanged value is not written, so that frequent status writes cost nothing. */
export function setSetting(key: string, value: unknown): void {
  const text = value === null || value === undefined ? '' : String(value)
  if (key === tokenKey && text && getSetting(tokenKey) === text && storedToken().startsWith(sealed)) return
  statement(
    state.db,
    `INSERT INTO settings (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`,
  ).run(key, key === tokenKey ? sealToken(text) : text)
}

export function settingsMap(): SettingsMap {
  const rows = statement<{ key: string; value: string }>(state.db, 'SELECT key, value FROM settings ORDER BY key').all()
  return Object.fromEntries(rows.map(row => [row.key, row.value]))
}

function storedToken(): string {
  const row = statement<{ value: string }>(state.db, 'SELECT value FROM settings WHERE key = ?').get(tokenKey)
  return row?.value ?? ''
}

/** A computer without protected storage keeps the token as it is: the shop must go on signing in. */
function sealToken(token: string): string {
  const blob = token && state.desktop.protect(token)
  return blob ? sealed + Buffer.from(blob).toString('base64') : token
}

const openToken = (stored: string): string => (stored.startsWith(sealed) ? unseal(tokenKey, stored) : stored)

/** Nothing for what another user or computer sealed: the caller treats it as never set up. */
function unseal(name: string, stored: string): string {
  try {
    const text = state.desktop.unprotect(Buffer.from(stored.slice(sealed.length), 'base64'))
    if (text === null && state.desktop.protect(name)) throw new Error('protegido por outro usuário ou computador.')
    return text ?? ''
  } catch (error) {
    appendRuntimeLog(`Falha ao abrir ${name}: ${messageOf(error)}`)
    return ''
  }
}

/** Keeps a secret readable to this user on this computer alone. False when it could not be stored. */
export function setSecureSetting(name: string, secret: unknown): boolean {
  const text = String(secret ?? '').trim()
  if (!text) return false
  try {
    const blob = state.desktop.protect(text)
    if (!blob) {
      appendRuntimeLog(`Armazenamento seguro indisponível; ${name} não foi gravado localmente.`)
      return false
    }
    setSetting(`secure_${name}`, sealed + Buffer.from(blob).toString('base64'))
    return true
  } catch (error) {
    appendRuntimeLog(`Falha ao proteger ${name}: ${messageOf(error)}`)
    return false
  }
}

/** The secret, or nothing when there is none or it was made by another user or computer. */
export function getSecureSetting(name: string): string {
  const stored = getSetting(`secure_${name}`)
  return stored.startsWith(sealed) ? unseal(name, stored) : ''
}

/** Names what must not follow a database from one company account to another. */
export function accountStorageKey(): string {
  const company = getSetting('tenant_id').trim().toLowerCase() || 'sem-conta'
  return sha256(company).slice(0, 16)
}

export const accountSettingKey = (key: string): string => `${key}_${accountStorageKey()}`

/** This installation's id. It follows the company's database, not the computer. */
export function deviceFingerprint(): string {
  const known = getSetting('device_fingerprint')
  if (known) return known
  const made = `quorvo-${randomUUID()}-${hostname()}`
  setSetting('device_fingerprint', made)
  return made
}
