import { statSync } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { messageOf } from '../failure'
import { originalFolders } from '../original-folders'
import { appendRuntimeLog } from '../runtime-log'
import { state } from '../state'

export const largestImage = 20 * 1024 * 1024
const cachedFiles = 96
const cachedBytes = 24 * 1024 * 1024
const largestCachedFile = 2 * 1024 * 1024

const contentTypes: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.jpe': 'image/jpeg',
  '.jfif': 'image/jpeg',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
  '.svg': 'image/svg+xml',
}

/** The only folders whose pictures the page may see: another company's are not among them. */
const imageRoots = (): string[] =>
  [
    tenantAssetDirectory('product-images'),
    join(state.desktop.folder('userData'), 'product-images'),
    originalFolders.userData && join(originalFolders.userData, 'product-images'),
    state.desktop.folder('resources'),
  ]
    .filter(Boolean)
    .map(root => resolve(root))

/** The pictures beside a spreadsheet that somebody is about to import. */
let importPictures: ReadonlySet<string> = new Set()

/** Takes the place of those of the last check; none once the import is closed. */
export function showImportPictures(paths: Iterable<string>): void {
  importPictures = new Set([...paths].filter(Boolean).map(path => resolve(path)))
}

/** The file behind a record's picture field, or the reason why it may not be read. */
export function localProductImagePath(
  reference: unknown,
  { verifyFile = true } = {},
): { absolute: string; extension: string } {
  const text = String(reference ?? '').trim()
  if (!text) throw new Error('Imagem não informada.')
  let path = decoded(/^file:/i.test(text) ? fileURLToPath(text) : text)
  if (process.platform === 'win32') path = path.replace(/^\/(?=[A-Za-z]:[\\/])/, '')
  const absolute = resolve(path)
  const known = importPictures.has(absolute)
  if (!known && !imageRoots().some(root => absolute === root || absolute.startsWith(root + sep)))
    throw new Error('Caminho de imagem fora das pastas permitidas.')
  const extension = extname(absolute).toLowerCase()
  if (!Object.hasOwn(contentTypes, extension)) throw new Error('Formato de imagem não permitido.')
  if (verifyFile) assertImageFile(statSync(absolute))
  return { absolute, extension }
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

function assertImageFile(file: { isFile(): boolean; size: number }): void {
  if (!file.isFile() || file.size > largestImage) throw new Error('Arquivo de imagem inválido ou muito grande.')
}

type Cached = { absolute: string; buffer: Buffer }

/** Pictures by file version, the one used last at the end. */
let cache = new Map<string, Cached>()
let reads = new Map<string, Promise<Buffer>>()
let bytesHeld = 0

export function forgetProductImages(): void {
  cache = new Map()
  reads = new Map()
  bytesHeld = 0
  importPictures = new Set()
}

/** A picture's bytes. A file that was written anew counts as another one; everybody who waits shares one read. */
export async function readProductImage(absolute: string): Promise<Buffer> {
  const file = await stat(absolute)
  assertImageFile(file)
  const version = [absolute, file.size, file.mtimeMs, file.ctimeMs].join('|')
  const known = cache.get(version)
  if (known) {
    cache.delete(version)
    cache.set(version, known)
    return known.buffer
  }
  const running = reads.get(version)
  if (running) return running
  const inProgress = reads
  const read = readFile(absolute)
    .then(buffer => {
      cacheProductImage(version, absolute, buffer)
      return buffer
    })
    .finally(() => inProgress.delete(version))
  reads.set(version, read)
  return read
}

function cacheProductImage(version: string, absolute: string, buffer: Buffer): void {
  if (buffer.length > largestCachedFile) return
  for (const [key, held] of cache) if (held.absolute === absolute) drop(key)
  cache.set(version, { absolute, buffer })
  bytesHeld += buffer.length
  while (cache.size > cachedFiles || bytesHeld > cachedBytes) drop(cache.keys().next().value!)
}

function drop(version: string): void {
  bytesHeld -= cache.get(version)?.buffer.length ?? 0
  cache.delete(version)
}

/** Answers the page's pictures. The page keeps none of them itself, so that a changed photo shows at once. */
export function serveProductImages(): void {
  state.desktop.serve('quorvo-image', async address => {
    try {
      const source = new URL(address).searchParams.get('source')
      const { absolute, extension } = localProductImagePath(source, { verifyFile: false })
      const headers: Record<string, string> = {
        'Content-Type': contentTypes[extension]!,
        'Cache-Control': 'no-store',
        'X-Content-Type-Options': 'nosniff',
      }
      return { status: 200, headers, body: await readProductImage(absolute) }
    } catch (error) {
      appendRuntimeLog(`Imagem local não carregada: ${messageOf(error)}`)
      return { status: 404, headers: { 'Cache-Control': 'no-store' } }
    }
  })
}
