const written = /(\d+)\.(\d+)\.(\d+)(?:[-+.]([A-Za-z0-9.-]+))?/

/** The three numbers of the first version in a text, without leading zeros; empty when there is none. */
export const plainVersion = (text: string): string => written.exec(text)?.slice(1, 4).map(Number).join('.') ?? ''

/** Here what follows the three numbers counts: "7.0.0-beta.2" comes before "7.0.0-beta.10", and both before "7.0.0". */
export function compareVersions(one: string, other: string): -1 | 0 | 1 {
  const [ones, others] = [written.exec(one), written.exec(other)]
  if (!ones || !others) return 0
  for (const at of [1, 2, 3]) {
    const difference = Number(ones[at]) - Number(others[at])
    if (difference) return difference > 0 ? 1 : -1
  }
  const [suffix, otherSuffix] = [ones[4] ?? '', others[4] ?? '']
  if (!suffix !== !otherSuffix) return suffix ? -1 : 1
  return Math.sign(suffix.localeCompare(otherSuffix, 'en', { numeric: true })) as -1 | 0 | 1
}
