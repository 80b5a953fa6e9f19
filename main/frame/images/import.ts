/*
 * Brings a chosen picture file into the open company's folder. The file must pass checks of size,
 * extension and first bytes before anything is written. WebP and GIF are then stored byte for
 * byte, with the size read from their header, while the other kinds are decoded, held to a longest
 * side and written anew. The stored extension follows from the bytes, so a PNG named .JPG ends as
 * .png.
 */
import { randomBytes } from 'node:crypto'
import { mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join, parse, resolve } from 'node:path'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { state } from '../state'
import { clampWindowValue } from '../values'
import { detectProductImageBuffer, productImageFallbackSize } from './format'
import { largestImage } from './store'

const importable = new Set(['.jpg', '.jpeg', '.jpe', '.jfif', '.png', '.webp', '.gif', '.bmp'])

export type ImportedImage = { path: string; width: number; height: number; format: string; mime: string }

/** Stores a copy of a chosen picture in the company's folder, no larger than the screens need. */
export async function importProductImageFile(
  filePath: string,
  { gallery = false, maxSide = 1600 } = {},
): Promise<ImportedImage> {
  // The company that is open now gets the picture, even if another one is opened while it is read.
  const folder = tenantAssetDirectory('product-images', ...(gallery ? ['gallery'] : []))
  const source = resolve(filePath)
  // A failing stat becomes null, so a missing file, a folder and an empty file all end in the same
  // refusal, before any bytes are read.
  const file = await stat(source).catch(() => null)
  if (!file?.isFile() || !file.size || file.size > largestImage)
    throw new Error('A imagem é inválida ou ultrapassa 20 MB.')
  const { name, ext } = parse(source)
  if (!importable.has(ext.toLowerCase())) throw new Error('Use JPG, JPEG, JFIF, PNG, WEBP, GIF ou BMP.')
  const bytes = await readFile(source)
  const type = detectProductImageBuffer(bytes)

  const store = async (content: Uint8Array, extension: string) => {
    await mkdir(folder, { recursive: true })
    // Time and eight random hex digits keep equal names apart; should two still meet, the flag wx
    // makes the write fail instead of replacing a stored picture.
    const path = join(folder, `${Date.now()}-${randomBytes(4).toString('hex')}-${stemOf(name)}${extension}`)
    await writeFile(path, content, { flag: 'wx' })
    return path
  }

  // Encoding these anew would stop an animation or lose quality.
  if (type.extension === '.webp' || type.extension === '.gif')
    return {
      path: await store(bytes, type.extension),
      ...productImageFallbackSize(bytes, type),
      format: type.extension.slice(1),
      mime: type.mime,
    }

  const picture = await state.desktop.picture(bytes, clampWindowValue(maxSide, 640, 2400))
  if (picture.empty) throw new Error('Não foi possível abrir essa imagem. Confirme se o arquivo não está corrompido.')
  // Only JPEG stays JPEG. PNG and BMP become PNG, which loses nothing.
  const photo = type.extension === '.jpg'
  const content = photo ? await picture.jpeg(88) : picture.png()
  if (!content.length) throw new Error('Não foi possível converter a imagem selecionada.')
  return {
    path: await store(content, photo ? '.jpg' : '.png'),
    width: picture.width,
    height: picture.height,
    format: photo ? 'jpg' : 'png',
    mime: photo ? 'image/jpeg' : 'image/png',
  }
}

/**
 * "Foto da Loja" gives "Foto_da_Loja", and "Ação!" gives "A_o". A name without one usable
 * character becomes "produto".
 */
const stemOf = (name: string): string =>
  name
    .replace(/[^A-Za-z0-9_-]+/g, '_')
    .replace(/^_+|_+$/g, '')
    .slice(0, 60) || 'produto'
