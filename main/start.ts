/*
 * Opens the desktop, sets the paths of the reading script and of the update helper's folder, and
 * only then starts the program with its main page. An unpackaged run afterwards prints the address
 * under which a browser reaches that page.
 */
import { readFileSync } from 'node:fs'
import { setTimeout as pause } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { openDesktop } from '../desktop/browser/desktop'
import { version } from '../package.json'
import { startProgram } from './program/start/startup'
import { useThreads } from './reports/reading/threads'
import { useUpdateHelper } from './updates/launch/helper-files'

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const certificate = process.env.QUORVO_CLOUD_CERTIFICATE

/**
 * A port that is unset or not a number becomes 0.
 */
const { desktop, machine } = openDesktop({
  version,
  firstPage: file('../page/starting.html'),
  // Decided by the build that makes the installer, so that nobody can turn an installed program into a served one.
  packaged: import.meta.env.VITE_PACKAGED === '1',
  resources: file('../../assets'),
  port: Number(process.env.QUORVO_PORT) || 0,
  certificates: certificate ? [readFileSync(certificate, 'utf8')] : [],
  scale: process.env.QUORVO_SCALE,
})
useThreads(file('./reading.js'))
useUpdateHelper(file('.'))
await startProgram({ desktop, machine, entryFile: file('../page/index.html') })

if (!desktop.packaged) {
  // Waits at most 200 × 25 ms, about five seconds. Without an address by then, nothing is printed.
  for (let tries = 0; !desktop.pageAddress() && tries < 200; tries++) await pause(25)
  const address = desktop.pageAddress()
  if (address)
    console.log(
      desktop.hasScreen()
        ? `The page is also at ${address}`
        : `There is no screen here. Open ${address} in any browser.`,
    )
}
