import { closeSync, ftruncateSync, openSync, readSync, writeSync } from 'node:fs'

/*
 * In SQLite's log each page vouches for the next one. Behind a page that the disk can't read, or gives back as zeros or
 * garbage, SQLite takes none of them: all that was sold since would be lost.
 */

type Sum = readonly [number, number]

const [headLength, pageHeadLength, usualPage] = [32, 24, 4096]
const littleEndian = 0x377f0682

/** Each part lies at a multiple of four in its memory. */
function sumOf([one, other]: Sum, ...parts: readonly Buffer[]): Sum {
  for (const { buffer, byteOffset, length } of parts) {
    // A log has some thousand pages, and each start of the program that finds one waits for all of them.
    const words = new Uint32Array(buffer, byteOffset, length / 4)
    for (let at = 0; at < words.length; at += 2) {
      one = (one + words[at]! + other) | 0
      other = (other + words[at + 1]! + one) | 0
    }
  }
  return [one >>> 0, other >>> 0]
}

const readSum = (bytes: Buffer, at: number): Sum => [bytes.readUInt32BE(at), bytes.readUInt32BE(at + 4)]

function writeSum(bytes: Buffer, at: number, [one, other]: Sum): void {
  bytes.writeUInt32BE(one, at)
  bytes.writeUInt32BE(other, at + 4)
}

type Head = { bytes: Buffer; wasLost: boolean }
type LoggedPage = { bytes: Buffer; isWhole: boolean }

/**
 * Whether finished work stands in a log behind a place that isn't as it was written: SQLite would take the log to end there.
 * What an older round of the log has left bears another mark, and what was never finished ends nothing.
 */
export function isLogTorn(log: string): boolean {
  const file = openSync(log, 'r')
  try {
    const head = headOf(file)
    let isTorn = head?.wasLost
    for (const { bytes, isWhole } of head ? pagesOf(file, head.bytes) : []) {
      const endsWork = bytes.readUInt32BE(4) > 0
      if (isTorn && isWhole && endsWork) return true
      isTorn ||= !isWhole
    }
    return false
  } finally {
    closeSync(file)
  }
}

/**
 * Whether the last finished work of a log stands in the shop's file already. SQLite keeps such a log until the next change, and
 * would put what it takes of a torn one over newer pages.
 */
export function wasMoved(database: string): boolean {
  const [log, shop] = [`${database}-wal`, database].map(path => openSync(path, 'r')) as [number, number]
  try {
    const head = headOf(log)
    let [isMoved, areAllThere] = [false, true]
    for (const { bytes, isWhole } of head ? pagesOf(log, head.bytes) : []) {
      if (!isWhole) continue
      const content = bytes.subarray(pageHeadLength)
      const there = Buffer.alloc(content.length)
      readSync(shop, there, 0, there.length, (bytes.readUInt32BE(0) - 1) * there.length)
      areAllThere &&= there.equals(content)
      if (bytes.readUInt32BE(4) === 0) continue
      ;[isMoved, areAllThere] = [areAllThere, true]
    }
    return isMoved
  } finally {
    closeSync(log)
    closeSync(shop)
  }
}

/** Where finished work begins in a log, and whether all of its pages are there. */
type Work = { start: number; isWhole: boolean }

/**
 * Leaves out what isn't as it was written, and joins the rest. `log` is a copy of the shop's own. Answers with the last work
 * that was finished there: nothing that follows proves that it had reached the disk when the power failed.
 */
export function joinLog(log: string): Work {
  const file = openSync(log, 'r+')
  try {
    const head = headOf(file)
    let end = headLength
    let last: Work = { start: end, isWhole: true }
    if (!head) return last
    writeSync(file, head.bytes, 0, headLength, 0)
    let joined = readSum(head.bytes, 24)
    let work = last
    for (const { bytes, isWhole } of pagesOf(file, head.bytes)) {
      work.isWhole &&= isWhole
      if (!isWhole) continue
      joined = sumOf(joined, bytes.subarray(0, 8), bytes.subarray(pageHeadLength))
      writeSum(bytes, 16, joined)
      end += writeSync(file, bytes, 0, bytes.length, end)
      if (bytes.readUInt32BE(4) === 0) continue
      last = work
      work = { start: end, isWhole: true }
    }
    ftruncateSync(file, end)
    return last
  } finally {
    closeSync(file)
  }
}

/** Every page of a log, each in the same memory as the one before. */
function* pagesOf(file: number, head: Buffer): Generator<LoggedPage> {
  const bytes = Buffer.alloc(pageHeadLength + head.readUInt32BE(8))
  const [about, content] = [bytes.subarray(0, 8), bytes.subarray(pageHeadLength)]
  let before: Sum | null = readSum(head, 24)
  for (let at = headLength; readSync(file, bytes, 0, bytes.length, at) === bytes.length; at += bytes.length) {
    // Behind its end stands what an earlier log has left, under another mark.
    const isOwn = hasMark(bytes, head)
    const said = readSum(bytes, 16)
    const isWhole =
      isOwn &&
      (before ? String(sumOf(before, about, content)) === String(said) : endsWhole(file, at + bytes.length, head))
    before = isOwn ? said : null
    yield { bytes, isWhole }
  }
}

/** Of a page's own head the disk may have lost the beginning, too. */
const hasMark = (page: Buffer, head: Buffer): boolean =>
  page.readUInt32BE(0) > 0 && page.subarray(8, 16).equals(head.subarray(16, 24))

/**
 * Nobody vouches for the page behind a lost one. What a disk loses is longer than the head of a page: where the next one has
 * its own, this one has its end.
 */
function endsWhole(file: number, end: number, head: Buffer): boolean {
  const next = Buffer.alloc(pageHeadLength)
  return !readSync(file, next, 0, next.length, end) || hasMark(next, head)
}

/** Where the log's own head is lost, each page still bears its mark: the first one was lost with the head. */
function headOf(file: number): Head | null {
  const bytes = Buffer.alloc(headLength)
  if (readSync(file, bytes, 0, headLength, 0) < headLength) return null
  const about = bytes.subarray(0, 24)
  if (bytes.readUInt32BE(0) === littleEndian && String(sumOf([0, 0], about)) === String(readSum(bytes, 24)))
    return { bytes, wasLost: false }
  bytes.writeUInt32BE(littleEndian, 0)
  bytes.writeUInt32BE(3_007_000, 4)
  bytes.writeUInt32BE(usualPage, 8)
  const mark = markOf(file)
  if (!mark) return null
  mark.copy(bytes, 16)
  writeSum(bytes, 24, sumOf([0, 0], about))
  return { bytes, wasLost: true }
}

/** The mark of the first two pages of which one vouches for the other. */
function markOf(file: number): Buffer | null {
  const length = pageHeadLength + usualPage
  let before = Buffer.alloc(length)
  let page = Buffer.alloc(length)
  for (let at = headLength; readSync(file, page, 0, length, at) === length; at += length) {
    const mark = page.subarray(8, 16)
    // Zeros would vouch for zeros.
    if (
      page.readUInt32BE(0) &&
      mark.equals(before.subarray(8, 16)) &&
      String(sumOf(readSum(before, 16), page.subarray(0, 8), page.subarray(pageHeadLength))) ===
        String(readSum(page, 16))
    )
      return mark
    ;[before, page] = [page, before]
  }
  return null
}
