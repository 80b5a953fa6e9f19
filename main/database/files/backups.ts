import { readdirSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { sameTenant, tenantBackupKey } from '../companies/active-account'
import { checkFile, countRows, readSqliteFile, sqliteLooksValid, sqliteReadSetting } from './sqlite-file'

/** An intact copy of a company's database. */
export type Copy = { filePath: string; tenantId: string; operationalRows: number; size: number; mtimeMs: number }

const mostFilesPerRoot = 300
const countedTables = ['sales', 'sale_items', 'products', 'customers', 'cash_sessions', 'cash_movements']

/**
 * The newest intact backup of the company on this computer: yesterday's goes before the copy from the last update. The
 * company's own folders count first.
 */
export function newestBackup(target: string, home: string, company: string): Copy | undefined {
  const own = [join(dirname(target), 'backups'), join(home, 'backups', tenantBackupKey(company))]
  const seen = new Set([target])
  for (const roots of [own, [join(home, 'backups')]]) {
    const files = roots
      .flatMap(databaseFiles)
      .map(filePath => ({ filePath, mtimeMs: statSync(filePath, { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
      .sort((a, b) => b.mtimeMs - a.mtimeMs)
    for (const { filePath } of files) {
      if (seen.has(filePath)) continue
      seen.add(filePath)
      const copy = inspectCopy(filePath, company, roots === own)
      if (copy) return copy
    }
  }
  return undefined
}

export function databaseFiles(root: string): string[] {
  const files: string[] = []
  const folders = [root]
  while (folders.length && files.length < mostFilesPerRoot) {
    const folder = folders.pop()!
    try {
      for (const entry of readdirSync(folder, { withFileTypes: true })) {
        const path = join(folder, entry.name)
        if (entry.isDirectory()) folders.push(path)
        else if (entry.isFile() && /\.db$/i.test(entry.name) && files.length < mostFilesPerRoot) files.push(path)
      }
    } catch {
      // A folder that cannot be read holds no copy for us.
    }
  }
  return files
}

/** What an intact copy holds; null for one that is damaged or may belong to another company. */
export function inspectCopy(filePath: string, expectedTenant = '', trustedWithoutTenant = false): Copy | null {
  if (!sqliteLooksValid(filePath)) return null
  try {
    return readSqliteFile(filePath, db => {
      if (checkFile(db) !== 'ok') return null
      const tenantId = sqliteReadSetting(db, 'tenant_id')
      if (expectedTenant && (tenantId ? !sameTenant(tenantId, expectedTenant) : !trustedWithoutTenant)) return null
      const { size, mtimeMs } = statSync(filePath)
      const operationalRows = countedTables.reduce((sum, table) => sum + countRows(db, table), 0)
      return { filePath, tenantId, operationalRows, size, mtimeMs }
    })
  } catch {
    return null
  }
}
