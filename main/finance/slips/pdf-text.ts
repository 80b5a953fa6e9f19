import { promisify } from 'node:util'
import { inflate, inflateRaw } from 'node:zlib'
import { failureCode } from '../../frame/failure'
import { inTurns } from '../../frame/turns'
import { pdfStrings } from './pdf-strings'

const megabyte = 1024 * 1024
/** A small file can unpack to more than there is memory. No page with a slip on it comes near this. */
const largestPiece = 2 * megabyte
/** Of all streams together, each counted with at least `leastCost`: a hostile file costs seconds, not hours. */
const mostUnpacked = 64 * megabyte
const leastCost = megabyte / 64
/** As much as some dozens of slips say. */
const longestText = 60_000

/**
 * The texts in a PDF file, one a line, as they follow each other there: nobody looks how they are laid out on the page.
 * Empty where the pages are pictures.
 */
export async function pdfText(file: Buffer): Promise<string> {
  const texts: string[] = []
  let left = longestText
  function* read(piece: Buffer): Generator<void, void> {
    for (const text of pdfStrings(piece.subarray(0, largestPiece))) {
      yield
      if (!text) continue
      texts.push(text)
      left -= text.length
      if (left <= 0) return
    }
  }
  for await (const piece of piecesOf(file)) {
    await inTurns(read(piece))
    if (left <= 0) break
  }
  return texts
    .join('\n')
    .replace(/\s{3,}/g, ' ')
    .trim()
}

/** The file as it follows: what stands between its streams, and what each of them holds. */
async function* piecesOf(file: Buffer): AsyncGenerator<Buffer> {
  let left = mostUnpacked
  let end = 0
  for (const [from, to] of streamsOf(file)) {
    yield file.subarray(end, from)
    end = to
    const content = await contentOf(file.subarray(from, to))
    if (content) yield content
    left -= Math.max(leastCost, content?.length ?? largestPiece)
    if (left <= 0) return
  }
  yield file.subarray(end)
}

/** Where the content of each stream begins and ends. */
function* streamsOf(file: Buffer): Generator<[from: number, to: number]> {
  for (let at = file.indexOf('stream'); at >= 0; at = file.indexOf('stream', at)) {
    at += 'stream'.length
    if (file[at] === 13) at++
    if (file[at] !== 10) continue
    const end = file.indexOf('endstream', at)
    if (end < 0) return
    yield [at + 1, end]
    at = end + 'endstream'.length
  }
}

/** Most streams are packed, in one of two ways. Null for one that unpacks to too much. */
async function contentOf(stream: Buffer): Promise<Buffer | null> {
  for (const unpack of [promisify<Buffer, object, Buffer>(inflate), promisify<Buffer, object, Buffer>(inflateRaw)])
    try {
      return await unpack(stream, { maxOutputLength: largestPiece })
    } catch (error) {
      if (failureCode(error) === 'ERR_BUFFER_TOO_LARGE') return null
    }
  return stream
}
