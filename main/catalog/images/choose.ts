import { basename } from 'node:path'
import { messageOf } from '../../frame/failure'
import { type ImportedImage, importProductImageFile } from '../../frame/images/import'
import { state } from '../../frame/state'

export type ProductImageFile = ImportedImage

const filters = [
  { name: 'Imagens do produto', extensions: ['jpg', 'jpeg', 'jpe', 'jfif', 'png', 'webp', 'gif', 'bmp'] },
]
const mostGalleryImages = 12

/** The photo picker of every form. The form keeps the path and stores it with its record. */
export async function chooseProductImage(): Promise<ProductImageFile | null> {
  const [file] = await state.desktop.chooseFiles({ title: 'Selecionar foto do produto', filters })
  return file ? importProductImageFile(file) : null
}

/** Several photos at once. One that cannot be used is named, and the others are stored. */
export async function chooseGalleryImages(): Promise<{ paths: string[]; errors?: string[] }> {
  const files = await state.desktop.chooseFiles({ title: 'Selecionar fotos da galeria', filters, several: true })
  if (!files.length) return { paths: [] }
  const paths: string[] = []
  const errors: string[] = []
  for (const file of files.slice(0, mostGalleryImages)) {
    try {
      paths.push((await importProductImageFile(file, { gallery: true })).path)
    } catch (error) {
      errors.push(`${basename(file)}: ${messageOf(error)}`)
    }
  }
  if (!paths.length) throw new Error(errors[0])
  return { paths, errors }
}
