import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { setImmediate as othersFirst } from 'node:timers/promises'
import { crc32, createDeflate, deflateSync, inflateSync } from 'node:zlib'
import type { Area, Picture } from './types'

/** Encodes a bitmap (red, green, blue, alpha) as JPEG; the browser does it. */
export type JpegEncoder = (pixels: Uint8Array, width: number, height: number, quality: number) => Promise<Uint8Array>

/** A decoded picture. Pixels are kept as red, green, blue, alpha. */
export class Bitmap implements Picture {
  readonly empty: boolean

  constructor(
    private readonly pixels: Uint8Array,
    readonly width: number,
    readonly height: number,
    private readonly encodeJpeg: JpegEncoder,
  ) {
    if (pixels.length !== width * height * 4) throw new Error('The bitmap does not have the size that was named.')
    this.empty = pixels.length === 0
  }

  crop(area: Area): Picture {
    const left = Math.min(Math.max(0, Math.round(area.x)), this.width)
    const top = Math.min(Math.max(0, Math.round(area.y)), this.height)
    const width = Math.max(0, Math.min(this.width, Math.round(area.x + area.width)) - left)
    const height = Math.max(0, Math.min(this.height, Math.round(area.y + area.height)) - top)
    if (!width || !height) return new Bitmap(new Uint8Array(), 0, 0, this.encodeJpeg)
    const part = new Uint8Array(width * height * 4)
    for (let y = 0; y < height; y++) {
      const from = ((top + y) * this.width + left) * 4
      part.set(this.pixels.subarray(from, from + width * 4), y * width * 4)
    }
    return new Bitmap(part, width, height, this.encodeJpeg)
  }

  resize(width: number, height: number): Picture {
    const across = Math.max(1, Math.round(width))
    const down = Math.max(1, Math.round(height))
    if (this.empty || (across === this.width && down === this.height)) return this
    const rows = this.#shrunkRows(down)
    const columns = weights(this.width, across)
    const pixels = new Uint8Array(across * down * 4)
    for (let y = 0, to = 0; y < down; y++) {
      const line = y * this.width * 4
      for (let x = 0; x < across; x++, to += 4) {
        const { first, shares } = columns[x]!
        let [red, green, blue, alpha] = [0, 0, 0, 0]
        for (let i = 0, from = line + first * 4; i < shares.length; i++, from += 4) {
          const share = shares[i]!
          red += rows[from]! * share
          green += rows[from + 1]! * share
          blue += rows[from + 2]! * share
          alpha += rows[from + 3]! * share
        }
        const cover = Math.min(255, Math.max(0, alpha)) / 255 || 1
        pixels[to] = limited(red / cover)
        pixels[to + 1] = limited(green / cover)
        pixels[to + 2] = limited(blue / cover)
        pixels[to + 3] = limited(alpha)
      }
    }
    return new Bitmap(pixels, across, down, this.encodeJpeg)
  }

  /** The picture at its new height, each row of the old one read once. */
  #shrunkRows(height: number): Float32Array {
    const line = this.width * 4
    const result = new Float32Array(line * height)
    const row = new Float32Array(line)
    const targets = weights(this.height, height)
    for (let y = 0, done = 0; y < this.height; y++) {
      // Colours weigh as much as they cover, so that transparent pixels never bleed into an edge.
      for (let x = 0, from = y * line; x < line; x += 4, from += 4) {
        const alpha = this.pixels[from + 3]!
        const cover = alpha / 255
        row[x] = this.pixels[from]! * cover
        row[x + 1] = this.pixels[from + 1]! * cover
        row[x + 2] = this.pixels[from + 2]! * cover
        row[x + 3] = alpha
      }
      for (let target = done; target < height; target++) {
        const { first, shares } = targets[target]!
        if (first > y) break
        const share = shares[y - first]
        if (share === undefined) {
          if (target === done) done++
          continue
        }
        for (let x = 0, to = target * line; x < line; x++, to++) result[to]! += row[x]! * share
      }
    }
    return result
  }

  bitmap(): Uint8Array {
    return swapped(this.pixels)
  }

  png(): Uint8Array {
    return this.empty ? new Uint8Array() : this.#framed(deflateSync(this.#rows(0, this.height), { level: 6 }))
  }

  async photoPng(): Promise<Uint8Array> {
    if (this.empty) return new Uint8Array()
    // A higher level takes four times as long for two percent less.
    return this.#framed(await buffer(Readable.from(this.#bands()).pipe(createDeflate({ level: 4 }))))
  }

  async *#bands() {
    const rows = 100
    for (let from = 0; from < this.height; from += rows) {
      yield this.#rows(from, Math.min(this.height, from + rows))
      await othersFirst()
    }
  }

  /** Some rows as PNG packs them. */
  #rows(from: number, until: number): Uint8Array {
    const line = this.width * 4
    const raw = new Uint8Array((line + 1) * (until - from))
    for (let y = from; y < until; y++) {
      const to = (y - from) * (line + 1)
      raw[to] = 1 // each byte as its difference to the pixel on its left: compresses far better
      for (let x = 0; x < line; x++) {
        raw[to + 1 + x] = this.pixels[y * line + x]! - (x < 4 ? 0 : this.pixels[y * line + x - 4]!)
      }
    }
    return raw
  }

  #framed(packed: Uint8Array): Buffer {
    const header = Buffer.alloc(13)
    header.writeUInt32BE(this.width, 0)
    header.writeUInt32BE(this.height, 4)
    header.set([8, 6, 0, 0, 0], 8)
    return Buffer.concat([PNG, chunk('IHDR', header), chunk('IDAT', packed), chunk('IEND', new Uint8Array())])
  }

  jpeg(quality: number): Promise<Uint8Array> {
    if (this.empty) return Promise.resolve(new Uint8Array())
    return this.encodeJpeg(this.pixels, this.width, this.height, Math.min(100, Math.max(1, quality)))
  }
}

