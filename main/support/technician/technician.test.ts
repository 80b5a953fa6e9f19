/*
 * Runs technician sessions from link to end on one till of a test shop, with a bakery as second
 * company in the same cloud. Most tests record the shop's sign-in, follow a link with a prepared
 * dialog answer, let the session end in some way and compare the sign-in with the record. Who is
 * at the till is asked through operator:current, because a returning person is put back only when
 * the page asks. The shared company, till and bakery are built anew before each test.
 */
import { readFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('./consent')),
  ...(await import('./session')),
  ...(await import('./state')),
  ...(await import('../../frame/settings')),
  ...(await import('../../database/companies/saved-accounts')),
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../access/till/presence')),
})

let company: Company<Awaited<ReturnType<typeof modules>>>
let till: (typeof company)['computers'][number]
type Account = (typeof company)['account']
/** Another company of the same cloud, with a Host and goods of its own. */
let bakery: Account

beforeEach(async () => {
  company = await openCompany({ computers: 1, modules })
  till = company.computers[0]!
  bakery = company.cloud.addCompany({ name: 'Padaria Sol' })
  company.cloud.addDevice(bakery, 'padaria')
  company.cloud.changeInPanel(bakery, { name: 'Sonho', price: 7, stock: 5 })
  till.modules.stockProduct({ name: 'Arroz', price: 10 })
})
afterEach(() => company.close())

const linkTo = (account: Account, minutes?: number) =>
  `quorvoonline://maintenance?token=${company.cloud.openMaintenance(account, minutes)}`

const accepts = 0
/** Follows a link as a person would, who then presses the button with this number. */
function follow(link: string, answer: number | null = accepts) {
  // The answer must be queued before the request, because the dialog takes it during the call. If
  // no dialog opens, it stays in the queue for the next one.
  till.desktop.answers.push(answer)
  return till.modules.requestMaintenanceConsent(link)
}

/**
 * Arroz was stocked in the shop and Sonho in the bakery, so this list tells whose file is open.
 */
const products = () => till.db.prepare('SELECT name FROM products WHERE active = 1 ORDER BY name').pluck().all()
/**
 * The order matters: a test below takes the shop's own token from position 1.
 */
const signIn = () =>
  (['tenant_id', 'auth_token', 'api_url', 'api_route_mode', 'company_name', 'maintenance_active'] as const).map(key =>
    till.modules.getSetting(key),
  )
const whole = () => ({
  settings: till.db.prepare('SELECT * FROM settings ORDER BY key').all(),
  operator: till.state.currentOperator,
  presence: till.modules.presenceState(),
})

test('a link that leads nowhere changes nothing, and the person reads why', async () => {
  till.login(julianaPin)
  const before = whole()
  const own = () => linkTo(company.account)
  // The first three carry a token the cloud has just issued, so it is the added server that gets
  // them refused. The last two fail on the token's length, one too short and one far too long.
  const strangers = [
    [`${own()}&server=http://cloud.example.test`, 'O acesso técnico exige um servidor HTTPS válido.'],
    [`${own()}&server=https://cloud.example.test`, 'O link veio de cloud.example.test, diferente do Cloud'],
    [`${own()}&server=https://a:b@127.0.0.1`, 'contém credenciais inválidas'],
    ['quorvoonline://maintenance?token=1234567890123456789', 'Acesso técnico incompleto.'],
    [`quorvoonline://maintenance?token=${'x'.repeat(1e6)}`, 'Acesso técnico incompleto.'],
  ] as const
  for (const [link, message] of strangers) await expect(follow(link), message).rejects.toThrow(message)
  // Nobody was even asked.
  expect(till.desktop.dialogs).toEqual([])
  // Five refused links left five unused acceptances behind. Without this the next question would
  // be accepted instead of turned down.
  till.desktop.answers.length = 0

  // Button 1 refuses, and null stands for a dialog closed without a choice; both count as a
  // denial.
  for (const answer of [1, null]) expect(await follow(own(), answer)).toEqual({ ok: false, denied: true })

  const unheard = 'A rota de manutenção não está disponível em /api/index.php.'
  // Here consent is given, so each failure comes from the exchange with the cloud that follows it.
  const refusals = [
    [{ status: 403, body: { error: 'Link já usado.' } }, 'Link já usado.'],
    [{ status: 403 }, 'Acesso técnico recusado (HTTP 403).'],
    [{ as: 'html' }, unheard],
    [{ status: 404 }, unheard],
    [{ status: 200, body: { token: 'x' } }, 'O servidor não retornou uma sessão técnica válida.'],
    [{ as: 'cut' }, 'Não foi possível alcançar'],
  ] as const
  for (const [behaviour, message] of refusals) {
    const mend = company.cloud.when('/api/auth/maintenance', behaviour)
    await expect(follow(own()), message).rejects.toThrow(message)
    mend()
  }
  // Makes the sign-in fail halfway through writing. Its transaction takes back the settings
  // already written, and since the operator is put aside only after it, Juliana is still at the
  // till.
  till.db.exec(`CREATE TRIGGER full_disk BEFORE INSERT ON settings WHEN NEW.key = 'maintenance_active'
    BEGIN SELECT RAISE(ABORT, 'disk full'); END`)
  await expect(follow(own())).rejects.toThrow('disk full')
  expect(whole()).toEqual(before)
})

