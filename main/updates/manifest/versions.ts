/** Three numbers; what follows a "-" or "+" names a build and never makes it newer. */
export const isVersion = (text: string): boolean => /^\d+\.\d+\.\d+(?:[-+][A-Za-z0-9.-]+)?$/.test(text)

export const versionParts = (version: string): number[] =>
  (version || '0.0.0')
    .split(/[-+]/)[0]!
    .split('.')
    .map(part => Number(part) || 0)

/** 1 when `one` is newer, -1 when it is older. */
export function compareVersions(one: string, other: string): -1 | 0 | 1 {
  const [ones, others] = [versionParts(one), versionParts(other)]
  for (let at = 0; at < Math.max(3, ones.length, others.length); at++) {
    const difference = (ones[at] ?? 0) - (others[at] ?? 0)
    if (difference) return difference > 0 ? 1 : -1
  }
  return 0
}
