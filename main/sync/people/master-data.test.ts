/*
 * Runs the exchange of master data between whole computers, each with its own database, against a
 * simulated cloud. Most tests write rows by SQL at the Host, let it send, let the till ask, and
 * compare what both databases hold. People and debts share names, texts and numbers on purpose, so
 * that a record matched by the wrong trait shows up as a mixed, doubled or lost debt. Later tests
 * move the Host role, put back older copies, spoil answers and kill a computer halfway.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

/**
 * Given to `openCompany` as a function and reached through `computer.modules`, so that the same
 * call works on the settings and database of the computer it is taken from.
 */
const modules = async () => ({
  ...(await import('./host-master')),
  ...(await import('./priority')),
  ...(await import('../../access/operators/pin-hash')),
  ...(await import('../../cleanup/scopes')),
  ...(await import('../../credit/sale/terms')),
  ...(await import('../../database/files/used-numbers')),
  ...(await import('../../finance/ledger/from-host')),
  ...(await import('../../frame/settings')),
  ...(await import('../../sale/sale-fixtures')),
})
type Modules = Awaited<ReturnType<typeof modules>>

let company: Company<Modules>
let host: Computer<Modules>
let till: Computer<Modules>
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [Computer<Modules>, Computer<Modules>]
})
afterEach(() => company.close())

/**
 * Two SQL values in one text: it fits only where `created_at` and `updated_at` stand next to each
 * other in the column list.
 */
const at = "'2026-03-01T12:00:00.000Z', '2026-03-01T12:00:00.000Z'"
const rows = ({ db }: Computer<Modules>, sql: string) => db.prepare(sql).raw().all()
/**
 * The Host goes first, or the till would ask for a copy that lacks the change. The answer is the
 * till's.
 */
const share = async () => {
  await host.modules.syncHostMasterData()
  return till.modules.syncHostMasterData()
}
/** Whose the entries are, and how much. */
const owed = (computer: Computer<Modules>) =>
  rows(
    computer,
    `SELECT customers.notes, accounts.description, amount - paid_amount FROM accounts
     JOIN customers ON customers.id = customer_id WHERE accounts.deleted_at = '' ORDER BY 1, 2`,
  )

/** Two people of one name, each with a bill of the same text and day. */
function twoAnas() {
  // Only notes, amount and day of creation tell the two apart: 30 belongs to 'loira', 70 to
  // 'ruiva'. Swapped links would therefore show in `owed`.
  host.db.exec(`
    INSERT INTO vendors (id, name, created_at, updated_at) VALUES (5, 'Carla', ${at});
    INSERT INTO customers (id, name, notes, vendor_id, created_at, updated_at) VALUES
      (11, 'Ana', 'loira', 5, '2026-03-01T12:00:00.000Z', ''), (12, 'Ana', 'ruiva', NULL, '2026-03-02T12:00:00.000Z', '');
    INSERT INTO accounts (id, type, description, amount, customer_id, purchase_id, due_date, created_at, updated_at) VALUES
      (21, 'receivable', 'Conserto', 30, 11, 1, '2026-04-01', ${at}),
      (22, 'receivable', 'Conserto', 70, 12, NULL, '2026-04-01', ${at})`)
}

