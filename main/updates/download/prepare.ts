/*
 * Delivers the published installer as a proven local file, from an earlier run if possible,
 * otherwise by download. The file's name is derived from the manifest, so an earlier copy is found
 * by name and then proven by its hash. Downloads are tried up to three times, with progress
 * written to the shared update state. Older installers are deleted only once a proven one is in
 * place.
 */
import { rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { normalizeSha256 } from '../../../common/text'
import { defaultCloudUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { autoUpdateDirectory, installerLooksValid, updateLog } from '../files'
import { googleDriveDirectUrl } from '../manifest/share-link'
import type { UpdateManifest } from '../records'
import { setUpdateState } from '../state/state'
import { download } from './download'
import { cacheFile, cleanupInstallers, sha256File } from './installer-files'
import { resolveInstallerResponse } from './open-installer'
import { isWrongPackage, noteRefusedInstaller } from './refused'
import { mayRetry } from './secure-fetch'

export type PreparedInstaller = { target: string; sha256: string; size: number; reused: boolean }

const attempts = 3
/**
 * Multiplied by the attempt: 1.2 seconds after the first failure, 2.4 after the second, and none
 * after the third.
 */
const pauseMs = 1200

/** The published installer as a file on this computer, proven to be the published one. */
export async function prepareUpdateInstaller(manifest: UpdateManifest): Promise<PreparedInstaller> {
  const { version, sha256 } = manifest
  if (!normalizeSha256(sha256))
    throw new Error('Atualização automática bloqueada: publique o EXE pelo Admin do Cloud para calcular o SHA-256.')
  const address = installerAddress(manifest)
  const folder = autoUpdateDirectory()
  // Characters that don't belong in a file name become hyphens, so 2.0.0+b1 turns into 2.0.0-b1.
  // With part of the hash in the name, a version published again with other content gets a file of
  // its own.
  const name = `QuorvoOnline-Setup-${version.replace(/[^\w.-]/g, '-')}-${process.arch}-${sha256.slice(0, 12)}.exe`
  const target = join(folder, name)

  // Comes before the state is set, so a reused installer never shows as downloading.
  const kept = await keptInstaller(folder, target, manifest)
  if (kept) return kept

  setUpdateState({ status: 'downloading', progress: 0, message: `Preparando o download da versão ${version}...` })
  let reason = ''
  for (let attempt = 1; attempt <= attempts; attempt++) {
    if (attempt > 1)
      setUpdateState({
        status: 'downloading',
        progress: 0,
        message: `A conexão oscilou. Tentativa ${attempt} de ${attempts} para baixar ${version}...`,
      })
    try {
      const loaded = await downloadInstallerToFile(address, manifest, target)
      cleanupInstallers(folder, target)
      updateLog(`Instaladores antigos removidos após validar ${version}.`)
      return { ...loaded, reused: false }
    } catch (error) {
      // What the system says of a broken line is for the diary.
      reason = forOperator('Download da atualização', error) === error ? messageOf(error) : ''
      // Noted before the error is thrown on, so the refusal is remembered even though the loop
      // ends here.
      if (isWrongPackage(error)) noteRefusedInstaller(manifest, reason)
      // A permanent error leaves at once with its own message; only the others reach the summary
      // after the loop.
      if (!mayRetry(error)) throw error
      updateLog(`Download ${version} falhou na tentativa ${attempt}/${attempts}: ${messageOf(error)}`)
      if (attempt < attempts) await wait(pauseMs * attempt)
    }
  }
  throw new Error(
    `Não foi possível concluir o download após ${attempts} tentativas. ${reason || 'Verifique a internet e tente novamente.'}`,
  )
}

/**
 * The address may be relative: /setup.exe is completed from the manifest's source, or from the
 * default cloud address if there is none. Without either, a relative one is refused.
 */
function installerAddress({ installerUrl, publicUrl, source }: UpdateManifest): string {
  const written = installerUrl || googleDriveDirectUrl(publicUrl)
  const base = source || defaultCloudUrl() || undefined
  if (!written || !URL.canParse(written, base)) throw new Error('A URL do instalador publicada é inválida.')
  const url = new URL(written, base)
  // Plain HTTP is accepted for this computer alone, where the line doesn't leave the machine.
  if (url.protocol !== 'https:' && !['localhost', '127.0.0.1'].includes(url.hostname))
    throw new Error('Atualização bloqueada: o instalador precisa ser publicado por HTTPS.')
  return url.href
}

/** The installer of an earlier run, when it still is the published one. */
async function keptInstaller(
  folder: string,
  target: string,
  { version, sha256, fileSize }: UpdateManifest,
): Promise<PreparedInstaller | null> {
  // Nothing is deleted on this path; a later download replaces whatever lies there.
  if (!installerLooksValid(target)) return null
  try {
    const { size } = statSync(target)
    // Without a published size the hash alone decides.
    if ((await sha256File(target)) === sha256 && (!fileSize || fileSize === size)) {
      cleanupInstallers(folder, target)
      return { target, sha256, size, reused: true }
    }
    updateLog(`Pacote local ${version} descartado: tamanho ou SHA-256 não confere.`)
  } catch (error) {
    updateLog(`Pacote local ${version} ilegível e descartado antes de baixar novamente: ${messageOf(error)}`)
  }
  // Reached when the file doesn't match or can't be read. It is removed only if it lies directly
  // in the folder, and the null sends the caller on to a fresh download.
  if (cacheFile(folder, target)) rmSync(target, { force: true })
  return null
}

/**
 * Ties the transfer to the update state. When the size is unknown, expected is 0 and the message
 * ends in dots instead of a percentage.
 */
export const downloadInstallerToFile = (url: string, manifest: UpdateManifest, target: string) =>
  download({
    url,
    manifest,
    target,
    resolveResponse: resolveInstallerResponse,
    onProgress({ received, expected, progress }) {
      setUpdateState({
        status: 'downloading',
        // Somebody else may have been told to wait.
        error: '',
        progress,
        bytesReceived: received,
        bytesTotal: expected,
        message: `Baixando a versão ${manifest.version}${expected ? `: ${progress}%` : '...'}`,
      })
    },
  })
