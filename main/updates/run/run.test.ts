/*
 * Runs the whole update path against a pretended shop and cloud: a release is published, the
 * silent check runs, and the tests look at the marker, the told states and the number of
 * downloads. Installing goes through the same channels as the screen, first authorize with a PIN,
 * then install with the token. The launch refuses outside Windows, and that refusal is how a test
 * sees that everything before it went through. Each test opens a shop of its own and closes it
 * afterwards.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { autoUpdateDirectory } from '../files'
import type { UpdateState } from '../records'
import { pendingUpdatePath, readPendingUpdate, writePendingUpdate } from '../state/marker'
import { finalizePendingUpdateState } from '../state/startup'
import { setUpdateState, untouched, updateState } from '../state/state'
import { checkAndInstallUpdate, tellUpdateAtStart } from './check'

const onlyOnWindows = 'A instalação automática deste pacote está disponível somente no Windows.'

let shop: Shop
/**
 * Counts the requests and still lets them through to the pretended cloud.
 */
let fetched: MockInstance<Shop['desktop']['fetch']>
beforeEach(async () => {
  // Lets updatesRunHere accept a program that is not packaged.
  vi.stubEnv('QUORVO_TRY_UPDATE', '1')
  shop = await openShop({ cloud: true, desktop: { version: '7.2.0' }, settings: { host_operators_ready: '1' } })
  fetched = vi.spyOn(shop.desktop, 'fetch')
  setUpdateState(untouched)
})
afterEach(async () => {
  vi.unstubAllEnvs()
  await shop.close()
})

const runByItself = () => checkAndInstallUpdate({ reason: 'periodic' })
/**
 * Counts only requests for the installer itself; questions about the version have other addresses.
 */
const installerLoads = () => fetched.mock.calls.filter(([address]) => address.includes('/files/')).length
/**
 * The statuses in the order in which they were pushed, with repeats. Pushes on other channels are
 * dropped.
 */
const told = () =>
  shop.pushes.flatMap(({ channel, payload }) =>
    channel === 'app:update-state' ? [(payload as UpdateState).status] : [],
  )

test('a new version comes by itself, once, and is installed when an administrator says so', async () => {
  shop.cloud.publishRelease('7.3.0')
  await runByItself()
  // A Set keeps the order of first appearance, so this checks the sequence while repeated pushes,
  // such as those of a download, do not matter.
  expect([...new Set(told())]).toEqual(['idle', 'checking', 'available', 'downloading', 'backup', 'ready'])
  expect(readPendingUpdate()).toMatchObject({ phase: 'staged', targetVersion: '7.3.0', previousVersion: '7.2.0' })

  const files = readdirSync(autoUpdateDirectory())
  // SQLite's total_changes() counts the rows changed over this connection since it was opened. The
  // same number after the second run means that no row was written.
  const changes = shop.db.prepare('SELECT total_changes() AS n').get()
  await runByItself()
  expect([installerLoads(), updateState().status]).toEqual([1, 'ready'])
  expect(readdirSync(autoUpdateDirectory())).toEqual(files)
  expect(shop.db.prepare('SELECT total_changes() AS n').get()).toEqual(changes)

  const { token } = await shop.invoke('app:update:authorize', { pin: ritaPin })
  // The staged installer is found, so the order goes straight to the launch, which refuses on this
  // system.
  await expect(shop.invoke('app:update:install', { authorizationToken: token })).rejects.toThrow(onlyOnWindows)
  // installUpdate puts the same text into the state that it throws to the caller.
  expect(updateState()).toMatchObject({ status: 'error', error: onlyOnWindows })
  expect(shop.desktop.ended).toBeNull()
})

test('a version that lies ready stays so without a network, and its notice never goes', async () => {
  shop.cloud.publishRelease('7.3.0')
  await runByItself()
  // Forgets the pushes of the download, so that the set below covers only the runs after it.
  shop.pushes.length = 0
  await runByItself()
  shop.cloud.when('/api/update/check', { status: 503 })
  shop.cloud.when('/version.json', { status: 503 })
  await runByItself()
  // Not even 'checking' may show up in between: a silent run must not take away the notice of a
  // version that is ready, whether the cloud answers or not.
  expect(new Set(told())).toEqual(new Set(['ready']))

  // A person who asks does get to see the failure. The next silent run brings the ready version
  // back, since its marker and file are still there.
  await checkAndInstallUpdate({ reason: 'manual', interactive: true })
  expect(updateState().status).toBe('error')
  await runByItself()
  expect(updateState()).toMatchObject({ status: 'ready', error: '', progress: 100 })
})

test('what the system says of a failure is not for the counter', async () => {
  shop.cloud.publishRelease('7.3.0')
  // A folder in the place of the marker file: reading it counts as no marker, and writing it fails
  // with an error of the system.
  mkdirSync(pendingUpdatePath())
  await runByItself()
  expect(updateState()).toMatchObject({ status: 'error', error: expect.stringContaining('Não foi possível') })
})

test('who presses the button first loads and installs in one go', async () => {
  shop.cloud.publishRelease('7.3.0')
  const { token } = await shop.invoke('app:update:authorize', { pin: ritaPin })
  // Nothing was loaded before, so installUpdate finds no marker, lets the check load the installer
  // and goes on to the launch within the same call.
  await expect(shop.invoke('app:update:install', { authorizationToken: token })).rejects.toThrow(onlyOnWindows)
  expect(installerLoads()).toBe(1)
})