test('a cloud that only knows the direct form of its addresses lets the technician in', async () => {
  company.cloud.when('/api/auth/maintenance', { status: 404, form: 'rewrite' })
  await follow(linkTo(company.account))
  expect(till.modules.getSetting('api_route_mode')).toBe('direct')
})

test('a technician works in the shop under a sign-in of their own; without a network all is as it was', async () => {
  const { id } = till.login(julianaPin)
  await till.invoke('cash:open', { openingAmount: 50 })
  await till.invoke('ui:activity')
  const before = signIn()
  const ownToken = before[1]!
  const saved = till.modules.readSavedAccountVault()

  await follow(linkTo(company.account))
  expect(await till.invoke('operator:current')).toMatchObject({
    maintenance: true,
    permissions: ['*'],
    sessionId: null,
  })
  expect(await till.invoke('account:state')).toMatchObject({
    active: true,
    maintenance: true,
    maintenanceTenantName: 'Mercearia da Rita',
  })
  expect(till.modules.getSetting('auth_token')).not.toBe(ownToken)
  // Listing the accounts during a session must not store the technician's sign-in among the saved
  // ones.
  await till.invoke('auth:saved-accounts')
  expect(till.modules.readSavedAccountVault()).toEqual(saved)
  // Moves what is still in the write-ahead log into the database file. Otherwise the search below
  // could miss a token that was written but not yet there. The shop's token is kept in the
  // settings meanwhile, but must not be legible in the file.
  till.db.pragma('wal_checkpoint(TRUNCATE)')
  expect(readFileSync(till.state.databasePath).includes(ownToken)).toBe(false)
  const refusal = 'Encerre primeiro o acesso técnico pelo botão de manutenção no topo do sistema.'
  for (const refused of [
    till.invoke('operator:logout'),
    till.invoke('operator:login', { pin: ritaPin }),
    till.invoke('auth:switch-saved', { tenantId: bakery.tenantId }),
    till.invoke('auth:remove-saved', { tenantId: company.account.tenantId }),
    till.invoke('auth:prepare-add-account'),
    till.invoke('server:configure', { apiUrl: company.cloud.url }),
  ])
    await expect(refused).rejects.toThrow(refusal)

  // The cloud cannot be told of the end now, and its answer is not waited for: all that the shop
  // gets back lies in its own file.
  till.offline(true)
  expect(await till.invoke('maintenance:end')).toMatchObject({ ok: true, restored: true, operatorRestored: true })
  expect(signIn()).toEqual(before)
  expect(await till.invoke('operator:current')).toMatchObject({ id, name: 'Juliana' })
  expect(await till.invoke('cash:quick-status')).toMatchObject({ session: { operator_id: id, status: 'open' } })
  expect(await till.invoke('maintenance:end')).toEqual({ ok: true, active: false })
})

test('another company is another file, and nothing of either reaches the other one', async () => {
  till.login(julianaPin)
  await till.exchange()
  const before = signIn()
  const home = till.state.databasePath
  // How many goods the cloud knows before the visit; the same number at the end shows that no
  // bakery goods were added.
  const sent = company.account.catalog.size
  // Sold without a network: the shop's own cloud has not heard of it yet.
  till.offline(true)
  await till.invoke('cash:open', { openingAmount: 0 })
  await till.invoke('sales:create', { items: [{ id: 1, quantity: 1 }], payments: [till.modules.cash(10)] })
  till.offline(false)

  await follow(linkTo(bakery))
  expect(till.state.databasePath).not.toBe(home)
  expect(till.role).toBe('terminal')
  await till.exchange()
  expect(products()).toEqual(['Sonho'])
  expect(await till.invoke('operator:current')).toMatchObject({ maintenance: true })
  // The sale made offline stays in the shop's file during the visit, so neither cloud account has
  // a sale yet.
  expect([bakery.catalog.size, bakery.sales.size, company.account.sales.size]).toEqual([1, 0, 0])

  // What the former page had under way was meant for other books, here and on the way back.
  const sale = { items: [{ id: 1, quantity: 1 }], payments: [till.modules.cash(7)] }
  await till.invoke('maintenance:end')
  await expect(till.invoke('sales:create', sale)).rejects.toThrow('Entre com o seu PIN')
  // Nobody has asked who is at the till since the last end, so Juliana is still only on her way
  // back. Putting the operator aside must keep her then, not replace her with nobody.
  await follow(linkTo(bakery))
  await expect(till.invoke('sales:create', sale)).rejects.toThrow('Entre com o seu PIN')

  // A second link: the first company is left for the shop's own, and back again.
  await follow(linkTo(company.account))
  // The bakery session is ended before the companies are compared, so the second link finds the
  // shop's file open and signs in there.
  expect([till.state.databasePath, ...products()]).toEqual([home, 'Arroz'])
  await follow(linkTo(bakery))
  // During a session this ends the technician's access; the shop itself stays signed in, as the
  // comparison below shows.
  await till.invoke('auth:logout')
  expect([till.state.databasePath, ...products()]).toEqual([home, 'Arroz'])
  expect(signIn()).toEqual(before)
  expect(await till.invoke('operator:current')).toMatchObject({ name: 'Juliana' })
  await till.exchange()
  expect([company.account.catalog.size, company.account.sales.size, bakery.sales.size]).toEqual([sent, 1, 0])
})

