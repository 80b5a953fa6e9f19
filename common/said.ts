import { type Fields, idOf } from './fields'

/*
 * What a command says of a record. A field that is missing, null or no plain value was not said: a stored record keeps
 * its own.
 */

export function sent(payload: Fields, ...names: string[]): string | number | boolean | undefined {
  for (const name of names) {
    const value = payload[name]
    if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean') return value
  }
  return undefined
}

/** The first of the fields that names a record of this computer; 0 for none. */
export const sentId = (payload: Fields, ...names: string[]): number =>
  names.map(name => idOf(sent(payload, name))).find(Boolean) ?? 0

/** A text of at most so many characters; an empty one was said. */
export const sentText = (payload: Fields, most: number, ...names: string[]): string | undefined => {
  const value = sent(payload, ...names)
  return value === undefined ? undefined : String(value).trim().slice(0, most)
}

/** The same on one line: a name. */
export const sentLine = (payload: Fields, most: number, ...names: string[]): string =>
  String(sent(payload, ...names) ?? '')
    .trim()
    .replace(/\s+/g, ' ')
    .slice(0, most)

/** The fields that were said. */
export const said = <Values extends object>(values: Values) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as {
    [Name in keyof Values]?: Exclude<Values[Name], undefined>
  }
