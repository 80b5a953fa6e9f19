import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Windows hands no longer link to a browser: a chat with a long message in it would simply not open. */
const longestLink = 2000
const keptMs = 60_000

/** What Windows opens in place of a long link: a page that leads there. It goes away again. */
export function openableLink(address: string): string {
  if (address.length <= longestLink || !/^https?:/.test(address)) return address
  const folder = mkdtempSync(join(tmpdir(), 'quorvo-link-'))
  const page = join(folder, 'abrir.html')
  const target = address.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')
  writeFileSync(
    page,
    `<!doctype html><meta charset="utf-8"><meta name="referrer" content="no-referrer"><meta http-equiv="refresh" content="0; url=${target}">`,
    { mode: 0o600 },
  )
  setTimeout(() => rmSync(folder, { recursive: true, force: true }), keptMs).unref()
  return page
}
