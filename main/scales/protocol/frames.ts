import { ESC, escRecords, STX } from './decode'

/** Cuts what a scale sends into its frames. Noise between them is dropped; what has only begun waits for the rest. */
export class FrameDecoder {
  #buffer = ''

  reset(): void {
    this.#buffer = ''
  }

  push(chunk: Uint8Array | string): string[] {
    this.#buffer += typeof chunk === 'string' ? chunk : Buffer.from(chunk).toString('latin1')
    if (this.#buffer.length > 4096) this.#buffer = this.#buffer.slice(-512)
    const frames: string[] = []
    for (let turn = 0; turn < 256 && this.#buffer; turn++) {
      const cut = next(this.#buffer)
      if (!cut) break
      if (cut.frame) frames.push(this.#buffer.slice(0, cut.length))
      this.#buffer = this.#buffer.slice(cut.length)
    }
    return frames
  }
}

type Cut = { length: number; frame: boolean }
const drop = (length: number): Cut => ({ length, frame: false })
const take = (length: number): Cut => ({ length, frame: true })

/** What the buffer begins with; null as long as nobody can tell. */
function next(buffer: string): Cut | null {
  if (buffer.startsWith(`${ESC}T`)) {
    const kind = buffer[2]
    if (kind === undefined) return null
    const record = escRecords[kind]
    if (record) return buffer.length < record.length ? null : take(record.length)
  }
  if (buffer.startsWith(STX)) {
    const another = buffer.indexOf(STX, 1)
    const end = buffer.slice(1).search(/[\x03\r\n]/) + 1
    if (another > 0 && (end === 0 || another < end)) return drop(another)
    if (end > 0) return take(end + 1)
    return buffer.length > 128 ? drop(buffer.length) : null
  }
  const mark = buffer.search(/[\x02\x1b]/)
  const lineEnd = buffer.search(/[\r\n]/)
  if (mark > 0 && (lineEnd < 0 || mark < lineEnd)) return drop(mark)
  if (lineEnd >= 0) return lineEnd ? take(lineEnd + 1) : drop(1)
  // An escape that begins no record would keep every frame behind it waiting.
  return buffer.startsWith(ESC) && buffer.length > 1 ? drop(1) : null
}
