import { closeSync, ftruncateSync, openSync, readSync, writeSync } from 'node:fs'

/*
 * In SQLite's log each page vouches for the next one. Behind a page that the disk can't read SQLite takes none of them, and
 * until it has read that page it moves none into the shop's file either: all that was sold since would be lost.
 */

type Sum = readonly [number, number]

const [headLength, pageHeadLength, usualPage] = [32, 24, 4096]
const littleEndian = 0x377f0682

function sumOf([one, other]: Sum, ...parts: readonly Buffer[]): Sum {
  for (const bytes of parts)
    for (let at = 0; at < bytes.length; at += 8) {
      one = (one + bytes.readUInt32LE(at) + other) >>> 0
      other = (other + bytes.readUInt32LE(at + 4) + one) >>> 0
    }
  return [one, other]
}

const readSum = (bytes: Buffer, at: number): Sum => [bytes.readUInt32BE(at), bytes.readUInt32BE(at + 4)]

function writeSum(bytes: Buffer, at: number, [one, other]: Sum): void {
  bytes.writeUInt32BE(one, at)
  bytes.writeUInt32BE(other, at + 4)
}

/** Leaves out the pages that hold zeros from such a place, and joins the rest. `log` is a copy of the shop's own. */
export function joinLog(log: string): void {
  const file = openSync(log, 'r+')
  try {
    const head = Buffer.alloc(headLength)
    readSync(file, head, 0, headLength, 0)
    if (!head.readUInt32BE(0)) writeHead(head, file)
    if (head.readUInt32BE(0) !== littleEndian) return
    const page = Buffer.alloc(pageHeadLength + head.readUInt32BE(8))
    const [about, content] = [page.subarray(0, 8), page.subarray(pageHeadLength)]
    let end = headLength
    let joined = readSum(head, 24)
    let before: Sum | null = joined
    for (let at = end; readSync(file, page, 0, page.length, at) === page.length; at += page.length) {
      // Behind its end stands what an earlier log has left, under another mark.
      const isOwn = page.subarray(8, 16).equals(head.subarray(16, 24))
      const said = readSum(page, 16)
      const isWhole = isOwn && (!before || String(sumOf(before, about, content)) === String(said))
      before = isOwn ? said : null
      if (!isWhole) continue
      joined = sumOf(joined, about, content)
      writeSum(page, 16, joined)
      end += writeSync(file, page, 0, page.length, end)
    }
    ftruncateSync(file, end)
  } finally {
    closeSync(file)
  }
}

/** Where the log's own head is lost, each page still bears its mark: the first one was lost with the head. */
function writeHead(head: Buffer, file: number): void {
  head.writeUInt32BE(littleEndian, 0)
  head.writeUInt32BE(3_007_000, 4)
  head.writeUInt32BE(usualPage, 8)
  readSync(file, head, 16, 8, headLength + pageHeadLength + usualPage + 8)
  writeSum(head, 24, sumOf([0, 0], head.subarray(0, 24)))
  writeSync(file, head, 0, headLength, 0)
}
