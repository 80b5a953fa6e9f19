import { readFileSync } from 'node:fs'
import { setTimeout as pause } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { openDesktop } from '../desktop/browser/desktop'
import type { Desktop } from '../desktop/types'
import { version } from '../package.json'
import { startProgram } from './frame/startup'

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const certificate = process.env.QUORVO_CLOUD_CERTIFICATE

const { desktop, machine } = openDesktop({
  version,
  // Decided by the build that makes the installer, so that nobody can turn an installed program into a served one.
  packaged: import.meta.env.VITE_PACKAGED === '1',
  resources: file('../../assets'),
  port: Number(process.env.QUORVO_PORT) || 0,
  certificates: certificate ? [readFileSync(certificate, 'utf8')] : [],
})
await startProgram({ desktop, machine, entryFile: file('../page/index.html') })

// Only the browser's desktop serves its page, and only where it was not installed.
const served = desktop as Desktop & { hasScreen(): boolean; pageAddress(): string | null }
if (!desktop.packaged) {
  for (let tries = 0; !served.pageAddress() && tries < 200; tries++) await pause(25)
  const address = served.pageAddress()
  if (address)
    console.log(
      served.hasScreen()
        ? `The page is also at ${address}`
        : `There is no screen here. Open ${address} in any browser.`,
    )
}