test('a till gets the Host’s records under its own numbers, beside those that it made itself', async () => {
  twoAnas()
  till.db.exec(`
    INSERT INTO customers (id, name, notes, created_at, updated_at) VALUES (11, 'Beto', 'do caixa', ${at});
    INSERT INTO accounts (id, type, description, amount, customer_id, due_date, created_at, updated_at)
      VALUES (21, 'receivable', 'Fiado', 5, 11, '2026-04-01', ${at})`)
  // The till already uses 11 and 21 for Beto and his debt, the very numbers that the Host sends
  // for others. Taken over by number, Ana would overwrite him. The counts are of received rows and
  // leave his out.
  expect(await share()).toMatchObject({ ok: true, pulled: true, customers: 2, accounts: 2 })

  const all = [
    ['do caixa', 'Fiado', 5],
    ['loira', 'Conserto', 30],
    ['ruiva', 'Conserto', 70],
  ]
  expect(owed(till)).toEqual(all)
  // Bill 21 names purchase 1 at the Host. The till keeps no such link, as that number could mean
  // another purchase here.
  expect(rows(till, 'SELECT DISTINCT purchase_id FROM accounts')).toEqual([[null]])
  // The join drops whoever has no vendor, so only 'loira' remains: her link to Carla holds under
  // the till's numbers, and her balance of 30 comes from the open bill.
  expect(
    rows(
      till,
      'SELECT customers.notes, vendors.name, credit_balance FROM customers JOIN vendors ON vendors.id = vendor_id',
    ),
  ).toEqual([['loira', 'Carla', 30]])
  till.login(ritaPin)
  // The till's own entry existed before the copy came, so the highest id is that of a received
  // one.
  const received = till.db.prepare('SELECT MAX(id) FROM accounts').pluck().get() as number
  expect(() => till.modules.assertNotHostManaged([received])).toThrow('gerenciados pelo computador Host')

  // Once more, and as a whole copy: nobody is written again, and nobody made here disappears.
  const written = () => till.db.prepare('SELECT total(id), group_concat(updated_at) FROM customers').raw().get()
  // `updated_at` of all customers in one text: a single row written again would change it.
  const before = written()
  // With revision 0 the till counts as having nothing, and the cloud sends the whole copy again.
  till.modules.setSettings({ host_master_revision: '0' })
  await share()
  expect(written()).toEqual(before)
  expect(owed(till)).toEqual(all)

  host.db.exec("UPDATE customers SET notes = 'morena' WHERE id = 12; DELETE FROM customers WHERE id = 11")
  // One row altered and one gone travel as a difference; the second call finds nothing left to
  // send.
  expect(await host.modules.syncHostMasterData()).toMatchObject({ mode: 'delta', changed: 1, removed: 1 })
  expect(await host.modules.syncHostMasterData()).toMatchObject({ unchanged: true })
  expect(await till.modules.pullHostMasterChangesInBackground()).toMatchObject({ changed: 1 })
  // The customer deleted at the Host stays here as an inactive row, while Beto, who never came
  // from the Host, stays active.
  expect(rows(till, 'SELECT notes, active FROM customers ORDER BY notes')).toEqual([
    ['do caixa', 1],
    ['loira', 0],
    ['morena', 1],
  ])

  till.modules.cleanupEverything()
  // The cleanup emptied the till although the Host has sent nothing new since. The next pull must
  // still bring the Host's records back; the till's own debt stays gone.
  await till.modules.pullHostMasterChangesInBackground()
  expect(owed(till)).toEqual([['morena', 'Conserto', 70]])
})

test('a new PIN, a way to pay and a dismissal are at the till with its next question', async () => {
  await share()
  till.login(julianaPin)
  // Written straight into the tables, past the operator screens, so that the exchange itself has
  // to notice the changes.
  host.db.exec(`UPDATE payment_methods SET name = 'Pix da loja' WHERE code = 'pix_manual';
    UPDATE users SET pin_hash = '${host.modules.pinHashOf('4321')}' WHERE username = 'rita'`)
  host.modules.setSettings({ company_phone: '1133334444', cash_register_code: 'CX-HOST' })
  // Both computers get a register code of their own, to show below that this setting doesn't
  // travel while the company's phone does.
  till.modules.setSettings({ cash_register_code: 'CX-2' })
  await host.modules.runPriorityMasterSync()
  await till.modules.runPriorityMasterSync()
  expect(rows(till, "SELECT name FROM payment_methods WHERE code = 'pix_manual'")).toEqual([['Pix da loja']])
  expect(till.modules.getSetting('company_phone')).toBe('1133334444')
  expect(till.modules.getSetting('cash_register_code')).toBe('CX-2')
  // The changed row is Rita's, so Juliana's session goes on.
  expect(till.state.currentOperator?.name).toBe('Juliana')
  expect(till.modules.activeUsersByPin('4321')).toHaveLength(1)

  // Rita now enters with the new PIN, and dismisses Juliana with her own rights.
  host.login('4321')
  const juliana = host.db.prepare("SELECT id FROM users WHERE username = 'juliana'").pluck().get()
  await host.invoke('operator:delete', { id: juliana, confirmed: true } as never)
  // No exchange is called between the dismissal and this question: the dismissal has already sent
  // the list and had it confirmed.
  expect(await host.invoke('operator:sync-status')).toMatchObject({ pending: false, error: '' })
  await till.modules.runPriorityMasterSync()
  expect(till.state.currentOperator).toBeNull()
  // Ending the session isn't enough: the window has to be told why, or the operator would be out
  // without a word.
  expect(till.pushes.find(({ channel }) => channel === 'operator:session-revoked')?.payload).toMatchObject({
    message: 'Este acesso foi removido pelo administrador no Host.',
  })
})

