import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type InvoicePhotoPage, mostPhotoPages } from '../../../common/purchasing/form'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { type ChosenPage, keepPage, ownPages, pagePath, photoFolder } from './pages'

const extensions = ['jpg', 'jpeg', 'png', 'webp', 'bmp']
const pictureName = new RegExp(`\\.(${extensions.join('|')})$`, 'i')
const largestPhoto = 20 * 1024 * 1024
const largestSelection = 100 * 1024 * 1024
const longestSide = 2400
const thumbnailSide = 300

/** Takes in the photos of a paper invoice. Each is copied, no larger than its text needs to be read. */
export async function choosePhotoPages(): Promise<{ canceled: boolean; pages: InvoicePhotoPage[] }> {
  const chosenFor = tenantRequestContext()
  const folder = photoFolder()
  const assertSameCompany = () => {
    if (tenantContextChanged(chosenFor)) throw new Error('A empresa mudou. Selecione as fotos novamente.')
  }
  const paths = await state.desktop.chooseFiles({
    title: 'Selecionar fotos das páginas da mesma nota',
    filters: [{ name: 'Fotos da nota', extensions }],
    several: true,
  })
  assertSameCompany()
  if (!paths.length) return { canceled: true, pages: [] }
  await assertPhotos(paths)

  const pages = new Map<string, ChosenPage>()
  for (const path of paths) {
    const bytes = await readFile(path)
    const hash = sha256(bytes)
    if (pages.has(hash)) continue
    const name = basename(path)
    const known = ownPages().find(page => page.hash === hash && existsSync(pagePath(page.file)))
    const page = known ?? { ...(await copied(bytes, name, folder)), hash, chosenFor }
    assertSameCompany()
    keepPage(page)
    pages.set(hash, page)
  }
  return { canceled: false, pages: [...pages.values()].map(({ chosenFor, ...page }) => page) }
}

/** All of them are looked at before the first one is read. */
async function assertPhotos(paths: readonly string[]): Promise<void> {
  if (paths.length > mostPhotoPages) throw new Error('Selecione no máximo 30 fotos por nota.')
  let total = 0
  for (const path of paths) {
    const file = await stat(path).catch(() => null)
    total += file?.size ?? 0
    if (!file?.isFile() || file.size > largestPhoto || total > largestSelection)
      throw new Error('Use fotos de até 20 MB, somando até 100 MB por seleção.')
    if (!pictureName.test(path)) throw new Error('Selecione imagens JPG, PNG, WEBP ou BMP.')
  }
}

async function copied(bytes: Uint8Array, name: string, folder: string): Promise<Omit<InvoicePhotoPage, 'hash'>> {
  const [photo, small] = await Promise.all([
    state.desktop.picture(bytes, longestSide),
    state.desktop.picture(bytes, thumbnailSide),
  ])
  if (photo.empty) throw new Error(`A foto ${name} não pôde ser aberta.`)
  const id = randomUUID()
  const file = `${id}.png`
  await mkdir(folder, { recursive: true })
  await writeFile(join(folder, file), await photo.photoPng(), { flag: 'wx' })
  return { id, file, name, text: '', read: false, error: '', thumbnail: pngUrl(small.png()) }
}

export const pngUrl = (png: Uint8Array): string => `data:image/png;base64,${Buffer.from(png).toString('base64')}`
