import { randomBytes } from 'node:crypto'
import { ownerAdminNames } from '../../../common/people/roles'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { setSetting } from '../../frame/settings'
import { pinHashOf } from './pin-hash'

/** Digests of the two PINs that the first versions were delivered with. */
const deliveredPins = [
  'a665a45920422f9d417e4867efdc4fb8a04a1f3fff1fa07e998e86f7f7a27ae3',
  'a5f47b4c333f5fe4b703886e5930674cee10b66eab070511a599ee405e46e9a4',
]

const unknownPin = (): string => pinHashOf(randomBytes(48).toString('hex'))

/** The owner exists from the start, with a PIN that nobody knows: the first login asks for a personal one. */
export function seedOwner(db: Db): void {
  const at = now()
  if (!statement(db, 'SELECT 1 FROM users LIMIT 1').get()) {
    statement(
      db,
      `INSERT INTO users (name, username, email, pin_hash, role, permissions_json, active, created_at, updated_at)
       VALUES ('Administrador', 'admin', '', ?, 'owner', '["*"]', 1, ?, ?)`,
    ).run(unknownPin(), at, at)
    setSetting('first_admin_pin_pending', '1')
  }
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
    setSetting('first_admin_pin_pending', '1')
  }
  statement(db, "INSERT OR IGNORE INTO settings (key, value) VALUES ('first_admin_pin_pending', '0')").run()

  // A PIN names one person: the one who had it first, but an owner before anybody else, or nobody would administer the
  // shop. Deleted people hold none.
  const names = ownerAdminNames.map(name => `'${name}'`).join()
  const rank = (person: string) => `(${person}.active = 1 AND pdv_fold(${person}.role) IN (${names}), -${person}.id)`
  statement(
    db,
    `UPDATE users SET active = 0, must_change_credentials = 1
     WHERE pin_hash <> '' AND (active <> 0 OR must_change_credentials <> 1)
       AND EXISTS (SELECT 1 FROM users first WHERE first.pin_hash = users.pin_hash AND ${rank('first')} > ${rank('users')})`,
  ).run()
}
