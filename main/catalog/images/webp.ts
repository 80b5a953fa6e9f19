/*
 * Checks a WebP photo by its structure and returns its size, without decoding the pixels. The
 * exported function compares the outer RIFF length, lets readChunks walk the blocks, and then
 * holds the size found against the limits. The walk calls itself for an animation frame, and two
 * small readers take width and height from the picture data. A broken rule throws.
 */
import { detectProductImageBuffer } from '../../frame/images/format'

/**
 * A limit that is left out or 0 is not checked.
 */
export type WebpLimits = {
  /** Pixels per side. */
  maxDimension?: number
  /** Pixels in all. */
  maxPixels?: number
  /** The exact size that it must have. */
  width?: number
  height?: number
}

type Size = { width: number; height: number }
/**
 * `canvas` is the size that a VP8X block declares, `image` the one read from the picture data.
 * Where both exist, the canvas counts.
 */
type Content = { canvas: Size | null; image: Size | null }

/** Reads a shared photo from its first to its last byte: one that was cut off or patched together is refused. */
export function validateSharedCatalogWebpBuffer(bytes: Buffer, limits: WebpLimits = {}): Size {
  if (detectProductImageBuffer(bytes).extension !== '.webp')
    throw new Error('a foto compartilhada precisa estar em WebP')
  if (bytes.length < 30) throw new Error('conteúdo WebP truncado')
  // The stored length leaves out the first 8 bytes: a file of 100 bytes must state 92.
  if (bytes.readUInt32LE(4) + 8 !== bytes.length) throw new Error('tamanho RIFF da foto WebP não confere')
  const { canvas, image } = readChunks(bytes, 12, bytes.length, false)
  if (!image) throw new Error('foto WebP não contém pixels decodificáveis')
  const { width, height } = canvas ?? image
  if (width < 1 || height < 1) throw new Error('dimensões da foto WebP não são válidas')
  const { maxDimension, maxPixels } = limits
  if (maxDimension && Math.max(width, height) > maxDimension)
    throw new Error(`a foto ultrapassa o limite seguro de ${maxDimension}px`)
  if (maxPixels && width * height > maxPixels) throw new Error('a resolução total da foto ultrapassa o limite seguro')
  if (limits.width && width !== limits.width) throw new Error(`a largura da foto precisa ser ${limits.width}px`)
  if (limits.height && height !== limits.height) throw new Error(`a altura da foto precisa ser ${limits.height}px`)
  return { width, height }
}

function readChunks(bytes: Buffer, from: number, end: number, inFrame: boolean): Content {
  const content: Content = { canvas: null, image: null }
  let at = from
  while (at < end) {
    if (at + 8 > end) throw new Error('cabeçalho de bloco WebP truncado')
    const kind = bytes.toString('latin1', at, at + 4)
    const size = bytes.readUInt32LE(at + 4)
    const data = at + 8
    // A block of odd size is followed by a padding byte: data at 20 with size 5 puts the next
    // block at 26.
    at = data + size + (size % 2)
    if (at > end) throw new Error('bloco da foto WebP ultrapassa o RIFF')
    if (kind === 'VP8X') {
      if (size !== 10) throw new Error('cabeçalho VP8X da foto não é válido')
      // Each side is stored less one in 24 bits, so 1199 means 1200.
      content.canvas = { width: 1 + bytes.readUIntLE(data + 4, 3), height: 1 + bytes.readUIntLE(data + 7, 3) }
    } else if (kind === 'VP8 ') content.image = lossySize(bytes, data, size)
    else if (kind === 'VP8L') content.image = losslessSize(bytes, data, size)
    else if (kind === 'ANMF' && !inFrame) {
      if (size < 29) throw new Error('quadro animado WebP truncado')
      // The frame's own 16 header bytes come before its blocks. A frame within a frame is not
      // entered, so the recursion ends after one level.
      const frame = readChunks(bytes, data + 16, data + size, true)
      if (!frame.image) throw new Error('quadro animado WebP sem imagem')
      content.image = frame.image
    }
  }
  if (at !== end) throw new Error('alinhamento dos blocos WebP não confere')
  return content
}

function lossySize(bytes: Buffer, data: number, size: number): Size {
  if (size <= 10 || bytes.toString('hex', data + 3, data + 6) !== '9d012a')
    throw new Error('bitstream VP8 da foto não é válido')
  // The upper two bits of each number are not part of the size.
  return { width: bytes.readUInt16LE(data + 6) & 0x3fff, height: bytes.readUInt16LE(data + 8) & 0x3fff }
}

function losslessSize(bytes: Buffer, data: number, size: number): Size {
  if (size <= 5 || bytes[data] !== 0x2f) throw new Error('bitstream VP8L da foto não é válido')
  // Two numbers of 14 bits, one bit for transparency and three for the version.
  const packed = bytes.readUInt32LE(data + 1)
  if (packed >>> 29) throw new Error('versão VP8L da foto não é suportada')
  // A photo of 4 by 3 without transparency packs to 32771, which is 3 + (2 << 14).
  return { width: 1 + (packed & 0x3fff), height: 1 + ((packed >>> 14) & 0x3fff) }
}
