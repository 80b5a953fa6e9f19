/*
 * Checks who gets into a till after typing a PIN, and when. The modules that would reach the cloud
 * or the Host are mocked, while the settings live in a test shop, so each case is a mix of stored
 * settings and one mock that answers, fails or hangs. A till without the completed flag must be
 * refused until rules and goods are there; a till that has the flag must open whatever the sync
 * does.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { hydrateCompanyBootstrapFromCloud } from '../../company/bootstrap'
import { Failure } from '../../frame/failure'
import { getSetting, type SettingsMap, setSettings } from '../../frame/settings'
import { ensureExactCatalogReadyForPin } from '../catalog/upload/replica/pin'
import { syncHostMasterData } from '../people/host-master'
import { synchronizeEverything } from './everything'
import { synchronizeAfterPinLogin } from './pin-login'

vi.mock('../../company/bootstrap')
// The answer carries a csc so that the first test can see it come out as an empty string.
vi.mock('../../fiscal/mode/refresh', () => ({ refreshFiscalStateFromCloud: async () => ({ ok: true, csc: 'secret' }) }))
vi.mock('../../fiscal/queue/run', async actual => ({
  ...(await actual<object>()),
  processFiscalRetryQueue: async () => ({ ok: true, queue: [] }),
}))
vi.mock('../catalog/upload/replica/pin')
vi.mock('../people/host-master')
vi.mock('./everything')

const login = { operatorId: 2, operatorName: 'Juliana', sessionId: 7 }
const received: SettingsMap = { host_master_revision: '4', host_master_ready: '1' }
const whole = { ok: true as const, expected: 3, remote: 3, local: 3 }
/**
 * Stands for an exchange that hangs: it neither resolves nor rejects, so only the patience limit
 * can end the wait.
 */
const never = new Promise<never>(() => {})

let shop: Shop
beforeEach(() => {
  vi.mocked(hydrateCompanyBootstrapFromCloud).mockResolvedValue({ ok: true })
  vi.mocked(synchronizeEverything).mockResolvedValue({ ok: true } as never)
  vi.mocked(ensureExactCatalogReadyForPin).mockResolvedValue(whole)
  // Answering ok is not enough here. The login reads the revision and the ready mark back from the
  // settings, so the mock has to store them as well.
  vi.mocked(syncHostMasterData).mockImplementation(async () => {
    setSettings(received)
    return { ok: true }
  })
})
afterEach(() => shop.close())

const till = async (settings: SettingsMap = {}) => {
  shop = await openShop({ settings: { auth_token: 'token', device_role: 'terminal', ...settings } })
}
const told = () =>
  shop.pushes
    .filter(({ channel }) => channel === 'sync:login-state')
    .map(({ payload }) => (payload as { status: string }).status)

test('the first person at a new till gets in when the whole copy is there', async () => {
  await till()
  const done = await synchronizeAfterPinLogin(login)
  expect(done).toMatchObject({ status: 'completed', operatorId: 2, fiscalState: { csc: '' } })
  expect([told(), getSetting('initial_master_sync_completed')]).toEqual([['syncing', 'completed'], '1'])
})

// The second row answers ok but stores nothing, which must still refuse the login. The last two
// rows fail in different ways, a plain fetch error and a Failure with a timeout code, and both
// must end in the sentence about the lost connection.
test.each([
  [
    'the rules',
    () => vi.mocked(syncHostMasterData).mockResolvedValue({ ok: false, error: 'O Host não respondeu.' }),
    'O Host não respondeu.',
  ],
  [
    'the rules, without a word',
    () => vi.mocked(syncHostMasterData).mockResolvedValue({ ok: true }),
    'Não foi possível confirmar a configuração',
  ],
  [
    'the goods',
    () => vi.mocked(ensureExactCatalogReadyForPin).mockRejectedValue(new Error('fetch failed')),
    'A conexão caiu',
  ],
  [
    'the goods, on a line that hangs',
    () =>
      vi
        .mocked(ensureExactCatalogReadyForPin)
        .mockRejectedValue(new Failure('SERVER_CONNECT_TIMEOUT', 'A conexão com o Cloud oscilou.')),
    'A conexão caiu',
  ],
])('nobody gets in without %s, and hears why; the next try ends it', async (_, fail, sentence) => {
  await till()
  fail()
  await expect(synchronizeAfterPinLogin(login)).rejects.toThrow(sentence)
  expect(shop.pushes.at(-1)!.payload).toMatchObject({
    message: 'A primeira sincronização deste caixa não foi concluída.',
  })
  // In the rows about the goods the rules were already stored by the first try, so the second one
  // goes straight on to the catalog; in the rows about the rules this brings them in.
  vi.mocked(syncHostMasterData).mockImplementation(async () => {
    setSettings(received)
    return { ok: true }
  })
  vi.mocked(ensureExactCatalogReadyForPin).mockResolvedValue(whole)
  expect(await synchronizeAfterPinLogin(login)).toMatchObject({ status: 'completed' })
})

test.each([
  ['offline', new Failure('SERVER_TIMEOUT', 'Demorou')],
  ['error', new Failure('SYNC_VERSION_INCOMPATIBLE', 'Atualize o Host')],
])('whoever worked here before gets in whatever happens: %s', async (status, failure) => {
  await till({ ...received, initial_master_sync_completed: '1' })
  vi.mocked(synchronizeEverything).mockRejectedValue(failure)
  expect(await synchronizeAfterPinLogin(login)).toMatchObject({ status, error: failure.message })
})

test.each([
  ['a new till waits three minutes', {}, 180_000, 'ainda está em andamento'],
  ['every other waits five seconds', { initial_master_sync_completed: '1' }, 5000, 'background'],
])('%s', async (_, settings, ms, outcome) => {
  // The Host's rules already stand, so the run gets past them and hangs in the exchange itself.
  await till({ ...received, ...settings })
  vi.useFakeTimers()
  vi.mocked(synchronizeEverything).mockReturnValue(never)
  // A new till is refused with an error and any other gets a status, so both endings are turned
  // into one string that the table can compare.
  const entering = synchronizeAfterPinLogin(login).then(
    ({ status }) => status,
    (error: Error) => error.message,
  )
  let end = ''
  entering.then(how => (end = how))
  // One millisecond before the limit nothing may have settled, and the last millisecond must
  // settle it: 179,999 and 1 for a new till, 4999 and 1 for the others.
  await vi.advanceTimersByTimeAsync(ms - 1)
  expect(end).toBe('')
  await vi.advanceTimersByTimeAsync(1)
  expect(end).toContain(outcome)
})