/** The picture made of a bitmap (blue, green, red, alpha). */
export function fromBitmap(bitmap: Uint8Array, width: number, height: number, encodeJpeg: JpegEncoder): Picture {
  return new Bitmap(swapped(bitmap), width, height, encodeJpeg)
}

function swapped(pixels: Uint8Array): Uint8Array {
  const result = new Uint8Array(pixels)
  for (let i = 0; i < result.length; i += 4) {
    result[i] = pixels[i + 2]!
    result[i + 2] = pixels[i]!
  }
  return result
}

const limited = (value: number): number => Math.min(255, Math.max(0, Math.round(value)))

/** Which old pixels make each new one, and their shares: a three-lobed window, widened when the picture shrinks. */
function weights(length: number, target: number): { first: number; shares: Float64Array }[] {
  const ratio = length / target
  const width = Math.max(1, ratio)
  return Array.from({ length: target }, (_, i) => {
    const centre = (i + 0.5) * ratio - 0.5
    const first = Math.max(0, Math.ceil(centre - 3 * width))
    const last = Math.min(length - 1, Math.floor(centre + 3 * width))
    const shares = Float64Array.from({ length: last - first + 1 }, (_, at) => lanczos((first + at - centre) / width))
    const sum = shares.reduce((all, share) => all + share, 0)
    return { first, shares: shares.map(share => share / sum) }
  })
}

function lanczos(x: number): number {
  if (x === 0) return 1
  if (Math.abs(x) >= 3) return 0
  const angle = Math.PI * x
  return (3 * Math.sin(angle) * Math.sin(angle / 3)) / (angle * angle)
}

const PNG = new Uint8Array([137, 80, 78, 71, 13, 10, 26, 10])

function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const result = Buffer.alloc(body.length + 8)
  result.writeUInt32BE(data.length, 0)
  result.set(body, 4)
  result.writeUInt32BE(crc32(body), body.length + 4)
  return result
}

/**
 * The pixels of an ordinary PNG, such as the browser's captures, without a way through another process.
 * Null for the rare kinds (interlaced, 16 bits, few colours), for a side longer than the largest, and for anything else:
 * the browser reads those.
 */
export function readPng(
  bytes: Uint8Array,
  largest = 30_000,
): { pixels: Uint8Array; width: number; height: number } | null {
  const source = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (source.length < 33 || PNG.some((value, i) => source[i] !== value)) return null
  const width = source.readUInt32BE(16)
  const height = source.readUInt32BE(20)
  const channels = { 2: 3, 6: 4 }[source[25]!]
  if (source[24] !== 8 || !channels || source[28] !== 0 || !width || !height || Math.max(width, height) > largest)
    return null
  const parts: Buffer[] = []
  for (let at = 8; at + 12 <= source.length; ) {
    const length = source.readUInt32BE(at)
    const type = source.toString('latin1', at + 4, at + 8)
    if (type === 'tRNS') return null
    if (type === 'IDAT') parts.push(source.subarray(at + 8, at + 8 + length))
    at += length + 12
  }
  const line = width * channels
  let raw: Buffer
  try {
    raw = inflateSync(Buffer.concat(parts), { maxOutputLength: (line + 1) * height })
  } catch {
    return null
  }
  if (raw.length !== (line + 1) * height) return null
  const pixels = new Uint8Array(width * height * 4)
  let above: Uint8Array = new Uint8Array(line)
  for (let y = 0; y < height; y++) {
    const filter = raw[y * (line + 1)]!
    const row = raw.subarray(y * (line + 1) + 1, (y + 1) * (line + 1))
    for (let x = 0; x < line; x++) {
      const left = x < channels ? 0 : row[x - channels]!
      const up = above[x]!
      const corner = x < channels ? 0 : above[x - channels]!
      if (filter === 1) row[x]! += left
      else if (filter === 2) row[x]! += up
      else if (filter === 3) row[x]! += (left + up) >> 1
      else if (filter === 4) row[x]! += nearest(left, up, corner)
    }
    for (let x = 0, to = y * width * 4; x < line; x += channels, to += 4) {
      pixels[to] = row[x]!
      pixels[to + 1] = row[x + 1]!
      pixels[to + 2] = row[x + 2]!
      pixels[to + 3] = channels === 4 ? row[x + 3]! : 255
    }
    above = row
  }
  return { pixels, width, height }
}

function nearest(left: number, up: number, corner: number): number {
  const guess = left + up - corner
  const toLeft = Math.abs(guess - left)
  const toUp = Math.abs(guess - up)
  const toCorner = Math.abs(guess - corner)
  if (toLeft <= toUp && toLeft <= toCorner) return left
  return toUp <= toCorner ? up : corner
}
