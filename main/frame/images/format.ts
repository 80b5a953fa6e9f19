/** What the first bytes of a picture say about it. */

export type ImageType = { extension: string; mime: string }

const jpeg: ImageType = { extension: '.jpg', mime: 'image/jpeg' }
const png: ImageType = { extension: '.png', mime: 'image/png' }
const webp: ImageType = { extension: '.webp', mime: 'image/webp' }
const gif: ImageType = { extension: '.gif', mime: 'image/gif' }
const bmp: ImageType = { extension: '.bmp', mime: 'image/bmp' }

export function detectProductImageBuffer(bytes: Uint8Array | null | undefined): ImageType {
  if (!bytes || bytes.length < 16) throw new Error('O arquivo selecionado não contém uma imagem válida.')
  const head = Buffer.from(bytes.subarray(0, 16)).toString('latin1')
  if (head.startsWith('\xff\xd8\xff')) return jpeg
  if (head.startsWith('\x89PNG\r\n\x1a\n')) return png
  if (head.startsWith('RIFF') && head.slice(8, 12) === 'WEBP') return webp
  if (/^GIF8[79]a/.test(head)) return gif
  if (head.startsWith('BM')) return bmp
  throw new Error('Use uma imagem JPG, JPEG, JFIF, PNG, WEBP, GIF ou BMP válida.')
}

type Size = { width: number; height: number }

/** The size of a picture that is kept byte for byte, so never decoded here; 0 x 0 when its header does not tell. */
export function productImageFallbackSize(source: Uint8Array, { extension }: ImageType): Size {
  const bytes = Buffer.from(source.buffer, source.byteOffset, source.byteLength)
  if (extension === '.gif' && bytes.length >= 10) return { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) }
  if (extension !== '.webp' || bytes.length < 30) return { width: 0, height: 0 }
  const chunk = bytes.toString('latin1', 12, 16)
  if (chunk === 'VP8X') return { width: 1 + bytes.readUIntLE(24, 3), height: 1 + bytes.readUIntLE(27, 3) }
  if (chunk === 'VP8 ' && bytes.toString('hex', 23, 26) === '9d012a')
    return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff }
  if (chunk === 'VP8L' && bytes[20] === 0x2f) {
    // Two numbers of 14 bits, one after the other.
    const packed = bytes.readUInt32LE(21)
    return { width: 1 + (packed & 0x3fff), height: 1 + ((packed >>> 14) & 0x3fff) }
  }
  return { width: 0, height: 0 }
}
