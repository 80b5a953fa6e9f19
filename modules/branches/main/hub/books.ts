import { existsSync, rmSync } from 'node:fs'
import { activeTenantId, databasePathForTenant, sameTenant } from '../../../../main/database/companies/active-account'
import { type Db, PdvDatabase } from '../../../../main/database/connection'
import { isDamage } from '../../../../main/database/files/damage'
import { checkFile, sideFiles, sqliteReadSetting } from '../../../../main/database/files/sqlite-file'
import { statement } from '../../../../main/database/statements'
import { messageOf } from '../../../../main/frame/failure'
import { forOperator } from '../../../../main/frame/operator-message'
import { state } from '../../../../main/frame/state'
import type { ReservedLine } from '../../../gas/main/records'
import { reservedStock } from '../../../gas/main/stock/reserved'
import { type CompanyEntry, companyName, isKnownCompany } from './companies'
import { completeOlderFile } from './older-file'

/** A company's own books, until the request ends. Another one's are only read. */
export type Company = CompanyEntry & {
  db: Db
  /** What its drivers have promised to somebody. */
  reserved(): readonly ReservedLine[]
}

type Opened = { company: Company; close(): void }

/** The other companies' files that the running request has looked into. */
let opened: Map<string, Opened> | null = null

/** No file stays open behind a request, a failed one neither: the next restore or switch replaces it. */
export function inOneRequest<Result>(work: () => Result): Result {
  if (opened) return work()
  const own = new Map<string, Opened>()
  opened = own
  try {
    return work()
  } catch (error) {
    throw withDamageNamed(error)
  } finally {
    opened = null
    for (const { close } of own.values()) close()
  }
}

/** The open company would be checked and repaired for a damage that is in another one's file. */
function withDamageNamed(error: unknown): unknown {
  if (!isDamage(error)) return error
  const damaged = [...(opened?.values() ?? [])].find(({ company: { db } }) => db !== state.db && !isSound(db))
  if (!damaged) return error
  const { name } = damaged.company
  return new Error(`Os dados de ${name} não puderam ser lidos. Entre nesta empresa para que o programa os repare.`)
}

function isSound(db: PdvDatabase): boolean {
  try {
    return checkFile(db) === 'ok'
  } catch {
    return false
  }
}

/** Why one line, product or company of a list is left out, for whoever reads the list. */
export const faultOf = (error: unknown): string => messageOf(forOperator('branches', withDamageNamed(error)))

export function companyOf(tenantId: string): Company {
  if (!opened) throw new Error('Another company is read within a request.')
  const known = opened.get(tenantId)
  if (known) return known.company
  const found = openCompany(tenantId)
  opened.set(tenantId, found)
  return found.company
}

function openCompany(tenantId: string): Opened {
  if (!isKnownCompany(tenantId)) throw new Error('Entre novamente nesta empresa neste computador antes de continuar.')
  if (sameTenant(tenantId, activeTenantId())) return { company: companyWith(tenantId, state.db), close() {} }
  const path = databasePathForTenant(tenantId)
  if (!existsSync(path)) throw new Error('Abra esta empresa ao menos uma vez para disponibilizar os dados locais.')
  const created = sideFiles.filter(side => !existsSync(path + side))
  const db = new PdvDatabase(path, { readonly: true, fileMustExist: true, timeout: 2000 })
  const close = () => {
    db.close()
    for (const side of created) rmSync(path + side, { force: true })
  }
  try {
    if (!sameTenant(sqliteReadSetting(db, 'tenant_id'), tenantId))
      throw new Error('A base local não corresponde à empresa selecionada.')
    completeOlderFile(db)
    return { company: companyWith(tenantId, db), close }
  } catch (error) {
    close()
    throw error
  }
}

function companyWith(tenantId: string, db: Db): Company {
  let reserved: readonly ReservedLine[] | undefined
  return {
    tenantId,
    name: companyName(tenantId),
    db,
    reserved: () => {
      reserved ??= reservedStock(db)
      return reserved
    },
  }
}

const tableNames = new WeakMap<Db, ReadonlySet<string>>()

/** For tables that only some files have; none of them comes while a file is open. */
export function hasTable(db: Db, name: string): boolean {
  const names =
    tableNames.get(db) ??
    new Set(statement<string>(db, "SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all() as string[])
  tableNames.set(db, names)
  return names.has(name)
}

/** When its data last went to the cloud or came from there. */
export const lastSyncOf = ({ db }: Company): string =>
  sqliteReadSetting(db, 'last_sync_at') || sqliteReadSetting(db, 'last_operational_sync_at')

/** Whether this computer owns the company's master data and stock. */
export const isHostOf = ({ db }: Company): boolean =>
  ['', 'legacy', 'host'].includes(sqliteReadSetting(db, 'device_role'))
