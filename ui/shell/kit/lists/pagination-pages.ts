export const gap = '…'

/** The pages worth a button: the first, the last, those around the current one, and gaps between them. */
export function paginationPages(page: number, pages: number): (number | typeof gap)[] {
  const last = Math.max(1, pages || 1)
  const current = Math.max(1, Math.min(last, page || 1))
  if (last <= 7) return Array.from({ length: last }, (_, at) => at + 1)

  const shown = new Set([1, last, current - 1, current, current + 1])
  if (current <= 3) for (const near of [2, 3, 4]) shown.add(near)
  if (current >= last - 2) for (const near of [3, 2, 1]) shown.add(last - near)
  const sorted = [...shown].filter(number => number >= 1 && number <= last).sort((a, b) => a - b)
  return sorted.flatMap((number, at) => (at > 0 && number - sorted[at - 1]! > 1 ? [gap, number] : [number]))
}
