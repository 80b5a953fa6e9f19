/** Links of this scheme come from the system, as an argument of a start. */
export const linkScheme = 'quorvoonline'

const begins = new RegExp(`^${linkScheme}://`, 'i')
const within = new RegExp(`${linkScheme}://maintenance/?\\?[^\\s"'<>]+`, 'i')

/** The link that a text holds, in whatever wrapping the system handed it over; empty when there is none. */
export function normalizeMaintenanceLink(text: unknown): string {
  let link = String(text ?? '')
    .trim()
    .replace(/^--url=/i, '')
    .replace(/^["']/, '')
    .replace(/["']$/, '')
  for (let times = 0; times < 2 && !begins.test(link); times++) {
    const plain = decoded(link)
    if (plain === link) break
    link = plain
  }
  const found = within.exec(link)?.[0] ?? ''
  return URL.canParse(found) ? new URL(found).href : ''
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

export const maintenanceLinkFromArgs = (args: readonly string[]): string =>
  args.map(normalizeMaintenanceLink).find(Boolean) ?? ''
