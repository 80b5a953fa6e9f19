import type { Desktop, Picture } from '../../../desktop/types'

const SIZES = [16, 24, 32, 48, 64, 128, 256] as const

/** Windows reads an icon as a list of pictures, each with its place in the file. */
function encodeIco(images: readonly { size: number; png: Uint8Array }[]): Buffer {
  const head = Buffer.alloc(6 + 16 * images.length)
  head.writeUInt16LE(1, 2)
  head.writeUInt16LE(images.length, 4)
  let offset = head.length
  for (const [index, { size, png }] of images.entries()) {
    const at = 6 + 16 * index
    // One byte each: 256 is written as 0.
    head.writeUInt8(size % 256, at)
    head.writeUInt8(size % 256, at + 1)
    head.writeUInt16LE(1, at + 4)
    head.writeUInt16LE(32, at + 6)
    head.writeUInt32LE(png.length, at + 8)
    head.writeUInt32LE(offset, at + 12)
    offset += png.length
  }
  return Buffer.concat([head, ...images.map(({ png }) => png)])
}

type Codec = Pick<Desktop, 'picture' | 'pictureFrom'>

/** The company's logo as a Windows icon. */
export async function tenantShortcutIcon(codec: Codec, bytes: Uint8Array): Promise<{ ico: Buffer; source: Picture }> {
  const source = await codec.picture(bytes).catch(() => null)
  if (!source || source.empty) throw new Error('A logo não pôde ser decodificada.')
  if (![source.width, source.height].every(side => side > 0 && side <= 4096))
    throw new Error('Dimensões da logo inválidas.')
  const images = SIZES.map(size => {
    const png = onWhite(codec, source, size).png()
    if (!png.length) throw new Error('Não foi possível gerar um tamanho do ícone.')
    return { size, png }
  })
  return { ico: encodeIco(images), source }
}

/** In the middle of a white square, with a margin; what is see-through in the logo stays so. */
function onWhite(codec: Codec, logo: Picture, size: number): Picture {
  const side = Math.max(1, Math.round(size * 0.82))
  const ratio = Math.min(side / logo.width, side / logo.height)
  const [width, height] = [logo.width, logo.height].map(length => Math.max(1, Math.round(length * ratio))) as [
    number,
    number,
  ]
  const pixels = logo.resize(width, height).bitmap()
  const canvas = new Uint8Array(size * size * 4).fill(255)
  const left = Math.floor((size - width) / 2)
  const top = Math.floor((size - height) / 2)
  for (let row = 0; row < height; row++)
    canvas.set(pixels.subarray(row * width * 4, (row + 1) * width * 4), ((top + row) * size + left) * 4)
  return codec.pictureFrom(canvas, size, size)
}
