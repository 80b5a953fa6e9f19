/*
 * What a column, a setting or an answer holds as JSON. An older version, another computer or somebody's hand may have
 * written it: what cannot be read counts as nothing.
 */

export type JsonRecord = Record<string, unknown>

export const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A value that should be a record; an empty one when it is none. */
export const recordOf = (value: unknown): JsonRecord => (isRecord(value) ? value : {})

/** The value behind a text; null when there is none. */
export function parsed(text: unknown): unknown {
  // Most such columns are empty, and a refusal by the parser takes longer than reading a short record.
  if (text === '' || text === null || text === undefined) return null
  try {
    return JSON.parse(String(text))
  } catch {
    return null
  }
}

export const storedRecord = <Shape extends object = JsonRecord>(text: unknown): Partial<Shape> =>
  recordOf(parsed(text)) as Partial<Shape>

export function storedList<Entry = unknown>(text: unknown): Entry[] {
  const list = parsed(text)
  return Array.isArray(list) ? list : []
}
