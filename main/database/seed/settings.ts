import { type SettingsOf, startingSettings } from '../../../common/settings/table'
import { defaultCloudUrl } from '../../frame/cloud-address'
import type { Db } from '../connection'
import { statement } from '../statements'

const read = (db: Db, key: string): string =>
  statement<{ value: string }>(db, 'SELECT value FROM settings WHERE key = ?').get(key)?.value ?? ''

function write(db: Db, key: string, value: string): void {
  statement(
    db,
    `INSERT INTO settings (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`,
  ).run(key, value)
}

/** Every setting exists from the start; whoever set one keeps it, an emptied one too. */
export function insertMissingSettings(db: Db): void {
  const insert = db.prepare('INSERT OR IGNORE INTO settings (key, value) VALUES (?, ?)')
  for (const [key, value] of startingSettings()) insert.run(key, value)
}

/** A change of earlier settings. Whoever sets them anew afterwards keeps them. */
export const changeSettings =
  (changes: SettingsOf<string>) =>
  (db: Db): void => {
    for (const [key, value] of Object.entries(changes)) write(db, key, value)
  }

/** Only who had chosen it starts in till mode. */
export const keepWindowMode = (db: Db): void =>
  write(db, 'kiosk_default', read(db, 'kiosk_default') === '1' ? '1' : '0')

/** What follows from the other settings and from the catalog. */
export function settleSettings(db: Db): void {
  if (!statement(db, "SELECT 1 FROM settings WHERE key = 'onboarding_completed'").get()) {
    const filled = ['company_document', 'company_phone', 'company_address'].every(key => read(db, key))
    write(db, 'onboarding_completed', filled && read(db, 'company_name') !== 'Minha Empresa' ? '1' : '0')
  }
  // Versions under development spoke to a server on their own computer.
  if (['', 'http://localhost:3333', 'http://127.0.0.1:3333'].includes(read(db, 'api_url').replace(/\/+$/, '')))
    write(db, 'api_url', defaultCloudUrl())
  write(db, 'category_initial_state', hasLiveRow(db, 'categories'))
  write(db, 'catalog_initial_state', hasLiveRow(db, 'products'))
}

const hasLiveRow = (db: Db, table: 'categories' | 'products'): string =>
  statement(db, `SELECT 1 FROM ${table} WHERE COALESCE(deleted_at, '') = '' LIMIT 1`).get() ? 'existing' : 'empty'
