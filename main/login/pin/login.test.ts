/*
 * Drives login, takeover, handing back and logout through the shop's operator calls, with the
 * cloud replaced by a mock. A fresh shop with Rita, Juliana and the cashier Marcos stands before
 * each test, and the cloud fails at once unless a test makes it hang or answer. The results are
 * read from the returned operator or error, from the state in memory, and from the rows of
 * sessions and audit entries left in the database.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { pinHashOf } from '../../access/operators/pin-hash'
import { revokeLocalAdminSession } from '../../access/till/single-device'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { deviceFingerprint, setSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { control } from '../../server/memory'
import { serverRequest } from '../../server/request'
import { synchronizeLogin } from './login'

// Vitest lifts this above the imports, so the login code receives the mock and no request leaves
// the machine.
vi.mock('../../server/request', () => ({ serverRequest: vi.fn() }))

let shop: Shop
const marcosPin = '2580'
const [rita, juliana] = [1, 2]

beforeEach(async () => {
  // The reset drops the answers of the test before. The text 'fetch failed' reappears in the
  // message that a terminal shows further down.
  vi.mocked(serverRequest).mockReset().mockRejectedValue(new Error('fetch failed'))
  // This lives in a module and outlasts the shop; one test sets it to the present time, which the
  // next would otherwise inherit.
  control.silentAt = 0
  shop = await openShop({ settings: { tenant_id: 'mercearia' } })
  // The empty permissions_json matters: the first test expects Marcos to get his rights from his
  // role.
  shop.db
    .prepare(
      `INSERT INTO users (name, username, pin_hash, role, permissions_json, created_at, updated_at)
       VALUES ('Marcos', 'marcos', ?, 'cashier', '', '', '')`,
    )
    .run(pinHashOf(marcosPin))
})
afterEach(() => shop.close())

/**
 * Writes the row directly, so no login or audit entry arises that the tests would then have to
 * count.
 */
function openCash(operatorId: number | null, name: string): number {
  return Number(
    shop.db
      .prepare(
        `INSERT INTO cash_sessions (device_fingerprint, operator_id, operator_name, opened_at, status)
         VALUES (?, ?, ?, '', 'open')`,
      )
      .run(deviceFingerprint(), operatorId, name).lastInsertRowid,
  )
}
/**
 * Lists one user id for each session not yet ended, so a session left behind by an earlier login
 * shows up as an extra entry.
 */
const openSessions = () => shop.db.prepare('SELECT user_id FROM operator_sessions WHERE ended_at IS NULL').pluck().all()
/**
 * The background sync writes 'operator.login_auto_sync' at a moment no test controls, so actions
 * ending in 'sync' are left out.
 */
const audited = () =>
  shop.db.prepare("SELECT action FROM audit_logs WHERE action NOT LIKE '%sync' ORDER BY id").pluck().all()

// Marcos enters without Juliana logging out, and only his session may remain open.
test('a PIN opens one session, with the rights of the role where no list was stored', async () => {
  await shop.invoke('operator:login', { pin: julianaPin })
  const marcos = await shop.invoke('operator:login', { pin: marcosPin })
  expect(marcos).toMatchObject({ name: 'Marcos', assumedCashSession: null, syncInBackground: true })
  expect(marcos.permissions).toContain('table_partial_payment')
  expect(openSessions()).toEqual([marcos.id])
  expect(await shop.invoke('operator:current')).toMatchObject({ id: marcos.id, sessionId: marcos.sessionId })
})

