/*
 * Brings a company's database to the state that selling needs: settings, owner, payment methods
 * and the identity of this computer. It runs in one transaction, so a failure that is not caught
 * leaves nothing half done. The order matters: missing settings come first because later steps
 * read them, and users come before the cash sessions that are matched to them. The steps can be
 * repeated, as they fill gaps, compare before writing or leave a marker in `settings`.
 */
import { randomBytes } from 'node:crypto'
import { hostname } from 'node:os'
import { defaultQuickBars } from '../../../common/company/quick-actions'
import { pinHashOf } from '../../access/operators/pin-hash'
import { localRegisterCode } from '../../cash/register-code'
import { now } from '../../frame/clock'
import { defaultCloudUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint } from '../../frame/settings'
import { hardwareIdentityHash } from '../../sync/device/identity'
import type { Db } from '../connection'
import { repairSales } from '../repairs/sales'
import { statement } from '../statements'
import { defaultSettings } from './default-settings'
import { seedPaymentMethods } from './payment-methods'

/** Everything a company's database must hold before its first sale. `db` is the open company's. */
export function seedDefaults(db: Db): void {
  db.transaction(() => {
    insertMissingSettings(db)
    // These one-time changes overwrite what the shop had set, which is why each needs a marker of
    // its own.
    runOnce(db, 'weight_kg_standard_v1120', { scale_auto_add: '1' })
    runOnce(db, 'fiscal_automatic_every_sale_v1074', { fiscal_issue_mode: 'automatic', fiscal_auto_issue: '1' })
    runOnce(db, 'pdv_only_mode_v1060', {
      waiter_app_enabled: '0',
      kitchen_auto_print_online: '0',
      service_charge_enabled: '0',
      active_business_model: 'market',
      business_vertical: 'retail',
      business_model: 'retail',
      storefront_pending_create: '',
      storefront_pending_create_payload: '',
      storefront_pending_config: '',
      storefront_pending_delivery_settings: '',
      storefront_pending_sync: '',
    })
    // Changes no setting; it just leaves its marker.
    runOnce(db, 'fiscal_656_guard_v487', {})
    runOnce(db, 'window_mode_migrated_210', { kiosk_default: '0' })
    // Must follow the step above. A file with neither marker ends at '0', because that step has
    // just reset it; one that already had the first marker keeps a '1', and any other value
    // becomes '0'.
    runOnce(db, 'window_mode_migrated_220', { kiosk_default: read(db, 'kiosk_default') === '1' ? '1' : '0' })
    seedOnboarding(db)
    // Versions under development spoke to a server on their own computer.
    if (['', 'http://localhost:3333', 'http://127.0.0.1:3333'].includes(read(db, 'api_url').replace(/\/+$/, '')))
      write(db, 'api_url', defaultCloudUrl())
    // Worked out anew at each run, from `categories` for the first and `products` for the second.
    for (const table of ['category', 'catalog'])
      write(db, `${table}_initial_state`, hasLiveRow(db, table === 'category' ? 'categories' : 'products'))

    // Before `recordThisComputer`, which looks up the operators of old cash sessions among the
    // users.
    seedOwner(db)
    seedPaymentMethods(db)
    recordThisComputer(db)
    repairSales(db)
  })()
}

/**
 * A missing setting and an empty one both give ''. Where the difference counts, ask for the row
 * itself.
 */
const read = (db: Db, key: string): string =>
  statement<{ value: string }>(db, 'SELECT value FROM settings WHERE key = ?').get(key)?.value ?? ''

/**
 * The WHERE leaves a row alone that already holds the value, so repeating a step changes nothing.
 */
function write(db: Db, key: string, value: string): void {
  statement(
    db,
    `INSERT INTO settings (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`,
  ).run(key, value)
}

function insertMissingSettings(db: Db): void {
  const insert = db.prepare('INSERT OR IGNORE INTO settings (key, value) VALUES (?, ?)')
  const core = {
    company_name: 'Minha Empresa',
    api_url: defaultCloudUrl(),
    tenant_id: '',
    auth_token: '',
    device_fingerprint: '',
    pdv_quick_actions_json: JSON.stringify(defaultQuickBars.retail),
    last_online_at: '',
    last_sync_at: '',
    last_clock_epoch: '0',
  }
  // A key in both objects takes its value from `defaultSettings`, which is spread last. Keys
  // already in the file are ignored, even with an empty value.
  for (const [key, value] of Object.entries({ ...core, ...defaultSettings })) insert.run(key, value)
}

/** A change of earlier settings that each database sees a single time; whoever sets them anew afterwards keeps them. */
function runOnce(db: Db, marker: string, changes: Record<string, string>): void {
  if (read(db, marker) === '1') return
  for (const [key, value] of Object.entries(changes)) write(db, key, value)
  // The marker shares the caller's transaction with the changes: neither is stored without the
  // other.
  write(db, marker, '1')
}

function seedOnboarding(db: Db): void {
  // An existing answer stands, a '0' too.
  if (statement(db, "SELECT 1 FROM settings WHERE key = 'onboarding_completed'").get()) return
  // The name is compared with the placeholder from `insertMissingSettings`, which must have run:
  // without it a missing name would read as '' and pass for a chosen one. Document, phone and
  // address filled in but the name still 'Minha Empresa' gives '0'.
  const filled = ['company_document', 'company_phone', 'company_address'].every(key => read(db, key))
  write(db, 'onboarding_completed', filled && read(db, 'company_name') !== 'Minha Empresa' ? '1' : '0')
}

