import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { forgetActiveAccount, readActiveAccount, sameTenant } from '../../database/companies/active-account'
import { activateTenantDatabase, beginTenantRuntimeTransition, closeDatabase } from '../../database/companies/switch'
import { initDb } from '../../database/open'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'

/** A company by its id, which is empty on a computer where none has signed in yet. */
type Company = { tenantId: string; tenantName: string }

/*
 * Whose computer this is, while a technician looks after another company on it. It lies outside all databases and is
 * written before the first step away, so that the shop finds home from wherever the power went.
 */
const path = (): string => join(state.desktop.folder('userData'), 'technician-way-home.json')

export function wayHome(): Company | null {
  try {
    const { tenantId, tenantName } = storedRecord<Company>(readFileSync(path(), 'utf8'))
    return { tenantId: textOf(tenantId), tenantName: textOf(tenantName) }
  } catch {
    return null
  }
}

/** Opens another company's own database; nothing of the one at hand goes along. */
export function leaveHome(guest: Company): void {
  const { tenantId, tenantName } = readActiveAccount() ?? {}
  writeWhole(path(), JSON.stringify({ tenantId: textOf(tenantId), tenantName: textOf(tenantName) }))
  open(guest)
}

/** At the start: whatever is wrong with another company's file, the shop opens. */
export function openFirstDatabase(): void {
  try {
    initDb()
  } catch (error) {
    if (!wayHome()) throw error
    goHome()
  }
}

export function goHome(): void {
  const home = wayHome()
  if (!home) return
  if (!state.databaseOpen || !sameTenant(readActiveAccount()?.tenantId, home.tenantId)) open(home)
  rmSync(path(), { force: true })
}

function open({ tenantId, tenantName }: Company): void {
  if (state.databaseOpen) beginTenantRuntimeTransition(tenantId)
  // Closed first: a company's first database would else take over what lies in the open one.
  closeDatabase()
  if (tenantId) activateTenantDatabase(tenantId, tenantName)
  else {
    forgetActiveAccount()
    initDb()
  }
}