// The preparations are functions because the shop does not exist yet when this table is built. A
// string has to occur somewhere in the error message, while a pattern has to match it. '5678a'
// fails the check for four to eight digits before anybody is looked up.
test.each([
  ['a wrong PIN', { pin: '8024' }, () => {}, 'PIN incorreto'],
  ['letters', { pin: '5678a' }, () => {}, 'PIN incorreto'],
  [
    'a company without its first PIN',
    { pin: ritaPin },
    () => setSetting('first_admin_pin_pending', '1'),
    'Defina primeiro o PIN do administrador.',
  ],
  [
    'a PIN of two people',
    { pin: julianaPin },
    () => shop.db.prepare('UPDATE users SET pin_hash = ?').run(pinHashOf(julianaPin)),
    'Existem operadores antigos com o mesmo PIN. Entre como administrador e defina PINs exclusivos.',
  ],
  [
    'a colleague while a cash session is open',
    { pin: marcosPin },
    () => openCash(juliana, 'Juliana'),
    'O caixa de Juliana ainda está aberto. Feche esse caixa antes de entrar com outro PIN. Um administrador pode entrar sem fechá-lo.',
  ],
  [
    'a database of another company',
    { pin: ritaPin },
    () => setSetting('operator_pin_tenant_id', 'padaria'),
    /^Proteção de contas/,
  ],
])('refuses %s and lets nobody in', async (_, request, prepare, message) => {
  prepare()
  await expect(shop.invoke('operator:login', request)).rejects.toThrow(message)
  // The refusals come before enterTill, so neither the memory nor the sessions nor the audit log
  // may show a trace.
  expect(state.currentOperator).toBeNull()
  expect(openSessions()).toEqual([])
  expect(audited()).toEqual([])
})

test('the operator of an open cash session comes back to it, the owner takes it over and leaves it open', async () => {
  const cash = openCash(juliana, 'Juliana')
  // Going on with one's own cash session is no takeover, hence null; Rita's login below names
  // Juliana instead.
  expect(await shop.invoke('operator:login', { pin: julianaPin })).toMatchObject({ assumedCashSession: null })

  const owner = await shop.invoke('operator:login', { pin: ritaPin })
  expect(owner.assumedCashSession).toEqual({ id: cash, operatorId: juliana, operatorName: 'Juliana' })
  expect(getCurrentOpenCashSession()?.id).toBe(cash)

  await shop.invoke('operator:logout')
  expect(openSessions()).toEqual([])
  expect(shop.db.prepare('SELECT status FROM cash_sessions').pluck().all()).toEqual(['open'])
  // The takeover follows the second login because the session is opened first. The last entry is a
  // handoff, not 'operator.logout', since the cash session was still open.
  expect(audited()).toEqual([
    'operator.login',
    'operator.login',
    'cash.admin_takeover',
    'operator.handoff_with_open_cash',
  ])
})

test('an administrator takes the till in the middle of a sale and hands it back', async () => {
  const cash = openCash(juliana, 'Juliana')
  await shop.invoke('operator:login', { pin: julianaPin })
  // The PIN of Marcos is right, but a cashier may not take over, and the failed attempt must leave
  // Juliana at the till.
  await expect(shop.invoke('operator:switch-admin', { pin: marcosPin })).rejects.toThrow('não possui autorização')
  expect(state.currentOperator?.id).toBe(juliana)

  expect(await shop.invoke('operator:switch-admin', { pin: ritaPin })).toMatchObject({
    id: rita,
    handoff: { active: true, originalOperatorId: juliana, originalOperatorName: 'Juliana' },
  })
  expect(getCurrentOpenCashSession()?.id).toBe(cash)

  expect(await shop.invoke('operator:return-to-cash-operator')).toMatchObject({
    id: juliana,
    restoredCashSession: { id: cash },
  })
  expect(openSessions()).toEqual([juliana])
  // Juliana is back at the till by now, so there is no administrator left who could hand it back.
  await expect(shop.invoke('operator:return-to-cash-operator')).rejects.toThrow('Somente o administrador que assumiu')
})

// Rita comes in by an ordinary login here, not by switching, and the cash session is closed behind
// her back.
test('the till is not handed back once its cash session is closed', async () => {
  openCash(juliana, 'Juliana')
  await shop.invoke('operator:login', { pin: ritaPin })
  shop.db.prepare("UPDATE cash_sessions SET status = 'closed'").run()
  await expect(shop.invoke('operator:return-to-cash-operator')).rejects.toThrow(
    'O caixa original não está mais aberto.',
  )
  expect(state.currentOperator?.id).toBe(rita)
})

test('a silent cloud keeps nobody out whose PIN is known here', async () => {
  // A promise that never settles is harsher than the usual rejection: a login that awaited it
  // would hang until the test timed out.
  vi.mocked(serverRequest).mockReturnValue(new Promise(() => {}))
  // Without a token the login would not try to refresh the people, and the silence would prove
  // nothing.
  setSetting('auth_token', 'token')
  const started = performance.now()
  await shop.invoke('operator:login', { pin: julianaPin })
  expect(performance.now() - started).toBeLessThan(1000)
})

