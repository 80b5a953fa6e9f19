import { mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { textOf } from '../../../common/fields'
import { Failure } from '../../frame/failure'
import { detectProductImageBuffer } from '../../frame/images/format'
import { bodyWithin } from '../../frame/response-body'
import { getSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { replaceWhole } from '../../frame/whole-file'
import { validateSharedCatalogWebpBuffer, type WebpLimits } from './webp'

export type PhotoLimits = WebpLimits & {
  /** 8 MiB when left out. */
  maxBytes?: number
  /** Milliseconds for the whole download, 25 seconds at most. */
  timeout?: number
  /** "error" refuses a photo that moved to another address. */
  redirect?: 'error' | 'follow'
  /** A JPEG will do as well as a WebP. */
  jpeg?: boolean
}

const usualMaxBytes = 8 * 1024 * 1024
const mostMoves = 5
const largest = ({ maxBytes }: PhotoLimits) => Math.max(32, maxBytes || usualMaxBytes)

export const sharedCatalogHttpsImageUrl = (address: unknown): string =>
  /^https:\/\//i.test(textOf(address)) ? textOf(address) : ''

/** Where this company keeps the photos that came from the cloud, each named by its content. */
export function sharedCatalogImageCacheFolder(): string {
  const company = (['tenant_id', 'company_code', 'company_document', 'company_cnpj'] as const).map(key =>
    getSetting(key),
  )
  const identity = company.filter(Boolean).join('|') || 'default-company'
  return join(state.desktop.folder('userData'), 'product-images', 'cloud', sha256(identity).slice(0, 20))
}

/** Files that were read and found to be the photo they should be: none is read again until it changes. */
const sound = new Set<string>()
const mostSound = 4096

/** Whether a file is this very photo, whole and within the limits. */
export async function sharedCatalogImagePathMatchesHash(
  path: string,
  hash: string,
  limits: PhotoLimits = {},
): Promise<boolean> {
  const wanted = textOf(hash).toLowerCase()
  if (!wanted || !path) return false
  try {
    const file = await stat(path)
    if (!file.isFile() || !file.size || file.size > largest(limits)) return false
    const version = JSON.stringify([path, file.size, file.mtimeMs, file.ctimeMs, wanted, limits])
    if (sound.has(version)) return true
    const bytes = await readFile(path)
    extensionOf(bytes, limits)
    if (sha256(bytes) !== wanted) return false
    if (sound.size >= mostSound) sound.clear()
    sound.add(version)
    return true
  } catch {
    return false
  }
}

/** The ending of a photo's file. One that is no photo, or none that may come, is refused. */
function extensionOf(bytes: Buffer, limits: PhotoLimits): string {
  if (limits.jpeg && detectProductImageBuffer(bytes).extension === '.jpg') return '.jpg'
  validateSharedCatalogWebpBuffer(bytes, limits)
  return '.webp'
}

const running = new Map<string, Promise<string>>()

/** The local file of a photo of the cloud; nothing for an unsafe address. Whoever waits for one photo shares it. */
export function downloadSharedCatalogImage(address: string, hash = '', limits: PhotoLimits = {}): Promise<string> {
  const url = sharedCatalogHttpsImageUrl(address)
  if (!url) return Promise.resolve('')
  const wanted = hash.trim().toLowerCase()
  const folder = sharedCatalogImageCacheFolder()
  const { timeout: _, ...same } = limits
  const key = JSON.stringify([folder, wanted || url, same])
  const known = running.get(key)
  if (known) return known
  const download = fetchInto(folder, url, wanted, limits).finally(() => running.delete(key))
  running.set(key, download)
  return download
}

async function fetchInto(folder: string, url: string, hash: string, limits: PhotoLimits): Promise<string> {
  for (const extension of hash ? ['.webp', ...(limits.jpeg ? ['.jpg'] : [])] : []) {
    const known = join(folder, hash + extension)
    if (await sharedCatalogImagePathMatchesHash(known, hash, limits)) return known
  }
  const bytes = await receive(url, limits)
  const found = sha256(bytes)
  if (hash && found !== hash) throw new Error('assinatura da foto não confere')
  const file = join(folder, found + extensionOf(bytes, limits))
  await keep(file, found, bytes, limits)
  return file
}

/** A damaged file of the same name is replaced by the whole one; nobody ever sees half of either. */
async function keep(target: string, hash: string, bytes: Buffer, limits: PhotoLimits): Promise<void> {
  if (await sharedCatalogImagePathMatchesHash(target, hash, limits)) return
  await mkdir(join(target, '..'), { recursive: true })
  try {
    await replaceWhole(target, unfinished => writeFile(unfinished, bytes))
  } catch (error) {
    // Another download of the same photo may have been first and hold the file.
    if (!(await sharedCatalogImagePathMatchesHash(target, hash, limits))) throw error
  }
}

const refused = (message: string) => new Failure('PHOTO_REFUSED', message)

async function receive(url: string, limits: PhotoLimits): Promise<Buffer> {
  const signal = AbortSignal.timeout(Math.min(25_000, Math.max(1000, limits.timeout || 25_000)))
  try {
    const response = await answerOf(url, limits.redirect, signal)
    if (!response.ok) throw refused(`HTTP ${response.status}`)
    const type = response.headers.get('content-type')
    const kinds = limits.jpeg
      ? /image\/(webp|jpeg)|application\/octet-stream/i
      : /image\/webp|application\/octet-stream/i
    if (type && !kinds.test(type)) throw refused('o servidor não devolveu uma imagem WebP')
    const body = await bodyWithin(response, largest(limits))
    if (!body) throw refused(`arquivo maior que ${Math.ceil(largest(limits) / 1024)} KB`)
    if (!body.length) throw refused('arquivo vazio')
    return body
  } catch (error) {
    if (error instanceof Failure) throw error
    throw new Error(signal.aborted ? 'a foto demorou demais para chegar' : 'a conexão caiu antes do fim da foto')
  }
}

async function answerOf(url: string, redirect: PhotoLimits['redirect'], signal: AbortSignal): Promise<Response> {
  const request = { headers: { accept: 'image/webp' }, signal, redirect: 'manual', credentials: 'omit' } as const
  let address = url
  for (let moves = 0; ; moves++) {
    const response = await state.desktop.fetch(address, request)
    const moved = response.status >= 300 && response.status < 400 && response.headers.get('location')
    if (!moved) return response
    await response.body?.cancel()
    address = sharedCatalogHttpsImageUrl(new URL(moved, address).href)
    if (redirect === 'error' || !address || moves === mostMoves) throw refused('a foto mudou de endereço')
  }
}

/** What may come from the library that all companies share. */
export const SHARED_CATALOG_IMAGE_SAFE_LIMITS = {
  maxBytes: 2 * 1024 * 1024,
  maxDimension: 4096,
  maxPixels: 16 * 1024 * 1024,
}
