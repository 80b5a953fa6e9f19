/*
 * Opens real database files and checks what each opening leaves in them: the first rows of a new
 * file, triggers and views put right, an old file's gaps filled, a failed step undone, and
 * companies kept apart. The tests talk to the database through the shared `state.db`, so they
 * close it before they prepare or copy a file by hand and read it again after `initDb`. What an
 * opening tells the person is read from `opening`, which is shared as well.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyComputer } from '../../tests/empty-computer'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { databasePathForTenant, writeActiveAccountMarker } from './companies/active-account'
import { activateTenantDatabase, closeDatabase } from './companies/switch'
import { PdvDatabase } from './connection'
import { keepTableList } from './files/table-list'
import { initDb, opening } from './open'
import { steps } from './steps'

emptyComputer()

/**
 * The next start of the program in small. `initDb` finds the path through the active company, so
 * the same file opens again as long as the marker stays as it is.
 */
const reopen = () => {
  closeDatabase()
  initDb()
}
/**
 * Goes past the program's own way of selling, so what else changes in the database is the work of
 * its triggers alone.
 */
const sell = (number: string, total = 10) =>
  state.db
    .prepare(
      `INSERT INTO sales (number, subtotal, total, payment_method, created_at)
       VALUES (?, ?, ?, 'pix_manual', '2026-03-04T15:00:00.000Z')`,
    )
    .run(number, total, total)
const saleNumbers = () => state.db.prepare('SELECT number FROM sales ORDER BY id').pluck().all()

test('a new company starts with its tables, settings, owner and payment methods', () => {
  initDb()
  expect(getSetting('printer_width')).toBe('80')
  expect(state.db.prepare('SELECT username, role, active FROM users').all()).toEqual([
    { username: 'admin', role: 'owner', active: 1 },
  ])
  expect(getSetting('first_admin_pin_pending')).toBe('1')
  expect(state.db.prepare("SELECT code FROM payment_methods WHERE kind = 'pix' AND active = 1").pluck().all()).toEqual([
    'pix_manual',
  ])
  // Inactive methods count here too, whereas the check above looks at the active ones of kind
  // `pix` alone.
  expect(state.db.prepare('SELECT COUNT(*) FROM payment_methods').pluck().get()).toBe(11)
})

test('a second opening writes nothing to the schema, and a third nothing at all', () => {
  initDb()
  const schema = () => state.db.prepare('SELECT * FROM sqlite_master').all()
  const first = schema()
  sell('1')
  reopen()
  expect(schema()).toEqual(first)
  // Settings are compared from the second opening on, because that one may still write some; the
  // schema must stand still from the first.
  const rows = () => state.db.prepare('SELECT * FROM settings ORDER BY key').all()
  const before = [schema(), rows()]
  reopen()
  // Counts the rows changed since this connection was opened, even those given the value they
  // already had. `recordChoice` calls `setSetting` at each opening, so 0 also means that an
  // unchanged setting isn't written again.
  expect(state.db.prepare('SELECT total_changes()').pluck().get()).toBe(0)
  expect([schema(), rows()]).toEqual(before)
})

test('what another hand lets happen at each sale goes when the file is opened, and the sums are right', () => {
  initDb()
  sell('1')
  const sums = () => state.db.prepare('SELECT sum(sales) AS sales, sum(total) AS total FROM sales_sums').get()
  // Two kinds of meddling: a trigger under an unknown name that spoils totals, and one of the
  // program's own names with a body that does nothing. The second can't be found by its name, only
  // by what it says.
  state.db.exec(`CREATE TRIGGER de_fora AFTER INSERT ON sales BEGIN UPDATE sales SET total = 1 WHERE id = NEW.id; END;
    DROP TRIGGER sales_sums_insert; CREATE TRIGGER sales_sums_insert AFTER INSERT ON sales BEGIN SELECT 1; END`)
  sell('2')
  reopen()
  sell('3')
  // Sale 2 keeps the 1 that the strange trigger gave it: the opening removes the trigger, not its
  // past effects. The sums take the rows as they are, 10 + 1 + 10 = 21, and include sale 2, which
  // was inserted while `sales_sums_insert` did nothing.
  expect(state.db.prepare('SELECT total FROM sales ORDER BY id').pluck().all()).toEqual([10, 1, 10])
  expect(sums()).toEqual({ sales: 3, total: 21 })
})