test('a till becomes the Host: it takes over the company, and every debt keeps its person everywhere', async () => {
  twoAnas()
  host.db.exec(`
    INSERT INTO sales (id, number, customer_id, subtotal, total, payment_method, status, created_at)
      VALUES (1, '1', 12, 70, 70, 'credit_store', 'credit_receivable', '2026-03-01');
    INSERT INTO credit_sales (id, sale_id, customer_id, first_due_date, created_at, updated_at)
      VALUES (1, 1, 12, '2026-04-01', ${at});
    INSERT INTO credit_installments (credit_sale_id, installment_number, due_date, amount, account_id, created_at, updated_at)
      VALUES (1, 1, '2099-04-01', 70, 22, ${at});
    UPDATE accounts SET category = 'Fiado / convênio', due_date = '2099-04-01' WHERE id = 22`)
  // The till must know the two Anas before it adds a third with the same name, bill text and due
  // date; nothing but the remembered Host numbers and the notes keeps them apart afterwards.
  await share()
  till.db.exec(`
    INSERT INTO customers (name, notes, created_at, updated_at) VALUES ('Ana', 'do caixa', ${at});
    INSERT INTO accounts (type, description, amount, customer_id, due_date, created_at, updated_at)
      SELECT 'receivable', 'Conserto', 5, id, '2026-04-01', '2026-03-09', '' FROM customers WHERE notes = 'do caixa'`)
  // What the Host gave on credit is part of the limit here.
  const ruiva = {
    id: till.db.prepare("SELECT id FROM customers WHERE notes = 'ruiva'").pluck().get(),
    credit_limit: 100,
  }
  // Limit 100 less the 70 owed from the Host's sale leaves 30, so 31 is one too much. The space
  // after R$ is a non-breaking one, as currency formatting writes it.
  expect(() => till.modules.assertWithinCreditLimit(ruiva, 31)).toThrow('Disponível: R$\u00a030,00')
  // The last that the Host sent, and the till hasn't asked for yet.
  host.db.exec('UPDATE accounts SET amount = 31 WHERE id = 21')
  // The cloud now holds 31 for 'loira' while the till still has 30.
  await host.modules.syncHostMasterData()

  company.cloud.moveHost(company.account, till.modules.getSetting('cloud_device_id'))
  // The new Host has to take over what the cloud holds before it sends its own full copy; sent the
  // other way round, 30 would replace 31 for everybody.
  expect(await till.modules.syncHostMasterData()).toMatchObject({ pushed: true, mode: 'full' })
  expect(till.role).toBe('host')
  const all = [
    ['do caixa', 'Conserto', 5],
    ['loira', 'Conserto', 31],
    ['ruiva', 'Conserto', 70],
  ]
  expect(owed(till)).toEqual(all)

  expect(await host.modules.syncHostMasterData()).toMatchObject({ pulled: true })
  expect(host.role).toBe('terminal')
  expect(owed(host)).toEqual(all)
  // Two Anas of its own and the till's one make three. Five would mean that the former Host took
  // its own people back as strangers.
  expect(rows(host, 'SELECT COUNT(*) FROM customers')).toEqual([[3]])
  // Taking over has settled: the new Host finds no difference to send again.
  expect(await till.modules.syncHostMasterData()).toMatchObject({ unchanged: true })

  // What the former Host gave on credit is paid at the new one.
  till.db.exec('UPDATE accounts SET paid_amount = 50 WHERE amount = 70')
  await till.modules.syncHostMasterData()
  await host.modules.pullHostMasterChangesInBackground()
  // The payment arrives at the account behind the instalment and goes on to it: 50 of 70 is paid,
  // so it stays open and 20 remains as the balance.
  expect(rows(host, 'SELECT paid_amount, status FROM credit_installments')).toEqual([[50, 'open']])
  expect(rows(host, "SELECT credit_balance FROM customers WHERE notes = 'ruiva'")).toEqual([[20]])
})

