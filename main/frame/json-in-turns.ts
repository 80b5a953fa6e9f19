import { isRecord } from '../../common/json'
import { bytesInPieces } from './bytes-in-turns'

const pieceLength = 100

/**
 * The JSON text of a large value, written a piece at a time: tens of thousands of rows at once would hold up the till.
 */
export function* jsonInPieces(value: unknown): Generator<unknown, Buffer<ArrayBuffer>> {
  const text: string[] = []
  yield* write(value, text)
  const parts: Buffer[] = []
  for (const piece of text) {
    parts.push(Buffer.from(piece))
    yield
  }
  return yield* bytesInPieces(parts)
}

function* write(value: unknown, text: string[]): Generator<unknown, void> {
  if (Array.isArray(value) && value.length > pieceLength) {
    text.push('[')
    for (let at = 0; at < value.length; at += pieceLength) {
      yield
      text.push(at ? ',' : '', JSON.stringify(value.slice(at, at + pieceLength)).slice(1, -1))
    }
    text.push(']')
    return
  }
  if (!isRecord(value) || !Object.values(value).some(field => typeof field === 'object')) {
    text.push(JSON.stringify(value))
    return
  }
  text.push('{')
  let first = true
  for (const [name, field] of Object.entries(value)) {
    if (field === undefined) continue
    yield
    text.push(first ? '' : ',', JSON.stringify(name), ':')
    first = false
    yield* write(field, text)
  }
  text.push('}')
}
