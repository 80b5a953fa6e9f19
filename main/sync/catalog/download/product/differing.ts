/** The columns in which a stored row is to become another: what stays needs no write and wakes no trigger. */
export function differing<Row extends object>(stored: object, next: Row): Partial<Row> {
  const before = stored as Record<string, unknown>
  const changed = Object.entries(next).filter(([column, value]) => before[column] !== value)
  return Object.fromEntries(changed) as Partial<Row>
}
