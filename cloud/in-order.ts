type Kept<Row> = { stamp: string; rows: Row[] }
const kept = new WeakMap<Map<string, unknown>, Kept<unknown>>()

type Asked<Row> = {
  /** Grows with every change of any row. */
  latest: number
  changedAt: (row: Row) => number
  since: number
  limit: number
}

/**
 * A page of what changed after a revision, in the order in which it changed. Whoever reads a large list asks page after page,
 * so the order is kept until something changes.
 */
export function changedSince<Row>(all: Map<string, Row>, { latest, changedAt, since, limit }: Asked<Row>) {
  const stamp = `${latest}:${all.size}`
  let known = kept.get(all) as Kept<Row> | undefined
  if (known?.stamp !== stamp) {
    const rows = [...all.values()].sort((one, other) => changedAt(one) - changedAt(other))
    known = { stamp, rows }
    kept.set(all, known)
  }
  const { rows } = known
  let [from, to] = [0, rows.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (changedAt(rows[middle]!) > since) to = middle
    else from = middle + 1
  }
  const page = rows.slice(from, from + limit)
  return { page, hasMore: from + page.length < rows.length }
}
