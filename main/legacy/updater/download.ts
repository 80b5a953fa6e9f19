/*
 * Finds out which version is published and loads its installer into a folder under userData. A
 * check leaves the manifest in the shared status, and a download takes it from there or runs a
 * check itself. The file is received under a temporary name, compared with the manifest and only
 * then given its final name. Path and hash are then written to the system state, and each step on
 * the way is told through the status.
 */
import { existsSync, mkdirSync, rmSync, statSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { sharedRun } from '../../../common/shared-run'
import { normalizeSha256 } from '../../../common/text'
import { now } from '../../frame/clock'
import { programVersion } from '../../frame/program-version'
import { state } from '../../frame/state'
import { sha256File } from '../../updates/download/installer-files'
import { receive, transferLimits } from '../../updates/download/receive'
import { fetchSecure } from '../../updates/download/secure-fetch'
import { backUpBeforeVersion } from '../backups/backups'
import { plainFileName } from '../backups/folder'
import { writeSystemState } from '../system-state'
import { type OlderManifest, readOlderManifest } from './manifest'
import { type OlderUpdaterStatus, olderUpdaterStatus, tellFailure, tellStatus } from './status'
import { compareVersions } from './versions'

/**
 * A published "7.0.0" is "newer" for a running "7.0.0-beta.1". When one of the two versions cannot
 * be read, compareVersions answers 0, which counts as "equal", so nothing is offered.
 */
const relationOf = (version: string) =>
  (({ '1': 'newer', '-1': 'older', '0': 'equal' }) as const)[`${compareVersions(version, programVersion())}`]

const upToDate = () => `Aplicativo atualizado na versão ${programVersion()}.`

/** Asks what is published. It never fails: what went wrong is part of the answer. */
export async function checkOlderUpdate(): Promise<OlderUpdaterStatus> {
  tellStatus({ phase: 'checking', message: 'Verificando a versão publicada...', error: '' })
  try {
    const manifest = await readOlderManifest()
    const { version } = manifest
    const relation = relationOf(version)
    const running = programVersion()
    const messages = {
      newer: `Nova versão ${version} disponível. Você usa ${running}.`,
      older: `O servidor publicou a versão ${version}, anterior à instalada (${running}). A instalação só será manual.`,
      equal: upToDate(),
    }
    // An older published version also ends in phase "current"; only relation and message tell it
    // apart from an equal one.
    return tellStatus({
      phase: relation === 'newer' ? 'available' : 'current',
      ...{ manifest, relation, remoteVersion: version, message: messages[relation], checkedAt: now() },
    })
  } catch (error) {
    return tellFailure(error, 'Não foi possível consultar a atualização. Verifique a internet e tente novamente.')
  }
}

type Wanted = { allowDowngrade?: boolean; automatic?: boolean }

const run = sharedRun<OlderUpdaterStatus>()

/** Two at a time would write into one file: the second one gets the first one's result. */
export const downloadPublished = (wanted: Wanted = {}): Promise<OlderUpdaterStatus> => run.join(() => load(wanted))

async function load({ allowDowngrade, automatic }: Wanted): Promise<OlderUpdaterStatus> {
  // The manifest of the last check is used without asking again. checkOlderUpdate does not reject
  // when the servers fail, so a missing manifest has to be caught by the next line.
  const manifest = olderUpdaterStatus().manifest ?? (await checkOlderUpdate()).manifest
  if (!manifest) throw new Error('Manifesto não carregado.')
  const { version, sha256 } = manifest
  const relation = relationOf(version)
  const installed = programVersion()
  // This is an ordinary result, not an error: the promise resolves with a status and nothing is
  // loaded. installPublished passes allowDowngrade to get past it.
  if (relation === 'older' && !allowDowngrade) {
    const message = `A versão instalada (${installed}) é superior à publicada (${version}). Nenhuma atualização é necessária.`
    return tellStatus({ phase: 'current', relation, message })
  }
  if (relation === 'equal') return tellStatus({ phase: 'current', relation, message: upToDate() })
  // Without a usable hash neither a file on disk nor a fresh download could be compared with
  // anything, so it stops before a folder is made.
  if (!normalizeSha256(sha256))
    throw new Error('Atualização bloqueada: o EXE precisa estar publicado no Cloud com SHA-256 válido.')

  const folder = join(state.desktop.folder('userData'), 'updates-v653')
  mkdirSync(folder, { recursive: true })
  const name = plainFileName(new URL(manifest.url).pathname) || `QuorvoOnline-Setup-${version}.exe`
  const target = join(folder, `${version}-${name}`)
  // The whole file is hashed again on each call. One byte more or less since the last download
  // gives another hash, and the file is loaded anew.
  const reused = existsSync(target) && (await sha256File(target)) === sha256
  if (!reused) {
    // The old file goes first. If the download then fails, nothing with a wrong hash is left under
    // the final name.
    rmSync(target, { force: true })
    await fetchInstaller(manifest, target)
  }
  // Only an automatic download of a newer version is backed up here and marked for installing on
  // exit. An installation by hand makes its backup in install.ts, just before the start.
  if (automatic && relation === 'newer') await backUpBeforeVersion(version)
  writeSystemState({
    ...{ downloadedVersion: version, downloadedPath: target, downloadedSha256: sha256 },
    installOnExit: automatic === true && relation === 'newer',
  })
  return tellStatus({
    ...{ phase: 'downloaded', progress: 100, downloadedPath: target, error: '' },
    message: reused
      ? `Versão ${version} pronta para instalar.`
      : `Versão ${version} baixada, verificada e protegida por backup. Clique para instalar.`,
  })
}

async function fetchInstaller({ version, url, size, sha256 }: OlderManifest, target: string): Promise<void> {
  tellStatus({ phase: 'downloading', progress: 0, message: `Preparando download da versão ${version}...`, error: '' })
  // The final name appears only by the rename after all the comparisons, so a broken transfer
  // cannot be taken for a finished installer.
  const part = `${target}.part`
  const limits = transferLimits()
  try {
    if (new URL(url).protocol !== 'https:') throw new Error('A atualização precisa usar HTTPS.')
    const headers = { 'user-agent': `QuorvoOnline/${programVersion()}`, 'cache-control': 'no-cache' }
    const response = await fetchSecure(url, { headers, signal: limits.signal })
    if (!response.ok || !response.body) {
      await response.body?.cancel()
      throw new Error(`Falha ao baixar o instalador (HTTP ${response.status})`)
    }
    // A missing or zero content-length falls back to the size in the manifest. If that is 0 too,
    // the length comparison below is skipped and the hash alone decides.
    const expected = Number(response.headers.get('content-length')) || size
    const loaded = await receive({
      ...{ response, part, expected, limits, reportEveryMs: 250 },
      onProgress: ({ received, progress }) =>
        tellStatus({
          ...{ phase: 'downloading', progress, bytesReceived: received, bytesTotal: expected },
          message: `Baixando atualização: ${progress}%`,
        }),
    })
    if (expected && loaded.received !== expected)
      throw new Error(`Download incompleto: ${loaded.received} de ${expected} bytes.`)
    if (loaded.sha256 !== sha256) throw new Error('SHA-256 do instalador não confere. A atualização foi bloqueada.')
    // The comparison above used the server's header when there was one; this one holds the file on
    // disk against the size in the manifest.
    if (size && statSync(part).size !== size)
      throw new Error('Tamanho do instalador não confere. A atualização foi bloqueada.')
    await rename(part, target)
  } catch (error) {
    await rm(part, { force: true }).catch(() => {})
    // After an abort the caught error may only say that the transfer broke off. The signal's
    // reason tells why, so it is thrown instead.
    throw limits.signal.aborted ? limits.signal.reason : error
  } finally {
    limits.end()
  }
}