test('what an older version said under the same names gives way to what this one says', () => {
  initDb()
  type Known = { type: string; name: string; tbl_name: string; sql: string }
  const objects = () => state.db.prepare<[], Known>('SELECT type, name, tbl_name, sql FROM sqlite_master').all()
  // Indexes that SQLite makes by itself for a UNIQUE or PRIMARY KEY have no `sql`, hence the `?.`.
  const followed = objects().filter(
    ({ type, sql }) => ['trigger', 'view'].includes(type) || sql?.includes(' UNIQUE INDEX '),
  )
  for (const { type, name, tbl_name } of followed) {
    // The table's first column, enough for a plain index that can be made on any table. It is
    // asked for only when an index is replaced.
    const column = () => state.db.prepare('SELECT name FROM pragma_table_info(?)').pluck().get(tbl_name)
    const former =
      type === 'trigger'
        ? 'AFTER DELETE ON settings BEGIN SELECT 1; END'
        : type === 'view'
          ? 'AS SELECT 1 AS id'
          : `ON ${tbl_name} (${column()})`
    // Name and kind stay and only the meaning changes, so an upgrade that merely asked whether the
    // name exists would leave these in place.
    state.db.exec(`DROP ${type} ${name}; CREATE ${type} ${name} ${former}`)
  }
  // An opening ends with this list, so it is written anew from the replaced objects, as if an
  // older version had closed the file in this state.
  keepTableList(state.db, databasePathForTenant(''))
  reopen()
  // Each followed object must be back with its exact `sql`; other objects may stand beside them.
  expect(objects()).toEqual(expect.arrayContaining(followed))
})

test('an old database gets what it lacks and keeps what it has', () => {
  const path = databasePathForTenant('')
  mkdirSync(dirname(path), { recursive: true })
  const old = new PdvDatabase(path)
  // Each odd value is a case for the upgrade: an empty barcode, a unit in small letters, a wrong
  // check digit, a sale shortly after midnight UTC, and a counter at 9 while the highest item is
  // 7.
  old.exec(`
    CREATE TABLE settings (key TEXT PRIMARY KEY, value TEXT NOT NULL DEFAULT '');
    INSERT INTO settings VALUES ('printer_width', '58');
    CREATE TABLE products (id INTEGER PRIMARY KEY AUTOINCREMENT, barcode TEXT UNIQUE, name TEXT NOT NULL,
      unit TEXT DEFAULT 'UN', price REAL NOT NULL DEFAULT 0, created_at TEXT NOT NULL, updated_at TEXT NOT NULL);
    INSERT INTO products (barcode, name, unit, created_at, updated_at) VALUES
      ('', 'Queijo Minas', 'kg', '', ''), ('7891000000011', 'Café Tradicional 500g', 'UN', '', '');
    CREATE TABLE sales (id INTEGER PRIMARY KEY AUTOINCREMENT, number TEXT NOT NULL UNIQUE, subtotal REAL NOT NULL,
      total REAL NOT NULL, payment_method TEXT NOT NULL, status TEXT NOT NULL DEFAULT 'completed', created_at TEXT NOT NULL);
    INSERT INTO sales (number, subtotal, total, payment_method, created_at)
      VALUES ('1', 25.5, 25.5, 'pix_manual', '2025-11-05T02:30:00.000Z');
    CREATE TABLE "sale_items" (id INTEGER PRIMARY KEY AUTOINCREMENT, sale_id INTEGER NOT NULL REFERENCES sales(id),
      product_id INTEGER NOT NULL REFERENCES products(id), description TEXT NOT NULL, quantity REAL NOT NULL,
      unit_price REAL NOT NULL, cost REAL NOT NULL, total REAL NOT NULL);
    INSERT INTO sale_items VALUES (7, 1, 1, 'Queijo Minas', 0.5, 51, 20, 25.5);
    DELETE FROM sqlite_sequence WHERE name = 'sale_items';
    INSERT INTO sqlite_sequence VALUES ('sale_items', 9);`)
  old.close()

  initDb()
  const { db } = state
  expect(getSetting('printer_width')).toBe('58')
  // The empty barcode becomes NULL, which a UNIQUE column may hold many times, while '' fits only
  // once. The other gets its right EAN-13 check digit: 789100000001 weighs 7 + 24 + 9 + 3 + 3 =
  // 46, and 4 are missing to 50.
  expect(db.prepare('SELECT barcode, product_type, unit, natural_sort_key FROM products').all()).toEqual([
    { barcode: null, product_type: 'weight', unit: 'KG', natural_sort_key: 'queijo minas' },
    {
      barcode: '7891000000014',
      product_type: 'product',
      unit: 'UN',
      natural_sort_key: expect.stringContaining('cafe'),
    },
  ])
  // 02:30 UTC on the 5th is 23:30 on the 4th at UTC-3, so the sale belongs to the day before. Half
  // a kilo at a cost of 20 makes 10, and 25.5 - 10 leaves 15.5.
  expect(
    db.prepare('SELECT business_date, product_cost_total, net_profit, origin_device_name FROM sales').get(),
  ).toEqual({
    business_date: '2025-11-04',
    product_cost_total: 10,
    net_profit: 15.5,
    origin_device_name: getSetting('device_name'),
  })
  // The old file had no table of payments: this one is made from the sale's own `payment_method`
  // and `total`.
  expect(db.prepare('SELECT method_name, amount, status FROM sale_payments').all()).toEqual([
    { method_name: 'PIX manual', amount: 25.5, status: 'approved' },
  ])
  // Leaves out `product_id`, which the old table demanded, so the insert works only if the upgrade
  // loosened that column.
  const { lastInsertRowid } = db
    .prepare(
      "INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total) VALUES (1, 'Taxa', 1, 5, 0, 5)",
    )
    .run()
  // The counter stood at 9. Had it been lost on the way, the highest id of 7 would lead to 8, a
  // number already given once.
  expect(lastInsertRowid).toBe(10)
  expect(db.pragma('foreign_keys', { simple: true })).toBe(1)
  // The file had tables but no `database_program_version`, so `openAndUpgrade` copies it before it
  // changes anything.
  expect(
    readdirSync(join(dirname(path), 'backups')).some(name => name.startsWith('quorvo-before-update-v1.0.6-')),
  ).toBe(true)
})

