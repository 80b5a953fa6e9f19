import { randomUUID } from 'node:crypto'
import { copyFile, mkdir, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { idOf, textOf } from '../../../common/fields'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

const kind = 'finance-attachments'
const accepted = ['.pdf', '.png', '.jpg', '.jpeg', '.webp', '.bmp']
const largest = 20 * 1024 * 1024

const fileAt = async (path: string) => {
  const found = await stat(path).catch(() => null)
  return found?.isFile() ? found : null
}

/** Copies a slip's file into the company's folder, where its bill finds it when the original is gone. */
export async function keepAttachment(path: string): Promise<string> {
  const found = await fileAt(path)
  if (!found) throw new Error('Selecione uma foto ou PDF válido.')
  if (found.size > largest) throw new Error('O anexo deve ter no máximo 20 MB.')
  const type = extname(path).toLowerCase()
  if (!accepted.includes(type)) throw new Error('Formato não permitido. Use PDF, PNG, JPG, WEBP ou BMP.')
  const folder = tenantAssetDirectory(kind)
  await mkdir(folder, { recursive: true })
  const copy = join(folder, `${Date.now()}-${randomUUID()}${type === '.jpeg' ? '.jpg' : type}`)
  await copyFile(path, copy)
  return copy
}

/** Opens what is attached to a bill. Bills come from other computers, too, whose paths mean nothing here. */
export async function openAttachment({ id }: { id?: unknown }): Promise<{ ok: true }> {
  const stored = statement<{ attachment_path: string | null }>(
    state.db,
    'SELECT attachment_path FROM accounts WHERE id = ?',
  ).get(idOf(id))
  const path = resolve(textOf(stored?.attachment_path))
  // Before the first company there was one folder for all.
  const folders = [tenantAssetDirectory(kind), join(state.desktop.folder('userData'), kind)]
  if (!folders.some(folder => path.startsWith(resolve(folder) + sep)) || !(await fileAt(path)))
    throw new Error('Anexo não encontrado neste computador.')
  await state.desktop.openPath(path)
  return { ok: true }
}
