import { existsSync, statSync } from 'node:fs'
import { extname } from 'node:path'
import { textOf } from '../../../common/fields'
import { state } from '../../frame/state'

const fileTypes = ['pdf', 'xlsx', 'xls', 'csv', 'jpg', 'jpeg', 'png', 'webp']

export async function chooseCatalogFile(): Promise<string | null> {
  const [path] = await state.desktop.chooseFiles({
    title: 'Selecionar catálogo do fornecedor',
    filters: [{ name: 'Catálogos', extensions: fileTypes }],
  })
  return path ?? null
}

/** The supplier's own catalog: the file on this computer, else the address. */
export async function openCatalog({ path, url }: { path?: unknown; url?: unknown } = {}): Promise<{ ok: true }> {
  const [file, address] = [textOf(path), textOf(url)]
  if (isCatalog(file)) await state.desktop.openPath(file)
  else if (/^https?:\/\//i.test(address) && URL.canParse(address)) await state.desktop.openAddress(address)
  else throw new Error('Catálogo não encontrado.')
  return { ok: true }
}

/** Suppliers come from other computers, too: opening a program's path would run it. */
const isCatalog = (path: string): boolean =>
  fileTypes.includes(extname(path).slice(1).toLowerCase()) && existsSync(path) && statSync(path).isFile()
