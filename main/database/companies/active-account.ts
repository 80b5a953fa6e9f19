import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'

export type ActiveAccount = { tenantId: string; tenantName: string; folderKey: string; updatedAt: string }

const userData = (): string => state.desktop.folder('userData')

const activeAccountPath = (): string => join(userData(), 'active-account.json')

/** The marker that says which company this computer last worked in; null when missing or unreadable. */
export function readActiveAccount(): Partial<ActiveAccount> | null {
  try {
    const record = JSON.parse(readFileSync(activeAccountPath(), 'utf8'))
    return typeof record === 'object' && record !== null ? record : null
  } catch {
    return null
  }
}

export const activeTenantId = (): string => String(readActiveAccount()?.tenantId ?? '').trim()

export function writeActiveAccountMarker(tenantId: unknown, tenantName: unknown = ''): ActiveAccount {
  const id = String(tenantId ?? '').trim()
  if (!id) throw new Error('A empresa não possui identificador válido.')
  const account = {
    tenantId: id,
    tenantName: String(tenantName ?? '').trim(),
    folderKey: tenantFolderKey(id),
    updatedAt: now(),
  }
  writeWhole(activeAccountPath(), JSON.stringify(account, null, 2))
  return account
}

/** From here on this computer works without a company, as before the first one signed in. */
export const forgetActiveAccount = (): void => rmSync(activeAccountPath(), { force: true })

const plainId = (tenantId: unknown): string =>
  String(tenantId ?? '')
    .trim()
    .toLowerCase()

/** The same company, however its id was typed. */
export const sameTenant = (one: unknown, other: unknown): boolean => plainId(one) === plainId(other)

export const tenantFolderKey = (tenantId: unknown): string => sha256(plainId(tenantId)).slice(0, 20)

/** Names a company's folder of local backups. */
export const tenantBackupKey = (tenantId: unknown): string => sha256(plainId(tenantId) || 'sem-conta').slice(0, 16)

const companyFolder = (tenantId: string): string => join(userData(), 'companies', tenantFolderKey(tenantId))

/** Each company has a file of its own; before the first login there is one without a company. */
export function databasePathForTenant(tenantId: unknown): string {
  const id = String(tenantId ?? '').trim()
  return id ? join(companyFolder(id), 'quorvo.db') : join(userData(), 'quorvo.db')
}

/** Where the active company keeps its files of one kind. The folder may not exist yet. */
export function tenantAssetDirectory(kind: unknown = 'files', ...parts: unknown[]): string {
  const safe = (name: unknown) =>
    String(name ?? '')
      .replace(/[^A-Za-z0-9._-]+/g, '-')
      .replace(/^-+|-+$/g, '')
      // A name of dots alone would lead out of the folder.
      .replace(/^\.+$/, '')
  const inner = [safe(kind) || 'files', ...parts.map(safe).filter(Boolean)]
  const tenantId = activeTenantId()
  return tenantId ? join(companyFolder(tenantId), 'assets', ...inner) : join(userData(), ...inner)
}
