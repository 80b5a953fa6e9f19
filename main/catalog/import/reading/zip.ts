import { setImmediate as nextTurn } from 'node:timers/promises'
import { createInflateRaw } from 'node:zlib'
import { tooLarge } from './cells'

const pieceSize = 64 * 1024
const largestPart = 1024 ** 3
const endRecord = 0x06054b50
const entryRecord = 0x02014b50
const localRecord = 0x04034b50

/** The parts of a packed document by name. Each is unpacked piece by piece, when it is read. */
export class Zip {
  readonly #parts = new Map<string, { packed: boolean; at: number; size: number }>()

  constructor(private readonly file: Buffer) {
    // Only a comment of at most 64 KiB may follow the list of contents.
    let end = file.length - 22
    const first = Math.max(0, end - 0xffff)
    while (end >= first && file.readUInt32LE(end) !== endRecord) end--
    if (end < first) throw new Error('No list of contents.')
    let at = file.readUInt32LE(end + 16)
    for (let left = file.readUInt16LE(end + 10); left > 0; left--) {
      if (file.readUInt32LE(at) !== entryRecord) throw new Error('Damaged list of contents.')
      const nameEnd = at + 46 + file.readUInt16LE(at + 28)
      this.#parts.set(
        file
          .toString('utf8', at + 46, nameEnd)
          .replaceAll('\\', '/')
          .toLowerCase(),
        {
          packed: file.readUInt16LE(at + 10) !== 0,
          at: file.readUInt32LE(at + 42),
          size: file.readUInt32LE(at + 20),
        },
      )
      at = nameEnd + file.readUInt16LE(at + 30) + file.readUInt16LE(at + 32)
    }
  }

  has(name: string): boolean {
    return this.#parts.has(name.toLowerCase())
  }

  async *read(name: string): AsyncGenerator<string> {
    const part = this.#parts.get(name.toLowerCase())
    if (!part) throw new Error(`No part ${name}.`)
    if (this.file.readUInt32LE(part.at) !== localRecord) throw new Error(`Damaged part ${name}.`)
    const start = part.at + 30 + this.file.readUInt16LE(part.at + 26) + this.file.readUInt16LE(part.at + 28)
    const bytes = this.file.subarray(start, start + part.size)
    const text = new TextDecoder()
    if (!part.packed) {
      for (let at = 0; at < bytes.length; at += pieceSize) {
        yield text.decode(bytes.subarray(at, at + pieceSize), { stream: true })
        await nextTurn()
      }
      return
    }
    const unpacked = createInflateRaw({ chunkSize: pieceSize })
    unpacked.end(bytes)
    let size = 0
    for await (const piece of unpacked) {
      size += piece.length
      if (size > largestPart) throw tooLarge()
      yield text.decode(piece, { stream: true })
    }
    yield text.decode()
  }
}
