import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { state } from '../frame/state'

export type ActiveAccount = { tenantId: string; databasePath?: string; [field: string]: unknown }

export const activeAccountPath = (): string => join(state.desktop.folder('userData'), 'active-account.json')

/** The marker that says which company this computer last worked in; null when missing or unreadable. */
export function readActiveAccount(): ActiveAccount | null {
  try {
    const record = JSON.parse(readFileSync(activeAccountPath(), 'utf8'))
    return typeof record === 'object' && record !== null ? record : null
  } catch {
    return null
  }
}

export const activeTenantId = (): string => String(readActiveAccount()?.tenantId ?? '').trim()