test('who asks before the new Host has sent anything still ends with its numbers', async () => {
  const third = await company.join()
  // Position matters: the comparisons below expect host, till, third in this order.
  const computers = [host, till, third]
  // Each counts for itself.
  till.db.exec(`INSERT INTO customers (id, name, notes, created_at, updated_at) VALUES (11, 'Beto', 'do caixa', ${at})`)
  // The next person made here gets number 41, which the other computers don't give to the same
  // person.
  host.db.exec("UPDATE sqlite_sequence SET seq = 40 WHERE name = 'users'")
  host.login(ritaPin)
  await host.invoke('operator:save', { name: 'Tiago', username: 'tiago', pin: '7412', role: 'cashier' } as never)
  twoAnas()
  // The Host is first in the list, so both others find its copy ready.
  for (const computer of computers) await computer.modules.runPriorityMasterSync()
  const people = (computer: Computer<Modules>) => rows(computer, 'SELECT id, username, active FROM users ORDER BY id')
  // Debts are those of the Host alone, as all must show the same; people are kept per computer,
  // since ids differ.
  const before = { debts: owed(host), people: computers.map(people) }

  company.cloud.moveHost(company.account, till.modules.getSetting('cloud_device_id'))
  // `third` and the former Host ask before `till`, the new Host, has run even once. Whatever they
  // take in that gap must not spoil what it sends later; the further rounds give wrong numbers
  // time to show.
  for (const computer of [third, host, third, till, host, third, host, third])
    await computer.modules.runPriorityMasterSync()
  expect(computers.map(({ role }) => role)).toEqual(['terminal', 'host', 'terminal'])
  expect(computers.map(owed)).toEqual([before.debts, before.debts, before.debts])
  // Ids are compared too: nobody was renumbered, doubled or retired by the move.
  expect(computers.map(people)).toEqual(before.people)
  // Rita was logged in all along; the change from Host to terminal must not end her session.
  expect(host.state.currentOperator?.name).toBe('Dona Rita')
})

test('a voucher counts where it was issued, and at no other Host: there it would be worth double', async () => {
  // Foreign keys are off because `return_id` gets the voucher's number with no return made for it.
  // The voucher counts in cents and the balance in whole units, so 700 there is 7 here.
  const giveVoucher = ({ db }: Computer<Modules>, number: number) =>
    db.exec(`PRAGMA foreign_keys = OFF;
      INSERT INTO customer_credit_vouchers447 (code, return_id, customer_id, issued_cents, balance_cents, status,
        origin_device, origin_register, created_at)
      SELECT 'V${number}', ${number}, id, 700, 700, 'active', '', '', '' FROM customers;
      UPDATE customers SET store_credit_balance = store_credit_balance + 7, updated_at = 'v${number}'`)
  const balance = (computer: Computer<Modules>) => rows(computer, 'SELECT store_credit_balance FROM customers')
  const moveTo = (computer: Computer<Modules>) =>
    company.cloud.moveHost(company.account, computer.modules.getSetting('cloud_device_id'))
  host.db.exec(`INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', ${at})`)
  giveVoucher(host, 1)
  await share()
  // The till's balance starts from 0, not from the Host's 7: the later 7 is this voucher alone.
  giveVoucher(till, 1)
  // The last one before it breaks: the cloud never hears of it.
  giveVoucher(host, 2)
  moveTo(till)
  await till.modules.syncHostMasterData()
  // 14 here would mean that the Host's voucher could be spent at both computers.
  expect(balance(till)).toEqual([[7]])
  await host.modules.syncHostMasterData()
  // Both of its own vouchers, 7 + 7, survive although the new Host sends a balance of 7.
  expect(balance(host)).toEqual([[14]])

  moveTo(host)
  await host.modules.syncHostMasterData()
  await till.modules.syncHostMasterData()
  // Moving the role back changes neither sum: each computer still counts its own vouchers.
  expect([balance(host), balance(till)]).toEqual([[[14]], [[7]]])
})

test('a Host that was put back from an older copy gets back what came after it', async () => {
  const { databasePath } = host.state
  await share()
  // A copy in memory from before the two Anas: it has neither them nor their bills.
  const older = host.db.serialize()
  twoAnas()
  await share()
  host.stop()
  // SQLite would otherwise play the later write-ahead log into the older file, and the copy would
  // no longer be an old one.
  for (const end of ['-wal', '-shm']) rmSync(`${databasePath}${end}`, { force: true })
  writeFileSync(databasePath, older)
  // Run on the closed file before the Host opens it, and through the till's modules because the
  // Host is stopped.
  till.modules.passUsedNumbers(databasePath)
  await host.start()
  // A third Ana, made after the restoring: she must be taken for neither of the two that come
  // back.
  host.db.exec(`INSERT INTO customers (name, notes, created_at, updated_at) VALUES ('Ana', 'nova', '2026-03-03', '')`)
  await share()
  expect(owed(host)).toEqual(owed(till))
  // Equal lists could also both be empty; two debts must really be there.
  expect(owed(host)).toHaveLength(2)
  // The restored Host lacked 'loira' and 'ruiva' when it started. All three being active shows
  // that this gap wasn't sent out as two deletions.
  for (const computer of [host, till])
    expect(rows(computer, 'SELECT notes, active FROM customers ORDER BY notes')).toEqual([
      ['loira', 1],
      ['nova', 1],
      ['ruiva', 1],
    ])
})

