import { isRecord } from '../common/json'
import { entriesInPieces } from '../common/json-pieces'

const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > 200

/** Whether an answer is a long list, or a record that holds one. */
export const hasLongList = (value: unknown): value is object =>
  isLong(value) || (isRecord(value) && !('toJSON' in value) && Object.values(value).some(isLong))

/** An answer as JSON.stringify writes it, in half the time where it has thousands of rows. */
export function answerBytes(value: unknown): Buffer {
  if (!hasLongList(value)) return Buffer.from(JSON.stringify(value))
  const texts = isLong(value) ? listed(value) : fieldsOf(value)
  return Buffer.concat(Array.from(texts, text => Buffer.from(text)))
}

function* listed(list: readonly unknown[]): Generator<string> {
  let before = '['
  for (const text of entriesInPieces(list)) {
    yield before
    yield text
    before = ','
  }
  yield ']'
}

function* fieldsOf(record: object): Generator<string> {
  let before = '{'
  for (const [name, field] of Object.entries(record)) {
    const text = isLong(field) ? '' : JSON.stringify(field)
    // What JSON doesn't know is left out.
    if (text === undefined) continue
    yield `${before}${JSON.stringify(name)}:${text}`
    if (isLong(field)) yield* listed(field)
    before = ','
  }
  yield '}'
}
