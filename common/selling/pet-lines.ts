import { type Fields, idOf, listOf, textOf } from '../fields'

/**
 * What was chosen for each line of a sale in a pet shop: its animal, who serves it, the plan that pays. A choice belongs to
 * its line by the line's key, wherever the line stands now, and leaves with it. An entry without a key is the one at the
 * line's place, unless it names another product, and else the first free one of the line's own.
 */
export function petChoices(lines: readonly Fields[], context: Fields | null | undefined): (Fields | null)[] {
  const entries = listOf(context?.items)
  const free = new Set(entries)
  const take = (entry: Fields | undefined): Fields | null => {
    if (!entry || !free.delete(entry)) return null
    return entry
  }
  const byKey = lines.map(line => {
    const key = keyOf(line)
    return key ? take(entries.find(entry => keyOf(entry) === key)) : null
  })
  const byPlace = lines.map((line, at) => {
    const entry = entries[at]
    return byKey[at] ?? (entry && mayBe(line, entry) && isFor(line, entry) ? take(entry) : null)
  })
  return lines.map(
    (line, at) =>
      byPlace[at] ?? take([...free].find(entry => mayBe(line, entry) && productOf(entry) === productOf(line))),
  )
}

const keyOf = ({ line_key, lineKey }: Fields): string => textOf(line_key ?? lineKey)

const productOf = ({ productId, product_id, id }: Fields): number => idOf(productId ?? product_id ?? id)

/** Two keys that differ are two lines. */
const mayBe = (line: Fields, entry: Fields) => !keyOf(line) || !keyOf(entry)

const isFor = (line: Fields, entry: Fields) => !productOf(entry) || productOf(entry) === productOf(line)
