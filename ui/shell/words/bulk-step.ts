const longestValue = 24

const cut = (text: string) => (text.length > longestValue ? `${text.slice(0, longestValue).trimEnd()}…` : text)

/** What the corner of a bulk change says: what will change, and for how many. One more look at it costs nothing. */
export function bulkStep(changes: readonly (readonly [name: string, value: string])[], many: string): string {
  const [first, second, third] = changes
  if (!first) return 'Aplicar alterações'
  const what = third
    ? `${changes.length} alterações`
    : second
      ? `${first[0]} e ${second[0]}`
      : `${first[0]}: ${cut(first[1])}`
  return `Aplicar a ${many} • ${what}`
}