test('a step that fails changes nothing, is told and is tried again: the file is not at fault', () => {
  initDb()
  sell('1')
  closeDatabase()
  let fails = true
  // `steps` is shared by all openings in this process, so the `finally` below must take this one
  // out again, or later tests would run it too.
  steps.push({
    name: 'teste',
    once: '1',
    run: db => {
      db.exec('UPDATE sales SET total = total + 1')
      if (fails) throw new Error('fora de ordem')
    },
  })
  try {
    const total = () => state.db.prepare('SELECT total FROM sales').pluck().get()
    initDb()
    // 10 and not 11: the step's UPDATE was rolled back with its error. `initDb` still returns with
    // an open database, and no recovery was started.
    expect([total(), opening.recovery]).toEqual([10, null])
    expect(opening.notice).toContain('teste: fora de ordem')
    fails = false
    reopen()
    reopen()
    // Two more openings add 1 only once: after its first success a step with the same `once` isn't
    // run again.
    expect(total()).toBe(11)
  } finally {
    steps.pop()
  }
})

test("another company's file in this company's folder is kept and not used", () => {
  writeActiveAccountMarker('outra')
  initDb()
  setSetting('tenant_id', 'outra')
  sell('9')
  closeDatabase()
  writeActiveAccountMarker('loja-1')
  mkdirSync(dirname(databasePathForTenant('loja-1')), { recursive: true })
  // Only the main file is copied, so the database is closed first. The `tenant_id` inside still
  // says `outra`, and `connectOwn` goes by that, not by the folder.
  copyFileSync(databasePathForTenant('outra'), databasePathForTenant('loja-1'))

  initDb()
  expect(saleNumbers()).toEqual([])
  // The dot matches no line break and `$` stands for the very end, so this is the folder named in
  // the last paragraph of the notice.
  const folder = /guardado em (.+)\.$/.exec(opening.notice)?.[1]
  expect(existsSync(join(folder!, 'quorvo.db'))).toBe(true)
})

test('each company has its own data, there and back', () => {
  initDb()
  sell('antes da conta')
  // The first company to be activated takes over what was sold before there was an account;
  // `loja-2` below starts empty.
  const first = activateTenantDatabase('loja-1', 'Loja 1')
  // What this version has just made needs no copy from before an update.
  expect(existsSync(join(dirname(first.path), 'backups'))).toBe(false)
  // Writes the owner into the file itself, which `connectOwn` compares with the active company at
  // a later opening.
  setSetting('tenant_id', 'loja-1')
  sell('loja 1')
  const epoch = state.tenantRuntimeEpoch
  activateTenantDatabase('loja-2', 'Loja 2')
  expect(state.tenantRuntimeEpoch).toBe(epoch + 1)
  expect(saleNumbers()).toEqual([])
  setSetting('tenant_id', 'loja-2')

  expect(activateTenantDatabase('loja-1', 'Loja 1')).toEqual(first)
  expect(saleNumbers()).toEqual(['antes da conta', 'loja 1'])
  // The company is already the active one, so there is nothing to switch.
  expect(activateTenantDatabase('loja-1', 'Loja 1').changed).toBe(false)
})
