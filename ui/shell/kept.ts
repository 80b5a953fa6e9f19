/** The rows that are the same keep being the same: only what changed is drawn again. */
export function kept<Value>(before: Value, now: Value): Value {
  if (Array.isArray(before) && Array.isArray(now)) {
    const known = new Map(before.map(row => [row?.id, row]))
    const rows = now.map(row => (JSON.stringify(known.get(row?.id)) === JSON.stringify(row) ? known.get(row.id) : row))
    const same = rows.length === before.length && rows.every((row, at) => row === before[at])
    return same ? before : (rows as Value)
  }
  return JSON.stringify(before) === JSON.stringify(now) ? before : now
}
