import { mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { basename, extname, join, resolve, sep } from 'node:path'
import { tenantAssetDirectory } from '../../../../main/database/companies/active-account'
import { assertRoom } from '../../../../main/frame/disk-room'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'

const kind = 'petshop-documents'
const largest = 15 * 1024 * 1024
const extensions = ['pdf', 'png', 'jpg', 'jpeg', 'webp']

export type KeptFile = {
  /** As it was called where it came from. */
  fileName: string
  filePath: string
  extension: string
  mimeType: string
  sizeBytes: number
  sha256: string
}

const fileAt = async (path: string) => {
  const found = await stat(path).catch(() => null)
  return found?.isFile() ? found : null
}

/** Asks for a file and keeps a copy of it in the company's folder; null when nobody chose one. */
export async function keepChosenFile(): Promise<KeptFile | null> {
  const company = tenantRequestContext()
  const [chosen] = await state.desktop.chooseFiles({
    title: 'Adicionar documento ao prontuário Pet Shop',
    filters: [{ name: 'Documentos e imagens', extensions }],
  })
  if (!chosen) return null
  const path = resolve(chosen)
  const found = await fileAt(path)
  if (!found) throw new Error('Selecione um arquivo válido.')
  if (found.size > largest) throw new Error('O documento excede o limite permitido.')
  if (!extensions.includes(extname(path).slice(1).toLowerCase())) throw new Error('Formato de documento não permitido.')

  const bytes = await readFile(path)
  // Somebody may still have been writing it.
  if (bytes.length > largest) throw new Error('O documento excede 15 MB.')
  const type = typeOf(bytes)
  const hash = sha256(bytes)
  assertTenantRequestContext(company)
  const folder = tenantAssetDirectory(kind)
  await mkdir(folder, { recursive: true })
  assertRoom(folder, bytes.length)
  const filePath = join(folder, `${Date.now()}-${hash.slice(0, 12)}.${type.extension}`)
  await writeFile(filePath, bytes, { flag: 'wx' })
  return { fileName: basename(path), filePath, ...type, sizeBytes: bytes.length, sha256: hash }
}

/** What a file is, it says itself: a program can be called "exame.pdf". */
function typeOf(bytes: Buffer): { extension: string; mimeType: string } {
  const head = bytes.toString('latin1', 0, 1024)
  if (head.includes('%PDF-')) return { extension: 'pdf', mimeType: 'application/pdf' }
  if (head.startsWith('\x89PNG\r\n\x1a\n')) return { extension: 'png', mimeType: 'image/png' }
  if (head.startsWith('\xff\xd8\xff')) return { extension: 'jpg', mimeType: 'image/jpeg' }
  if (head.startsWith('RIFF') && head.slice(8, 12) === 'WEBP') return { extension: 'webp', mimeType: 'image/webp' }
  throw new Error('Formato não permitido. Use PDF, PNG, JPG ou WEBP.')
}

/** Opens a kept file with its program. A row may name any path: nothing outside the store is touched. */
export async function openKeptFile(stored: string): Promise<{ ok: true }> {
  const path = resolve(stored)
  // Before the first company there was one folder for all.
  const folders = [tenantAssetDirectory(kind), join(state.desktop.folder('userData'), kind)]
  if (!stored || !folders.some(folder => path.startsWith(resolve(folder) + sep)))
    throw new Error('O documento não pertence ao armazenamento protegido do Pet Shop.')
  if (!(await fileAt(path))) throw new Error('O arquivo não está mais disponível neste computador.')
  await state.desktop.openPath(path)
  return { ok: true }
}
