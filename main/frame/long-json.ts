import { randomUUID } from 'node:crypto'
import { isRecord } from '../../common/json'
import { inTurns } from './turns'

/** Shorter texts are read in one go in less than a turn. */
export const longJson = 1_000_000

const pieceBytes = 128_000
const [quote, backslash, comma] = [34, 92, 44]
const isOpening = (byte: number) => byte === 91 || byte === 123
const isClosing = (byte: number) => byte === 93 || byte === 125

/**
 * Reads a long JSON text in many short turns: its long lists a few entries at a time, and then what is around them. Fails
 * like `JSON.parse`.
 */
export const parseLongJson = (bytes: Buffer): Promise<unknown> => inTurns(parts(bytes))

function* parts(bytes: Buffer): Generator<void, unknown> {
  const lists: unknown[][] = []
  const mark = randomUUID()
  let around = ''
  let aroundFrom = 0
  let depth = 0
  let isText = false
  /** Where the outermost list that is being read began, how deep its entries lie, and what of it is still unread. */
  let list = null as { from: number; depth: number; unread: number; entries: unknown[] } | null

  for (let at = 0; at < bytes.length; at++) {
    if (at % pieceBytes === 0) yield
    const byte = bytes[at]!
    if (isText) {
      if (byte === backslash) at++
      else if (byte === quote) isText = false
    } else if (byte === quote) {
      isText = true
    } else if (isOpening(byte)) {
      depth++
      if (byte === 91) list ??= { from: at, depth, unread: at + 1, entries: [] }
    } else if (byte === comma && list?.depth === depth && at - list.unread > pieceBytes) {
      read(list, at)
      yield
    } else if (isClosing(byte)) {
      if (list?.depth === depth) {
        if (list.entries.length) {
          read(list, at)
          around += `${bytes.toString('utf8', aroundFrom, list.from)}{"${mark}":${lists.push(list.entries) - 1}}`
          aroundFrom = at + 1
        }
        list = null
      }
      depth--
    }
  }
  const whole = JSON.parse(around + bytes.toString('utf8', aroundFrom))
  return filled(whole)

  function read(unfinished: NonNullable<typeof list>, to: number): void {
    for (const entry of JSON.parse(`[${bytes.toString('utf8', unfinished.unread, to)}]`)) unfinished.entries.push(entry)
    unfinished.unread = to + 1
  }

  /** With the lists in their places. None lies in another list. */
  function filled(value: unknown): unknown {
    if (!isRecord(value)) return value
    const number = value[mark]
    if (typeof number === 'number') return lists[number]
    for (const [key, inner] of Object.entries(value)) if (isRecord(inner)) value[key] = filled(inner)
    return value
  }
}
