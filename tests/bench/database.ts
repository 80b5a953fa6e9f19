import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { type Db, PdvDatabase } from '../../main/database/connection'
import type { Line } from '../program/line'

/** The database that a program has open, for the floors; `folder` is where that computer keeps its data. */
export async function databaseOf(line: Line, folder: string): Promise<Db> {
  const { tenantId } = await line.invoke('operator:first-admin-status')
  const companies = join(folder, 'QuorvoOnline', 'companies')
  return readdirSync(companies)
    .map(name => new PdvDatabase(join(companies, name, 'quorvo.db')))
    .find(db => db.prepare("SELECT 1 FROM settings WHERE key = 'tenant_id' AND value = ?").get(tenantId))!
}
