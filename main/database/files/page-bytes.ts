/* How SQLite writes rows onto a page. */

export type StoredValue = string | number | bigint | Buffer | null

const sector = 512
const utf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

/** Where the page says that its entries begin; 0 for a place that it doesn't have. */
export function pointersOn(page: Buffer, head: number): number[] {
  const count = Math.min(page.readUInt16BE(3), (page.length - head) >> 1)
  return Array.from({ length: count }, (_, at) => {
    const place = page.readUInt16BE(head + at * 2)
    return place >= head + count * 2 && place < page.length ? place : 0
  })
}

/** A sector that was lost reads as one byte over and over. No row is written like that. */
export function isWiped(page: Buffer, from: number, to: number): boolean {
  for (let at = from - (from % sector); at < to; at += sector) {
    const byte = page[at]!
    const printed = byte >= 0x20 && byte < 0x7f
    if (!printed && page.subarray(at, at + sector).every(other => other === byte)) return true
  }
  return false
}

/** A number in one to nine bytes, and where the next one begins. */
export function varint(bytes: Buffer, at: number): [value: number, next: number] {
  let value = 0
  for (let length = 0; length < 8; length++) {
    const byte = bytes.readUInt8(at + length)
    value = value * 128 + (byte & 127)
    if (byte < 128) return [value, at + length + 1]
  }
  // No number of ours is as long.
  throw new RangeError('Número de linha inválido.')
}

/** How many bytes a value of this kind takes. */
export function sizeOf(kind: number): number {
  if (kind === 10 || kind === 11) throw new RangeError('Tipo inválido.')
  return kind < 12 ? [0, 1, 2, 3, 4, 6, 8, 8, 0, 0][kind]! : (kind - 12) >> 1
}

/** Fails where a text is none. */
export function readValue(bytes: Buffer, kind: number): StoredValue {
  if (kind === 0) return null
  if (kind === 7) return bytes.readDoubleBE()
  if (kind === 8 || kind === 9) return BigInt(kind - 8)
  if (kind === 6) return bytes.readBigInt64BE()
  if (kind < 6) return BigInt(bytes.readIntBE(0, bytes.length))
  if (kind % 2 === 0) return Buffer.from(bytes)
  const text = utf8.decode(bytes)
  if (text.includes('\0')) throw new TypeError('Texto inválido.')
  return text
}