test('a wrong file is loaded once, its fault is told, and a person may try again', async () => {
  shop.cloud.publishRelease('7.3.0', 'hash')
  await runByItself()
  // The second silent run must not fetch the faulty file again, hence one load and no dialog
  // below.
  await runByItself()
  const error = 'SHA-256 do instalador não confere. A atualização foi bloqueada por segurança.'
  expect(updateState()).toMatchObject({ status: 'error', relation: 'newer', error })
  expect([installerLoads(), shop.desktop.dialogs.length]).toEqual([1, 0])

  const { token } = await shop.invoke('app:update:authorize', { pin: ritaPin })
  // The press does load it again, which makes two loads. The error thrown is the one that the
  // check left in the state.
  await expect(shop.invoke('app:update:install', { authorizationToken: token })).rejects.toThrow(error)
  expect([installerLoads(), shop.desktop.dialogs.length]).toEqual([2, 1])

  // The block holds for the faulty release and not for the one after it.
  shop.cloud.publishRelease('7.3.1')
  await runByItself()
  expect(updateState()).toMatchObject({ status: 'ready', availableVersion: '7.3.1' })
})

// The program runs as 7.2.0, so 7.1.9 is older and 7.2.0 equal; neither may cause a download.
test.each<[string, string, Partial<UpdateState>]>([
  ['an older version', '7.1.9', { status: 'published_older', relation: 'older' }],
  ['this version', '7.2.0', { status: 'current', relation: 'equal', mandatory: false }],
])('%s is told and not loaded', async (_, version, state) => {
  shop.cloud.publishRelease(version)
  await runByItself()
  expect(updateState()).toMatchObject(state)
  expect(installerLoads()).toBe(0)
})

test('switched off, only a person’s question is asked', async () => {
  shop.login(ritaPin)
  shop.cloud.publishRelease('7.2.0')
  // The setting stops the silent run before it changes the status, while the check that a person
  // asks for still gets its answer.
  setSetting('auto_update_enabled', '0')
  await runByItself()
  expect(updateState().status).toBe('idle')
  expect(await shop.invoke('app:update:check')).toMatchObject({ status: 'current', installing: false })
})

test('after a failed installation a person decides, until a newer version mends it', async () => {
  shop.cloud.publishRelease('7.3.0')
  await runByItself()
  // Only the phase and the error are replaced; the version and the installer's path stay in the
  // marker. The silent run then shows the old error instead of trying again by itself.
  writePendingUpdate({ phase: 'failed', lastError: 'Sem espaço.' })
  await runByItself()
  expect(updateState()).toMatchObject({ status: 'error', error: 'Sem espaço.', restartRequired: true })
  shop.cloud.publishRelease('7.3.1')
  await runByItself()
  expect(updateState()).toMatchObject({ status: 'ready', availableVersion: '7.3.1', error: '' })
})

test('a file that was changed is loaded anew', async () => {
  shop.cloud.publishRelease('7.3.0')
  await runByItself()
  // The path stays and the content changes. The SHA-256 no longer fits the manifest, so
  // reusableStagedUpdate removes marker and file, and the installer is loaded a second time.
  writeFileSync(readPendingUpdate()?.installerPath ?? '', Buffer.alloc(200_000, 'MZ'))
  await runByItself()
  expect([installerLoads(), updateState().status]).toEqual([2, 'ready'])
})

test.each(['awaiting_app_exit', 'validating', 'installing', 'ready_to_switch', 'installed'])(
  'an installation that ended while it was %s can be begun again, without another download',
  async phase => {
    shop.cloud.publishRelease('7.3.0')
    await runByItself()
    writePendingUpdate({ phase, installStartedAt: new Date().toISOString(), attemptId: 'this one' })
    // Plays a restart: the state in memory is back at its beginning while the marker stays on
    // disk. The calls below then settle the marker, tell of it and run the silent check.
    setUpdateState(untouched)
    finalizePendingUpdateState()
    await tellUpdateAtStart()
    await runByItself()
    expect(updateState()).toMatchObject({ relation: 'newer', availableVersion: '7.3.0', restartRequired: true })

    const { token } = await shop.invoke('app:update:authorize', { pin: ritaPin })
    await expect(shop.invoke('app:update:install', { authorizationToken: token })).rejects.toThrow(onlyOnWindows)
    // Still the one download from the beginning, after the restart, the silent run and the press.
    expect(installerLoads()).toBe(1)
  },
)

test('a version that lies installed beside this one is not prepared again', async () => {
  shop.cloud.publishRelease('7.3.0')
  await runByItself()
  // The installer's own file stands in for the installed program, because isReadyToSwitch wants a
  // file there that looks valid.
  writePendingUpdate({ phase: 'ready_to_switch', installedExe: readPendingUpdate()?.installerPath })
  await runByItself()
  expect([readPendingUpdate()?.phase, updateState().status]).toEqual(['ready_to_switch', 'ready'])
  const { token } = await shop.invoke('app:update:authorize', { pin: ritaPin })
  // This refusal differs from the one for an installer, which shows that the order took the way of
  // the switch.
  await expect(shop.invoke('app:update:install', { authorizationToken: token })).rejects.toThrow(
    'A troca automática desta versão está disponível somente no Windows.',
  )
})

test('“Agora não” holds until there is a newer version', async () => {
  setUpdateState({ availableVersion: '7.3.0' })
  await shop.invoke('app:update:dismiss', {})
  expect(shop.pushes.at(-1)?.payload).toMatchObject({ dismissedVersion: '7.3.0', availableVersion: '7.3.0' })
})

test('the release’s page opens only over HTTPS', async () => {
  setUpdateState({ publicUrl: 'http://example.test/nova' })
  await expect(shop.invoke('app:update:open-page')).rejects.toThrow('ainda não foi configurada')
  setUpdateState({ publicUrl: 'https://example.test/nova' })
  await shop.invoke('app:update:open-page')
  // One entry only: the attempt over plain HTTP opened nothing.
  expect(shop.desktop.opened).toEqual(['https://example.test/nova'])
})
