import { isRecord } from '../../common/json'
import { entriesInPieces } from '../../common/json-pieces'
import { Written } from '../../desktop/channel'
import { bytesInPieces } from './bytes-in-turns'
import { inTurns } from './turns'

/** A list that is read while it is written, some entries at a time: thousands of rows never lie in memory at once. */
export type ReadOnTheWay = () => Iterable<readonly unknown[]>

const pieceLength = 100
const pieceChars = 64_000

/**
 * The JSON text of a large value, written a piece at a time: tens of thousands of rows at once would hold up the till.
 */
export function* jsonInPieces(value: unknown): Generator<unknown, Buffer<ArrayBuffer>> {
  const pieces: Buffer[] = []
  let text = ''
  for (const more of written(value)) {
    text += more
    if (text.length < pieceChars) continue
    pieces.push(Buffer.from(text))
    text = ''
    yield
  }
  return yield* bytesInPieces([...pieces, Buffer.from(text)])
}

function* written(value: unknown): Generator<string> {
  if (typeof value === 'function') return yield* list((value as ReadOnTheWay)())
  if (Array.isArray(value)) return yield* list([value])
  if (!isRecord(value) || !Object.values(value).some(field => typeof field === 'object' || typeof field === 'function'))
    return yield JSON.stringify(value)
  let before = '{'
  for (const [name, field] of Object.entries(value)) {
    if (field === undefined) continue
    yield `${before}${JSON.stringify(name)}:`
    before = ','
    yield* written(field)
  }
  yield before === '{' ? '{}' : '}'
}

function* list(parts: Iterable<readonly unknown[]>): Generator<string> {
  let before = '['
  for (const part of parts) {
    for (const text of entriesInPieces(part, pieceLength)) {
      yield before + text
      before = ','
    }
  }
  yield before === '[' ? '[]' : ']'
}

/** A long answer, written while the till goes on: it crosses to the page as it is. */
export const writtenInTurns = async <Value>(value: Value): Promise<Written<Value>> =>
  new Written(await inTurns(jsonInPieces(value)))
