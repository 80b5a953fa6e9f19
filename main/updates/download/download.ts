/*
 * Loads one installer into a partial file, proves it and only then gives it its final name. The
 * manifest is checked before any request; afterwards size, hash and file form are checked in turn.
 * One set of time limits covers both the request and the transfer. Errors leave here sorted into
 * those worth another attempt and those marked permanent, which the caller's retry loop relies on.
 */
import { mkdirSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { normalizeSha256 } from '../../../common/text'
import { failureCode, messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { installerLooksValid, smallestProgram } from '../files'
import type { UpdateManifest } from '../records'
import { assertAnswered } from './open-installer'
import { type DownloadProgress, MAX_INSTALLER_BYTES, receive, transferLimits } from './receive'
import { wrongPackage } from './refused'
import { permanent } from './secure-fetch'

type Wanted = Pick<UpdateManifest, 'sha256' | 'fileSize'>

type Download<Manifest> = {
  url: string
  manifest: Manifest
  target: string
  resolveResponse(url: string, manifest: Manifest, signal: AbortSignal): Promise<Response>
  onProgress?(progress: DownloadProgress): void
  /** How long the line may be silent. */
  idleMs?: number
  totalMs?: number
}

/** Loads the installer beside its place. It takes the place only when it is proven to be the published one. */
export async function download<Manifest extends Wanted>({
  url,
  manifest,
  target,
  resolveResponse,
  onProgress = () => {},
  idleMs,
  totalMs,
}: Download<Manifest>): Promise<{ target: string; sha256: string; size: number }> {
  // The hash must already be in its normal form, because the computed one is later compared with
  // it character by character.
  if (normalizeSha256(manifest.sha256) !== manifest.sha256 || !manifest.sha256)
    throw permanent('SHA-256 da atualização ausente ou inválido.')
  // A size of 0 is allowed and means that none was published.
  if (!Number.isInteger(manifest.fileSize) || manifest.fileSize < 0 || manifest.fileSize > MAX_INSTALLER_BYTES)
    throw permanent('Tamanho publicado do instalador inválido.')

  const limits = transferLimits(idleMs, totalMs)
  // In the same folder, so the final rename stays on one disk and never shows a half-written
  // installer under the target's name.
  const part = `${target}.part`
  try {
    mkdirSync(dirname(target), { recursive: true })
    const response = await resolveResponse(url, manifest, limits.signal)
    assertAnswered(response, 'Download')
    const expected = await expectedSize(response, manifest.fileSize)
    if (!response.body) throw permanent('O servidor não retornou o instalador.')

    const { received, sha256 } = await receive({ response, part, expected, limits, onProgress, reportEveryMs: 300 })
    // When the expected size is 0, only the lower bound applies here and the hash has to settle
    // the rest.
    if (received < smallestProgram || (expected && received !== expected))
      throw wrongPackage('O instalador recebido está incompleto ou tem tamanho incorreto.')
    if (sha256 !== manifest.sha256)
      throw wrongPackage('SHA-256 do instalador não confere. A atualização foi bloqueada por segurança.')
    if (!installerLooksValid(part)) throw wrongPackage('O arquivo publicado não é um instalador EXE válido do Windows.')
    await rename(part, target)
    return { target, sha256, size: received }
  } catch (error) {
    // A failure to delete is swallowed, so it can't hide the error that led here.
    await rm(part, { force: true }).catch(() => {})
    // A stopped transfer may surface as some general stream error; the signal's reason says which
    // limit ended it.
    if (limits.signal.aborted) throw limits.signal.reason
    // Trying again would only fill the disk once more.
    if (['ENOSPC', 'EACCES', 'EPERM', 'EROFS'].includes(failureCode(error)))
      throw permanent(messageOf(forOperator('Download da atualização', error)))
    throw error
  } finally {
    limits.end()
  }
}

/** 0 when nobody says how long the file is. */
async function expectedSize(response: Response, published: number): Promise<number> {
  // A missing or unreadable header gives 0.
  const declared = Number(response.headers.get('content-length')) || 0
  if (declared > MAX_INSTALLER_BYTES) {
    await response.body?.cancel()
    throw permanent('O instalador excede o limite de tamanho.')
  }
  // The published size wins. Otherwise the header counts, unless the body is encoded: then it
  // gives the packed length, while the received bytes are counted unpacked. With nothing published
  // and 5,000,000 declared, the result is 5,000,000 for a plain body and 0 for a gzip one.
  return published || (response.headers.has('content-encoding') ? 0 : declared)
}