test('a till that was updated takes over what its older version left out of the Host’s copy, once', async () => {
  twoAnas()
  await share()
  // Stands for a field that an older version didn't store.
  till.db.exec("UPDATE customers SET notes = ''")
  // With the revision unchanged nothing is compared, so the gap stays.
  expect(await share()).toMatchObject({ changed: 0 })
  // Another version noted as the reader makes the next exchange take the Host's copy in full.
  till.modules.setSetting('host_master_read_by', '1.0.5')
  await share()
  expect(owed(till)).toEqual([
    ['loira', 'Conserto', 30],
    ['ruiva', 'Conserto', 70],
  ])
  // The version is noted anew by then, so the full reading isn't repeated.
  expect(await share()).toMatchObject({ changed: 0 })
})

test('a cloud that was put back from an older copy gets everything again', async () => {
  const { master } = company.account
  await share()
  // A deep copy, since the simulated cloud goes on changing `master` itself.
  const older = structuredClone(master)
  twoAnas()
  host.modules.stockProduct({ name: 'Arroz' })
  await share()
  // Written back into the same object, which the simulated cloud keeps using.
  Object.assign(master, older)
  // The cloud is now behind what the Host sent last. A difference would rest on records that the
  // cloud no longer has, so everything goes again.
  expect(await host.modules.syncHostMasterData()).toMatchObject({ pushed: true, mode: 'full' })
  expect(master.snapshot).toMatchObject({ productCount: 1, customers: [{ notes: 'loira' }, { notes: 'ruiva' }] })
  expect(await host.modules.syncHostMasterData()).toMatchObject({ unchanged: true })
})

test.each([
  ['lost', { as: 'lost' }],
  ['late', { late: 300 }],
  ['half', { as: 'half' }],
  ['a web page', { as: 'html' }],
  ['done twice', { twice: true }],
] as const)('an answer that is %s leaves everybody once, and nothing half', async (_, behaviour) => {
  // Gives both sides a common state first, so that the spoiled requests carry a change and not the
  // first copy.
  await share()
  twoAnas()
  // With `once: false` the behaviour holds for further requests too, until `end()` is called.
  const end = company.cloud.when('/api/sync/master', { ...behaviour, once: false })
  // Whether the call fails depends on the behaviour; what counts is the state at the end.
  await host.modules.syncHostMasterData().catch(() => {})
  // A change between two attempts: repeating the first sending unaltered would leave 'ruiva'
  // behind.
  host.db.exec("UPDATE customers SET notes = 'morena' WHERE id = 12")
  await host.modules.syncHostMasterData().catch(() => {})
  await till.modules.runPriorityMasterSync().catch(() => {})
  end()
  await share()
  expect(owed(till)).toEqual([
    ['loira', 'Conserto', 30],
    ['morena', 'Conserto', 70],
  ])
  // An entry sent or received twice would show here as a third customer, even one without a debt.
  expect(rows(till, 'SELECT COUNT(*) FROM customers')).toEqual([[2]])
  expect(await share()).toMatchObject({ changed: 0 })
})

test('a till that dies while the first copy arrives has each record once afterwards', async () => {
  const people = host.db.prepare('INSERT INTO customers (name, created_at, updated_at) VALUES (?, ?, ?)')
  // Names repeat three times over, 3000 rows with 1000 names, so only `created_at` tells the
  // records apart.
  host.db.transaction(() => {
    for (let one = 0; one < 3000; one++) people.run(`Cliente ${one % 1000}`, `2026-03-01T12:00:${one}`, '')
  })()
  await host.modules.syncHostMasterData()
  // Not awaited, as it has to be cut off in the middle; the catch takes the failure that the kill
  // may cause.
  till.modules.syncHostMasterData().catch(() => {})
  // Waits for the first rows and gives way on each round, so that the next piece can be written.
  while (!till.db.prepare('SELECT COUNT(*) FROM customers').pluck().get()) await new Promise(setImmediate)
  await till.kill()
  // Proves that the kill came midway; with all 3000 there the rest would test nothing.
  expect(till.db.prepare('SELECT COUNT(*) FROM customers').pluck().get()).toBeLessThan(3000)
  await till.modules.syncHostMasterData()
  // The first number shows that none is missing or doubled, the second that they are 3000
  // different records.
  expect(rows(till, 'SELECT COUNT(*), COUNT(DISTINCT created_at) FROM customers')).toEqual([[3000, 3000]])
})
