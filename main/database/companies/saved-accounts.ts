/*
 * Keeps up to three companies with their tokens in one protected file in the user data folder.
 * Every change reads the whole list, alters it in memory and writes it back sealed, so nothing is
 * cached between calls. Functions that change the vault answer with the summaries, which carry no
 * token and take the active company from the marker file, not from the vault.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { textOf } from '../../../common/fields'
import { now } from '../../frame/clock'
import { defaultCloudUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'
import { activeTenantId } from './active-account'

const MAX_SAVED_ACCOUNTS = 3

/** A company that can be opened again without its password. The token never leaves the main process. */
export type SavedAccount = {
  tenantId: string
  tenantName: string
  email: string
  token: string
  apiUrl: string
  apiRouteMode: string
  lastUsedAt: string
  [field: string]: unknown
}

const vaultPath = (): string => join(state.desktop.folder('userData'), 'saved-company-accounts.v1.bin')

/**
 * A missing, unreadable or malformed vault reads as an empty list, so callers need no error
 * handling of their own.
 */
export function readSavedAccountVault(): SavedAccount[] {
  try {
    const list = JSON.parse(state.desktop.unprotect(readFileSync(vaultPath())) || '[]')
    if (!Array.isArray(list)) return []
    // Entries lacking an id or a token are dropped before the cut to three, so they take up no
    // place.
    return list.filter(account => textOf(account?.tenantId) && textOf(account?.token)).slice(0, MAX_SAVED_ACCOUNTS)
  } catch (error) {
    // A missing file is the normal state before the first company is saved, and is not logged.
    if ((error as { code?: string }).code !== 'ENOENT')
      appendRuntimeLog(`Cofre de empresas não pôde ser aberto: ${messageOf(error)}`)
    return []
  }
}

function writeSavedAccountVault(accounts: SavedAccount[]): void {
  const list = Array.isArray(accounts) ? accounts.slice(0, MAX_SAVED_ACCOUNTS) : []
  const sealed = state.desktop.protect(JSON.stringify(list))
  // Thrown before the file is touched: without protection the earlier vault stays as it was.
  if (!sealed) throw new Error('O cofre seguro do Windows não está disponível para salvar outras empresas.')
  writeWhole(vaultPath(), sealed, 0o600)
}

/**
 * Throws when a new company would be the fourth. With three stored, one of those three still
 * passes, so its token can be renewed.
 */
export function ensureSavedAccountCapacity(tenantId: unknown): void {
  const accounts = readSavedAccountVault()
  const known = accounts.some(account => textOf(account.tenantId) === textOf(tenantId))
  if (!known && accounts.length >= MAX_SAVED_ACCOUNTS)
    throw new Error('Este computador já possui 3 empresas salvas. Remova uma conta antes de adicionar outra.')
}

export function rememberSavedAccount(account: Partial<SavedAccount>) {
  const tenantId = textOf(account.tenantId)
  const token = textOf(account.token)
  // Without an id or a token nothing is written, which lets rememberCurrentAccount run before
  // anybody has signed in.
  if (!tenantId || !token) return savedAccountSummaries()
  // Must come before the write: the new entry goes last, and writing cuts the list after three, so
  // a fourth would vanish without an error.
  ensureSavedAccountCapacity(tenantId)
  const accounts = readSavedAccountVault()
  const stored = accounts.find(known => textOf(known.tenantId) === tenantId)
  // Takes the given value, then the stored one, then the default. An empty field therefore does
  // not erase what is known: a call with just id, token and name keeps the email.
  const kept = (field: string, otherwise = '') => textOf(account[field]) || textOf(stored?.[field]) || otherwise
  writeSavedAccountVault([
    ...accounts.filter(known => known !== stored),
    {
      ...stored,
      tenantId,
      token,
      tenantName: kept('tenantName'),
      email: kept('email').toLowerCase(),
      apiUrl: kept('apiUrl', defaultCloudUrl()),
      apiRouteMode: kept('apiRouteMode', 'rewrite'),
      lastUsedAt: now(),
    },
  ])
  return savedAccountSummaries()
}

/** Keeps the newest token of the company that is signed in; a technician's is not the company's. */
export function rememberCurrentAccount() {
  if (!state.databaseOpen || getSetting('maintenance_active') === '1') return savedAccountSummaries()
  return rememberSavedAccount({
    tenantId: getSetting('tenant_id').trim() || activeTenantId(),
    token: getSetting('auth_token'),
    tenantName: getSetting('company_name'),
    email: getSetting('account_email'),
    apiUrl: getSetting('api_url', defaultCloudUrl()),
    apiRouteMode: getSetting('api_route_mode', 'rewrite'),
  })
}

export function removeSavedAccount(tenantId: unknown) {
  // An unknown id removes nothing, but the list is still sealed and written again, so this also
  // throws when protection is unavailable.
  writeSavedAccountVault(readSavedAccountVault().filter(account => textOf(account.tenantId) !== textOf(tenantId)))
  return savedAccountSummaries()
}

/** What the page may know: the company used last comes first. */
export function savedAccountSummaries() {
  const activeId = activeTenantId()
  const stored = readSavedAccountVault()
  return {
    accounts: stored
      .toSorted((a, b) => (textOf(a.lastUsedAt) < textOf(b.lastUsedAt) ? 1 : -1))
      .map(({ tenantId, tenantName, email, lastUsedAt }) => ({
        tenantId,
        tenantName: tenantName || email || 'Empresa QuorvoOnline',
        email,
        active: tenantId === activeId,
        lastUsedAt,
      })),
    activeTenantId: activeId,
    maxAccounts: MAX_SAVED_ACCOUNTS,
    canAdd: stored.length < MAX_SAVED_ACCOUNTS,
  }
}