/**
 * A row counts as live when `deleted_at` is NULL or empty, so a table with nothing but deleted
 * rows is 'empty'.
 */
const hasLiveRow = (db: Db, table: 'categories' | 'products'): string =>
  statement(db, `SELECT 1 FROM ${table} WHERE COALESCE(deleted_at, '') = '' LIMIT 1`).get() ? 'existing' : 'empty'

/** Digests of the two PINs that the first versions were delivered with. */
const deliveredPins = [
  'a665a45920422f9d417e4867efdc4fb8a04a1f3fff1fa07e998e86f7f7a27ae3',
  'a5f47b4c333f5fe4b703886e5930674cee10b66eab070511a599ee405e46e9a4',
]

/**
 * The random text is dropped once its hash is made, so no PIN can be told to anyone.
 */
const unknownPin = (): string => pinHashOf(randomBytes(48).toString('hex'))

/** The owner exists from the start, with a PIN that nobody knows: the first login asks for a personal one. */
function seedOwner(db: Db): void {
  const at = now()
  // Any user at all is enough to skip this, whatever the name or role.
  if (!statement(db, 'SELECT 1 FROM users LIMIT 1').get()) {
    statement(
      db,
      `INSERT INTO users (name, username, email, pin_hash, role, permissions_json, active, created_at, updated_at)
       VALUES ('Administrador', 'admin', '', ?, 'owner', '["*"]', 1, ?, ?)`,
    ).run(unknownPin(), at, at)
    write(db, 'first_admin_pin_pending', '1')
  }
  // A file from the first versions has its user already, so the insert above passed it by; its PIN
  // is replaced here instead.
  const delivered = statement<{ id: number }>(
    db,
    "SELECT id FROM users WHERE username = 'admin' AND pin_hash IN (?, ?) ORDER BY id LIMIT 1",
  ).get(...deliveredPins)
  if (delivered) {
    statement(db, 'UPDATE users SET pin_hash = ?, must_change_credentials = 0, updated_at = ? WHERE id = ?').run(
      unknownPin(),
      at,
      delivered.id,
    )
    write(db, 'first_admin_pin_pending', '1')
  }
  // A '1' written above or at an earlier run stays; '0' goes in where there is no answer yet.
  statement(db, "INSERT OR IGNORE INTO settings (key, value) VALUES ('first_admin_pin_pending', '0')").run()

  // A PIN names one person: the one who had it first. Deleted people hold none.
  statement(
    db,
    `UPDATE users SET active = 0, must_change_credentials = 1
     WHERE pin_hash <> '' AND (active <> 0 OR must_change_credentials <> 1)
       AND EXISTS (SELECT 1 FROM users first WHERE first.pin_hash = users.pin_hash AND first.id < users.id)`,
  ).run()
}

/** Sales and cash sessions say on which computer they were made; those from before that were made here. */
function recordThisComputer(db: Db): void {
  const fingerprint = deviceFingerprint()
  const register = localRegisterCode()
  // Caught here because an error that got out would undo the whole seeding. The hash stored
  // earlier then stays.
  try {
    write(db, 'device_hardware_hash', hardwareIdentityHash())
  } catch (error) {
    // The computer has not changed because Windows does not answer.
    appendRuntimeLog(`Identidade deste computador não conferida: ${messageOf(error)}`)
  }
  write(db, 'device_name', hostname())
  write(db, 'device_register_code', register)

  const blank = (column: string) => `TRIM(COALESCE(${column}, '')) = ''`
  // Touches blank cells only, so a session made on another computer keeps its origin. `value` is
  // SQL: a '?' with its bind, or an expression without any.
  const fill = (column: string, value: string, ...binds: unknown[]) =>
    statement(db, `UPDATE cash_sessions SET ${column} = ${value} WHERE ${blank(column)}`).run(...binds)
  fill('device_fingerprint', '?', fingerprint)
  fill('device_name', '?', hostname())
  fill('register_code', '?', register)
  // Two users of the same name: the lower id gets the session. A name that no user has leaves the
  // operator open.
  statement(
    db,
    `UPDATE cash_sessions SET operator_id = (SELECT MIN(id) FROM users WHERE name = operator_name)
     WHERE operator_id IS NULL AND EXISTS (SELECT 1 FROM users WHERE name = operator_name)`,
  ).run()
  // Relies on `operator_id`, so it has to come after the update above.
  for (const column of ['role', 'username'] as const)
    statement(
      db,
      `UPDATE cash_sessions SET operator_${column} = (SELECT ${column} FROM users WHERE id = operator_id)
       WHERE ${blank(`operator_${column}`)} AND EXISTS (SELECT 1 FROM users WHERE id = operator_id AND ${column} <> '')`,
    ).run()
  // A session still open gets 'open', one with any other status 'pending_review'; a review status
  // already there is kept.
  fill('review_status', "CASE status WHEN 'open' THEN 'open' ELSE 'pending_review' END")
}