test('a company in which this computer gets no part is left at once', async () => {
  till.login(julianaPin)
  const before = signIn()
  // Both answers succeed but name no role, so joining fails after the technician was already
  // signed in to the bakery's file. The visit then goes home before it passes the error on.
  company.cloud.when('/api/devices/register', { status: 200, body: { ok: true, device: { id: 'x' } } })
  company.cloud.when('/api/sync/device-role', { status: 200, body: { ok: true } })
  await expect(follow(linkTo(bakery))).rejects.toThrow('O Cloud não informou a função deste computador')
  expect(signIn()).toEqual(before)
  expect(await till.invoke('operator:current')).toMatchObject({ name: 'Juliana' })
  expect(bakery.master.snapshot).toBeNull()
})

test('after a sudden end the shop has its own company back, and asks for a PIN', async () => {
  till.login(julianaPin)
  const before = signIn()
  await follow(linkTo(bakery))
  await till.kill()
  // The way home outlives the kill, so the shop is restored although the access has time left. Who
  // was at the till was held in memory alone, hence the PIN.
  till.modules.resumeTechnicianSession()
  expect(signIn()).toEqual(before)
  expect(products()).toEqual(['Arroz'])
  expect(await till.invoke('operator:current')).toBeNull()

  // In the shop's own company the technician goes on, but whoever was there before does not come back by themselves.
  await follow(linkTo(company.account))
  await till.kill()
  // No way home is recorded this time and the access still runs, so the technician is put at the
  // till again and the clock for the end is set.
  till.modules.resumeTechnicianSession()
  expect(await till.invoke('operator:current')).toMatchObject({ maintenance: true })
  await till.invoke('maintenance:end')
  expect(signIn()).toEqual(before)
  expect(await till.invoke('operator:current')).toBeNull()
})

test.each([
  ['the owner after nine minutes', ritaPin, 9, 'Dona Rita'],
  ['nobody where the owner left long ago', ritaPin, 180, undefined],
  ['whoever sells, however long it took', julianaPin, 180, 'Juliana'],
])('after a technician %s is at the till again without a PIN', async (_, pin, minutes, name) => {
  till.login(pin)
  // The access lasts 600 minutes, longer than the 180 of the slowest case, so it is ended by hand
  // and not by its hour.
  await follow(linkTo(company.account, 600))
  // Only the date is faked; timers stay real, so the calls below still finish. Nine minutes are
  // 540,000 ms, within the 600,000 that a manager may be away. Juliana is not held to that limit.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })
  try {
    expect(await till.invoke('maintenance:end')).toMatchObject({ operatorRestored: name !== undefined })
    expect((await till.invoke('operator:current'))?.name).toBe(name)
  } finally {
    vi.useRealTimers()
  }
})

test('the session ends on its minute by itself', async () => {
  till.login(julianaPin)
  const before = signIn()
  // Two sixtieths of a minute are two seconds, so the watch is set for about 2,001 ms and not for
  // its usual 20 seconds.
  await follow(linkTo(bakery, 2 / 60))
  expect(till.modules.hasTechnician()).toBe(true)
  // An access past its hour still counts as a technician until it is ended, so this waits for the
  // ending itself.
  await vi.waitUntil(() => !till.modules.hasTechnician(), { timeout: 5000 })
  expect(signIn()).toEqual(before)
  expect(await till.invoke('operator:current')).toMatchObject({ name: 'Juliana' })
  expect(till.pushes.at(-1)?.channel).toBe('maintenance:ended')
})

test('links wait for each other, and a failure is told', async () => {
  till.login(julianaPin)
  const titles = () => till.desktop.dialogs.map(({ options }) => options.title)
  expect(till.modules.handleMaintenanceLink('quorvoonline://other')).toBe(false)
  // Taken in order: the first link is accepted, the message about its failure is dismissed, and
  // the next question is refused.
  till.desktop.answers.push(accepts, 0, 1)
  // Thirty-two characters pass the length check that nineteen failed above, so consent is asked
  // first and the failure follows it.
  till.modules.handleMaintenanceLink(`quorvoonline://maintenance?token=${'x'.repeat(32)}`)
  till.modules.handleMaintenanceLink(linkTo(bakery))
  till.modules.handleMaintenanceLink(linkTo(company.account))
  await vi.waitUntil(() => titles().length === 3, { timeout: 5000 })
  expect(titles()).toEqual(['Permitir acesso técnico?', 'Acesso técnico', 'Permitir acesso técnico?'])
  expect(till.modules.hasTechnician()).toBe(false)
})