test('a cloud that hangs keeps nobody waiting who mistyped, gives the till back or saves a person', async () => {
  // The completed first copy keeps these logins from waiting for the Host's data.
  setSettings({ ...host('terminal'), initial_master_sync_completed: '1' })
  openCash(juliana, 'Juliana')
  // Rita enters while the cloud still fails quickly; it starts to hang only afterwards.
  await shop.invoke('operator:login', { pin: ritaPin })
  vi.mocked(serverRequest).mockReturnValue(new Promise(() => {}))
  control.silentAt = Date.now()

  expect(await shop.invoke('operator:return-to-cash-operator')).toMatchObject({ id: juliana })
  await shop.invoke('operator:logout')
  // This terminal already has its list, so the wait for news is cut short and the message asks for
  // the PIN again.
  await expect(shop.invoke('operator:login', { pin: '8024' })).rejects.toThrow('Confira o PIN e digite novamente.')

  setSetting('device_role', 'host')
  await shop.invoke('operator:login', { pin: ritaPin })
  const nina = { name: 'Nina', username: 'nina', role: 'cashier', pin: '7391' }
  // Nina is saved here although her sync is still pending.
  expect(await shop.invoke('operator:save', nina)).toMatchObject({ ok: true, sync: { ok: false, pending: true } })
})

/**
 * Describes a signed-in computer that already has its list of people. It leaves out
 * initial_master_sync_completed, so each test decides whether the first copy is still due.
 */
const host = (role: string) => ({ auth_token: 'token', device_role: role, host_operators_ready: '1' })
const newcomer = { sourceMasterId: '9', name: 'Nina', username: 'nina', pin_hash: pinHashOf('7391'), role: 'cashier' }
/**
 * The list served below holds the owner and Nina but not Juliana, whose PIN must therefore stop
 * working on the terminal.
 */
const owner = { sourceMasterId: '1', name: 'Dona Rita', username: 'rita', pin_hash: pinHashOf(ritaPin), role: 'owner' }

test('a terminal gets a person whom only the Host knows; the Host itself knows everybody', async () => {
  setSettings({ ...host('terminal'), initial_master_sync_completed: '1' })
  // Only the path of the operators gets a list; every other request gets a plain active answer.
  vi.mocked(serverRequest).mockImplementation(async path =>
    path.startsWith('/api/sync/master/operators')
      ? { deviceRole: { role: 'terminal' }, operatorState: { ready: true, revision: 3, operators: [owner, newcomer] } }
      : { active: true },
  )
  expect(await shop.invoke('operator:login', { pin: '7391' })).toMatchObject({ name: 'Nina' })
  await expect(shop.invoke('operator:login', { pin: julianaPin })).rejects.toThrow('PIN incorreto')

  setSetting('device_role', 'host')
  // Clearing forgets the calls counted so far but keeps the answers, so a request by the Host
  // would be noticed.
  vi.mocked(serverRequest).mockClear()
  await expect(shop.invoke('operator:login', { pin: '8024' })).rejects.toThrow('PIN incorreto')
  expect(serverRequest).not.toHaveBeenCalled()
})

// The two fail at different points. '8024' is unknown and the question to the cloud fails, so no
// session is opened. Juliana's PIN is known, so she gets a session, which is undone when the first
// copy does not come.
test.each([
  ['that cannot ask for its people', '8024', 'Não foi possível atualizar os funcionários deste caixa. fetch failed'],
  ['without its first copy of the Host', julianaPin, /^A conexão caiu antes de a primeira cópia/],
])('a terminal %s lets nobody in', async (_, pin, message) => {
  setSettings(host('terminal'))
  await expect(shop.invoke('operator:login', { pin })).rejects.toThrow(message)
  expect(state.currentOperator).toBeNull()
  expect(openSessions()).toEqual([])
})

test('who is sent away while the data are on their way reads why', async () => {
  const operator = await shop.invoke('operator:login', { pin: julianaPin })
  // Deliberately not awaited: the session has to be revoked while the sync is still running. The
  // error must then carry the reason given to the revocation, not the general text about an ended
  // session.
  const waiting = synchronizeLogin(operator)
  const why = 'Este funcionário está com caixa aberto no balcão.'
  revokeLocalAdminSession(why)
  await expect(waiting).rejects.toThrow(why)
})
