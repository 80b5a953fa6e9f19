import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { appendFileSync, copyFileSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { state } from '../../frame/state'
import { updateAuthorization } from '../authorization'
import { sha256File } from '../download/installer-files'
import { autoUpdateDirectory } from '../files'
import { writeProgram } from '../helper/helper-fixtures'
import type { PendingUpdateMarker } from '../records'
import { readPendingUpdate, writePendingUpdate } from '../state/marker'
import { updateState } from '../state/state'
import { useUpdateHelper } from './helper-files'
import { launchPreparedVersion, launchStagedUpdate, updateInstallInFlight } from './launch'

const built = mkdtempSync(join(tmpdir(), 'update-helper-'))
beforeAll(() => {
  const build = "import { buildUpdateHelper } from './tools/build.mjs'; await buildUpdateHelper(process.argv[1])"
  execFileSync(process.execPath, ['--input-type=module', '-e', build, built])
  writeFileSync(join(built, 'package.json'), '{"type":"module"}')
  useUpdateHelper(built)
})
afterAll(() => rmSync(built, { recursive: true, force: true }))

let shop: Shop
let marker: PendingUpdateMarker
let helpers: ChildProcess[]
const platform = process.platform

beforeEach(async () => {
  helpers = []
  shop = await openShop({ login: ritaPin, settings: { tenant_id: 'loja-1', host_operators_ready: '1' } })
  Object.defineProperty(process, 'platform', { value: 'win32' })
  const installerPath = join(autoUpdateDirectory(), 'QuorvoOnline-Setup-2.0.0.exe')
  writeProgram(installerPath, 'sleep 9')
  marker = writePendingUpdate({
    phase: 'staged',
    targetVersion: '2.0.0',
    installerPath,
    installerSha256: await sha256File(installerPath),
    installerSize: statSync(installerPath).size,
  })
  // What the two scripts do on Windows: they hand the payload to the helper and stay as long as it.
  const { start } = shop.machine
  shop.machine.start = (program, args, options) => {
    const child = start(program, args, options) as ReturnType<typeof start> & { ends(code: number): void }
    const payload = readFileSync(args.at(-1)!)
    const { helperProgram } = JSON.parse(payload.toString())
    const helper = spawn(process.execPath, [helperProgram, payload.toString('base64')], { stdio: 'ignore' })
    helper.on('exit', code => child.ends(code ?? 1))
    helpers.push(helper)
    return child
  }
})
afterEach(async () => {
  for (const helper of helpers) helper.kill('SIGKILL')
  Object.defineProperty(process, 'platform', { value: platform })
  await shop.close()
})

async function grant() {
  const { token } = await shop.invoke('app:update:authorize', { pin: ritaPin })
  return updateAuthorization.consume(token)
}

test('the helper takes over, then the program closes past an open drawer', async () => {
  await shop.invoke('cash:open', { openingAmount: 50 })
  const permission = await grant()
  const [first, second] = [launchStagedUpdate(marker, permission), launchStagedUpdate(marker, permission)]
  await vi.waitFor(() => expect(updateInstallInFlight()).toBe(true))
  expect(await Promise.all([first, second])).toEqual([true, true])

  expect(helpers).toHaveLength(1)
  expect(updateState()).toMatchObject({ status: 'switching', progress: 100, availableVersion: '2.0.0' })
  expect(readPendingUpdate()).toMatchObject({
    phase: 'installing',
    previousVersion: '1.0.6',
    helperPid: helpers[0]!.pid,
    finalVerifiedSha256: marker.installerSha256,
  })
  const log = readFileSync(join(shop.desktop.folder('userData'), 'auto-update.log'), 'utf8')
  expect(log).toMatch(/Backup pré-instalação confirmado \(quorvo-pre_update-.*\.db\); caixa aberto preservado=true\./)
  expect(shop.desktop.ended).toBeNull()
  await vi.waitFor(() => expect(shop.desktop.ended).toEqual({ code: 0, startAgain: false }))
  expect(shop.db.prepare("SELECT count(*) FROM cash_sessions WHERE status = 'open'").pluck().get()).toBe(1)
})

test('a version that is installed already is only opened', async () => {
  const installedExe = join(autoUpdateDirectory(), 'app-2.0.0', 'QuorvoOnline.exe')
  writeProgram(installedExe, '')
  await launchPreparedVersion(writePendingUpdate({ phase: 'ready_to_switch', installedExe }), await grant())
  expect(readPendingUpdate()).toMatchObject({ phase: 'ready_to_switch', installedExe, lastError: '' })
  await vi.waitFor(() => expect(shop.desktop.ended).not.toBeNull())
})

test.each<[string, (installer: string) => void, RegExp]>([
  [
    'changed',
    path => writeFileSync(path, readFileSync(path, 'latin1').replace('sleep', 'sleeP')),
    /^O SHA-256 .* mudou/,
  ],
  [
    'longer',
    path => appendFileSync(path, '#'),
    /^O tamanho do instalador mudou antes da execução \(\d+ de \d+ bytes\)/,
  ],
  ['missing', path => rmSync(path), /^O instalador preparado não foi encontrado ou está inválido/],
  [
    'elsewhere',
    path => {
      marker.installerPath = join(shop.desktop.folder('temp'), 'setup.exe')
      copyFileSync(path, marker.installerPath)
    },
    /^O instalador preparado não foi encontrado ou está inválido/,
  ],
  ['without a hash', () => delete marker.installerSha256, /^O marcador da atualização não contém SHA-256/],
])('an installer that is %s is handed to nobody, and nothing is copied before', async (_, change, reason) => {
  change(marker.installerPath!)
  await expect(launchStagedUpdate(marker, await grant())).rejects.toThrow(reason)
  expect([helpers, shop.desktop.ended, state.allowWindowClose]).toEqual([[], null, false])
  expect(() => readFileSync(join(shop.desktop.folder('userData'), 'auto-update.log'))).toThrow()
})

test('a helper that fails before it has answered leaves the program open, and the next try is a new one', async () => {
  const { start } = shop.machine
  shop.machine.start = (program, args, options) => {
    // Between the program's own check and the helper's somebody changed the file.
    appendFileSync(marker.installerPath!, '#')
    return start(program, args, options)
  }
  const reason = /^O tamanho do instalador mudou antes da execução\. Esperado=/
  await expect(launchStagedUpdate(marker, await grant())).rejects.toThrow(reason)
  expect(readPendingUpdate()).toMatchObject({ phase: 'failed', automaticRetryBlocked: true })
  expect([shop.desktop.ended, state.allowWindowClose, updateInstallInFlight()]).toEqual([null, false, false])
})

test('who is demoted while the copy is made starts no helper', async () => {
  const permission = await grant()
  const launch = launchStagedUpdate(marker, permission)
  shop.db.exec("UPDATE users SET role = 'cashier' WHERE username = 'rita'")
  await expect(launch).rejects.toThrow('Somente o proprietário ou administrador pode atualizar o PDV.')
  expect(helpers).toEqual([])
})

test('elsewhere than on Windows nothing is installed', async () => {
  Object.defineProperty(process, 'platform', { value: 'linux' })
  const reason = 'A instalação automática deste pacote está disponível somente no Windows.'
  await expect(launchStagedUpdate(marker, await grant())).rejects.toThrow(reason)
})
