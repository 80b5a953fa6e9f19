import { readFile } from 'node:fs/promises'
import { idOf } from '../../../common/fields'
import { storedList } from '../../../common/json'
import type { StoredPhotoPage } from '../../../common/purchasing/import'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { pngUrl } from './choose'
import { isPageFile, pagePath, selectedPages } from './pages'

type PageImage = { file: string; name: string; image: string }

/** Chosen pages at their full size. One takes megabytes: whoever shows several asks for each when its turn comes. */
export function previewPhotoPages({ ids }: { ids?: unknown } = {}): Promise<PageImage[]> {
  return Promise.all(
    selectedPages(ids).map(async ({ file, name }) => ({ file, name, image: pngUrl(await readFile(pagePath(file))) })),
  )
}

type OriginalPage = StoredPhotoPage & {
  /** The photo of the page that was asked for; empty for all others. */
  image: string
  /** Its copy lies on another computer. */
  missing: boolean
}

/** The pages of a stored invoice and the photo of one of them: all thirty would be an answer of 200 MB. */
export async function originalPhotoPages({
  id,
  page = 1,
}: {
  id?: unknown
  page?: unknown
} = {}): Promise<OriginalPage[]> {
  const stored = statement<{ photo_pages_json: string | null }>(
    state.db,
    `SELECT p.photo_pages_json FROM purchase_invoices i LEFT JOIN purchases p ON p.id = i.purchase_id WHERE i.id = ?`,
  ).get(idOf(id))
  if (!stored) throw new Error('Nota não encontrada.')
  const pages = storedList<StoredPhotoPage>(stored.photo_pages_json)
  if (!pages.every(({ file }) => isPageFile(file))) throw new Error('Anexo inválido.')
  return Promise.all(
    pages.map(async (stored, at) => {
      const photo = at + 1 === idOf(page) ? await readFile(pagePath(stored.file)).catch(() => null) : undefined
      return { ...stored, image: photo ? pngUrl(photo) : '', missing: photo === null }
    }),
  )
}
