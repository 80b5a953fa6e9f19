/** "7h 38min": how long a cash session has been open. */
export function formatSessionElapsed(start: unknown, end: unknown = new Date()): string {
  // A missing moment becomes NaN, because new Date(null) would be a valid date in 1970.
  const [from, to] = [start, end].map(moment => (moment ? new Date(moment as string).getTime() : Number.NaN))
  const minutes = Math.floor((to! - from!) / 60_000)
  // The negated comparison also catches NaN, which a plain "to < from" would let through.
  if (!(to! >= from!)) return '—'
  const days = Math.floor(minutes / 1440)
  const hours = Math.floor((minutes % 1440) / 60)
  const rest = `${minutes % 60}min`
  if (days) return `${days}d ${hours}h ${rest}`
  return hours ? `${hours}h ${rest}` : rest
}
