import { randomUUID } from 'node:crypto'
import { hostname } from 'node:os'
import {
  bulkSettings,
  defaultOf,
  isMoment,
  isSecretSetting,
  isSettingKey,
  type SettingKey,
  type SettingsMap,
  type SettingsOf,
} from '../../common/settings/table'
import { readableValue } from '../../common/settings/values'
import type { Db } from '../database/connection'
import { statement } from '../database/statements'
import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'
import { sha256 } from './sha256'
import { state } from './state'

export type { SettingKey, SettingsMap }

const sealed = 'v1:'

/** What each company's database doesn't hold yet of how and when something last went. */
const moments = new WeakMap<Db, Map<string, string>>()

/** Undefined for what nobody has stored. For many keys of a record this is quicker than all that there are. */
export const storedValue = (key: SettingKey): string | undefined =>
  moments.get(state.db)?.get(key) ??
  statement<{ value: string }>(state.db, 'SELECT value FROM settings WHERE key = ?').get(key)?.value

/** Without a row, the setting's default; an emptied row is empty. */
export function getSetting(key: SettingKey, fallback = defaultOf(key)): string {
  const stored = storedValue(key)
  if (stored === undefined) return fallback
  return isSecretSetting(key) ? openSecret(key, stored) : readableValue(key, stored)
}

/** Stores the text form of a value. An unchanged value is not written, so that frequent status writes cost nothing. */
export function setSetting(key: SettingKey, value: unknown): void {
  const text = value === null || value === undefined ? '' : String(value)
  const secret = isSecretSetting(key)
  // Sealed anew, the same secret would look like another one.
  if (secret && text && storedValue(key)?.startsWith(sealed) && getSetting(key) === text) return
  if (isMoment(key)) keepMoment(key, text)
  else if (store(key, secret ? sealSecret(text) : text)) storeMoments()
}

const store = (key: string, text: string): boolean =>
  statement(
    state.db,
    `INSERT INTO settings (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`,
  ).run(key, text).changes > 0

/**
 * The exchange with the cloud notes every few seconds that it went well. Stored each time, that would have every cache and
 * every open report computed anew.
 */
function keepMoment(key: string, text: string): void {
  const { db } = state
  const kept = moments.get(db) ?? new Map<string, string>()
  moments.set(db, kept.set(key, text))
}

/** Together with a change of something else, at a change of company and at the end. */
export function storeMoments(): void {
  const kept = state.databaseOpen ? moments.get(state.db) : undefined
  // What is undone with a transaction would be forgotten here.
  if (!kept?.size || state.db.inTransaction) return
  state.db.transaction(() => {
    for (const [key, text] of kept) store(key, text)
  })()
  kept.clear()
}

export function setSettings(values: SettingsOf<unknown>): void {
  for (const [key, value] of Object.entries(values)) setSetting(key as SettingKey, value)
}

/** All that is stored, as it is stored, but for the secrets and what is too long. */
export function settingsMap(): SettingsMap {
  const rows = statement<{ key: string; value: string }>(
    state.db,
    `SELECT key, value FROM settings WHERE ${bulkSettings.map(key => `key NOT GLOB '${key}'`).join(' AND ')} ORDER BY key`,
  ).all()
  const known = rows.filter(({ key }) => isSettingKey(key) && !isSecretSetting(key))
  return Object.fromEntries([...known.map(({ key, value }) => [key, value]), ...(moments.get(state.db) ?? [])])
}

/** A computer without protected storage keeps the cloud's token as it is: the shop must go on signing in. */
function sealSecret(secret: string): string {
  const blob = secret && state.desktop.protect(secret)
  return blob ? sealed + Buffer.from(blob).toString('base64') : secret
}

const openSecret = (key: string, stored: string): string => (stored.startsWith(sealed) ? unseal(key, stored) : stored)

/** A secret that is there, and that the system can't open for the moment. It reads as empty until then. */
export const waitsToBeOpened = (key: SettingKey): boolean =>
  state.desktop.isProtectionSilent() && !!storedValue(key)?.startsWith(sealed)

/** Nothing for what another user or computer sealed: the caller treats it as never set up. */
function unseal(name: string, stored: string): string {
  try {
    const text = state.desktop.unprotect(Buffer.from(stored.slice(sealed.length), 'base64'))
    if (text === null && state.desktop.isProtectionSilent())
      throw new Error('a proteção de dados do Windows não responde agora.')
    if (text === null && state.desktop.protect(name)) throw new Error('protegido por outro usuário ou computador.')
    return text ?? ''
  } catch (error) {
    appendRuntimeLog(`Falha ao abrir ${name}: ${messageOf(error)}`)
    return ''
  }
}

type SecureName = SettingKey extends infer Key ? (Key extends `secure_${infer Name}` ? Name : never) : never

/** Keeps a secret readable to this user on this computer alone. False when it could not be stored. */
export function setSecureSetting(name: SecureName, secret: unknown): boolean {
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
export function getSecureSetting(name: SecureName): string {
  const stored = getSetting(`secure_${name}`)
  return stored.startsWith(sealed) ? unseal(name, stored) : ''
}

/** Names what must not follow a database from one company account to another. */
export function accountStorageKey(): string {
  const company = getSetting('tenant_id').trim().toLowerCase() || 'sem-conta'
  return sha256(company).slice(0, 16)
}

export const accountSettingKey = <Key extends string>(key: Key): `${Key}_${string}` => `${key}_${accountStorageKey()}`

/** This installation's id. It follows the company's database, not the computer. */
export function deviceFingerprint(): string {
  const known = getSetting('device_fingerprint')
  if (known) return known
  const made = `quorvo-${randomUUID()}-${hostname()}`
  setSetting('device_fingerprint', made)
  return made
}
