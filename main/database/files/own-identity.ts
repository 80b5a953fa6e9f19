import { existsSync } from 'node:fs'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { activeTenantId, sameTenant } from '../companies/active-account'
import { readSavedAccountVault } from '../companies/saved-accounts'
import { type Db, PdvDatabase } from '../connection'
import { isDamage } from './damage'
import { sqliteReadSetting } from './sqlite-file'
import { keepTold, nothingTold, readTold, type ToldOutside } from './told-outside'
import { type UsedNumbers, usedNumbers } from './used-numbers'

/**
 * Who this computer is among those of its company, and the cloud that it is signed in to: a sign-in is for no other one, and
 * newer versions come from there. It stays what it is, whichever database it works with.
 */
const own = `key IN ('device_fingerprint', 'cloud_device_id', 'cash_register_code', 'device_role', 'host_device_id',
  'host_device_name', 'host_assigned_at', 'auth_token', 'subscription_cache', 'api_url', 'api_route_mode',
  'cloud_site_url', 'last_downloads_url', 'last_portal_url') OR key GLOB 'hardware_identity_*'
  OR key GLOB 'maintenance_*'`

/** Where this computer has them, they win: whether copies may leave the shop, and the key that opens its older ones. */
const decidedHere = "key = 'cloud_backup_enabled_local' OR key GLOB 'secure_backup_recovery_key_*'"

/** In a restored database: under which name it worked before, where that was another computer or had another part or Host. */
export const restoredFromSetting = 'restored_from_device'

/** Beside it: somebody has said that this computer takes the other's place. */
export const inPlaceSetting = 'restored_in_place'

/** In a restored database of this very computer: how much of the company's catalog the replaced one knew. */
export const knownCatalogSetting = 'restored_over_catalog_revision'

type Setting = { key: string; value: string }
export type Replaced = { identity: Setting[]; used: UsedNumbers; catalogRevision: number; told: ToldOutside }

/** What the database leaves behind that is about to be replaced. All that it wrote stands in its one file afterwards. */
export function readReplaced(path: string): Replaced {
  const replaced: Replaced = { identity: [], used: new Map(), catalogRevision: 0, told: nothingTold }
  if (!existsSync(path)) return replaced
  try {
    const db = new PdvDatabase(path)
    try {
      replaced.identity = db
        .prepare<[], Setting>(`SELECT key, value FROM settings WHERE ${own} OR ${decidedHere}`)
        .all()
      replaced.used = usedNumbers(db)
      replaced.catalogRevision = catalogRevision(db)
      replaced.told = readTold(db)
      const [{ busy }] = db.pragma('wal_checkpoint(TRUNCATE)') as [{ busy: number }]
      if (busy) throw new Error('Outro programa está usando o banco de dados.')
    } finally {
      db.close()
    }
  } catch (error) {
    if (!isDamage(error)) throw error
    // Which may be why it is replaced. Without a name this computer signs in anew, rather than pass for another one.
    appendRuntimeLog(`Banco substituído lido só em parte: ${messageOf(error)}`)
    if (!replaced.identity.length) replaced.identity = savedCloud()
  }
  return replaced
}

/** Where it signs in anew is no matter of the copy either. */
function savedCloud(): Setting[] {
  const account = readSavedAccountVault().find(({ tenantId }) => sameTenant(tenantId, activeTenantId()))
  if (!account) return []
  return [
    { key: 'api_url', value: account.apiUrl },
    { key: 'api_route_mode', value: account.apiRouteMode },
  ]
}

function catalogRevision(db: Db): number {
  const isThere = db.prepare("SELECT 1 FROM pragma_table_info('products') WHERE name = 'cloud_revision'").get()
  const newest = isThere ? db.prepare('SELECT max(cloud_revision) FROM products').pluck().get() : 0
  return Math.max(Number(sqliteReadSetting(db, 'catalog_cloud_revision')) || 0, Number(newest))
}

/** Two computers with one identity would take each other's sales, numbers and part in the company. */
export function keepIdentity(path: string, { identity, catalogRevision, told }: Replaced, inPlace = false): void {
  const db = new PdvDatabase(path)
  try {
    const here = (key: string) => identity.find(setting => setting.key === key)?.value.trim() ?? ''
    const before = (key: string) => sqliteReadSetting(db, key)
    const isOther =
      ['device_fingerprint', 'host_device_id'].some(key => before(key) !== here(key)) ||
      (before('device_role') || 'legacy') !== (here('device_role') || 'legacy')
    const note = isOther
      ? { key: restoredFromSetting, value: before('device_fingerprint') }
      : { key: knownCatalogSetting, value: String(catalogRevision) }
    db.transaction(() => {
      replaceSettings(db, [...identity, note, { key: inPlaceSetting, value: inPlace ? '1' : '' }])
      keepTold(db, told)
    })()
    db.pragma('wal_checkpoint(TRUNCATE)')
  } finally {
    db.close()
  }
}

function replaceSettings(db: Db, settings: readonly Setting[]): void {
  db.exec(`DELETE FROM settings WHERE ${own} OR key IN ('${restoredFromSetting}', '${knownCatalogSetting}')`)
  const write = db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)')
  for (const { key, value } of settings) write.run(key, value)
}
