import { writeFile } from 'node:fs/promises'
import { basename, join, win32 } from 'node:path'
import { textOf } from '../../../common/fields'
import type { Filter } from '../../../desktop/types'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { replaceWhole } from '../../frame/whole-file'

export type SavedFile = { canceled: true } | { ok: true; filePath: string; fileName: string }

export const xmlFiles: Filter = { name: 'XML fiscal', extensions: ['xml'] }

/** Asks where to, in the downloads folder unless somebody prefers another place, and writes the file there. */
export async function saveFile(
  { title, names, filter }: { title: string; names: [proposed: unknown, usual: string]; filter: Filter },
  content: string | Uint8Array,
): Promise<SavedFile> {
  const company = tenantRequestContext()
  // What the cloud calls it may hold a path, in the manner of any system: only its last part is a name.
  const name = names.map(proposed => win32.basename(textOf(proposed))).find(text => /[^.\s]/.test(text)) ?? ''
  const filePath = await state.desktop.chooseTarget({
    title,
    path: join(state.desktop.folder('downloads'), name),
    filter,
  })
  if (!filePath) return { canceled: true }
  assertTenantRequestContext(company)
  await replaceWhole(filePath, unfinished => writeFile(unfinished, content))
  return { ok: true, filePath, fileName: basename(filePath) }
}
