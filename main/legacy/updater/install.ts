/*
 * Takes an administrator's PIN through to the running installer. The PIN becomes a grant, the
 * manifest is put into the shared status, the download makes sure of the file, and then come the
 * backup, the hash check and the start. After an .exe has been started, the program quits.
 */
import { existsSync } from 'node:fs'
import { messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { state } from '../../frame/state'
import { knowPeople } from '../../login/pin/known-people'
import { assertUpdateLaunchAllowed, updateAuthorization } from '../../updates/authorization'
import { sha256File } from '../../updates/download/installer-files'
import type { UpdateAuthorizationGrant } from '../../updates/records'
import { backUpBeforeVersion } from '../backups/backups'
import { writeSystemState } from '../system-state'
import { downloadPublished } from './download'
import { type OlderManifest, readOlderManifest } from './manifest'
import { olderUpdaterStatus, tellFailure, tellStatus } from './status'

/** Starts the published installer once an administrator has typed a PIN, whichever way the versions stand. */
export async function installPublished({ pin }: { pin?: unknown } = {}) {
  let grant: UpdateAuthorizationGrant
  // A refused PIN is answered with ok false and leaves the updater status alone. Failures after
  // this block go into the status and are thrown.
  try {
    await knowPeople()
    grant = updateAuthorization.consume(updateAuthorization.issue(pin).token)
  } catch (error) {
    return { ok: false, message: messageOf(error) }
  }
  try {
    const manifest = olderUpdaterStatus().manifest ?? (await readOlderManifest())
    // downloadPublished takes its manifest from the status. Setting it first makes the download
    // and the hash check in install() speak of the same release.
    tellStatus({ manifest, remoteVersion: manifest.version })
    // What lies there already is only looked at once more.
    await downloadPublished({ allowDowngrade: true })
    await install(manifest, grant)
    return { ok: true }
  } catch (error) {
    const told = forOperator('v653:updater-install', error)
    tellFailure(told)
    throw told
  }
}

async function install({ version, sha256 }: OlderManifest, grant: UpdateAuthorizationGrant): Promise<void> {
  tellStatus({ phase: 'backup', progress: 100, message: 'Criando backup preventivo antes da instalação...' })
  await backUpBeforeVersion(version)
  tellStatus({ phase: 'installing', progress: 100, message: `Abrindo o instalador da versão ${version}...` })
  const installer = olderUpdaterStatus().downloadedPath
  if (!existsSync(installer)) throw new Error('Instalador não encontrado.')
  // This comes after the backup, so a call on another system has already made one when it is
  // refused.
  if (process.platform !== 'win32')
    throw new Error('A instalação automática deste pacote está disponível somente no Windows.')
  // Since its download the file lay where every program of this person may write.
  if ((await sha256File(installer)) !== sha256)
    throw new Error('SHA-256 do instalador não confere. A atualização foi bloqueada.')
  assertUpdateLaunchAllowed(version, grant)
  await start(installer)
  // For an .exe this is written while the timer in start() still waits, so the state is stored
  // before the program quits.
  writeSystemState({ installingVersion: version, installOnExit: false })
}

async function start(installer: string): Promise<void> {
  // Anything but an .exe is opened by the desktop, and the program stays open.
  if (!/\.exe$/i.test(installer)) return state.desktop.openPath(installer)
  const child = state.machine.start(installer, [], { visible: true, detached: true })
  let failure = ''
  child.on('failed', why => {
    failure = why
  })
  // The 800 ms give a "failed" event time to arrive. By then the caller usually has its ok, so
  // such a failure is told through the status alone.
  setTimeout(() => {
    // The till closes for an installer that runs, and for nothing else.
    if (failure) return void tellFailure(new Error(failure))
    state.allowWindowClose = true
    state.desktop.quit()
  }, 800)
}
