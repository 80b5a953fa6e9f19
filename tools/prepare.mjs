/* What a fresh machine needs before anything of the project can run. Plain JavaScript on purpose: at this point
   nothing is installed. */

import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const modules = join(root, 'node_modules')

/** The tools that build and test need it. Their own words for that are a stack trace. */
function assertNode() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  const isEnough = major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)
  if (!isEnough) stop(`Node.js 20.19, or 22.12 and newer, is needed. This is ${process.versions.node}.`)
}

/** Installs the packages of the lock file, once for each version of it. */
export async function installPackages() {
  assertNode()
  const marker = join(modules, '.installed')
  const lock = readFileSync(join(root, 'package-lock.json'))
  const wanted = createHash('sha256').update(lock).update(process.version).digest('hex')
  if (existsSync(marker) ? readFileSync(marker, 'utf8') === wanted : installedByHand(lock)) {
    if (!existsSync(marker)) writeFileSync(marker, wanted)
    return
  }
  console.log('Installing packages (about a minute the first time) …')
  const npm = spawn('npm', ['ci', '--no-audit', '--no-fund'], {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32',
    env: { ...headers(), ...process.env },
  })
  const telling = setInterval(() => console.log(longInstallation), 30_000)
  const status = await new Promise(resolve => npm.on('error', () => resolve(1)).on('close', resolve))
  clearInterval(telling)
  if (status !== 0) stop(failedInstallation)
  writeFileSync(marker, wanted)
}

const longInstallation = 'Still installing: where no ready-made database library is reached, it is compiled here …'
const failedInstallation = `The packages could not be installed; npm says why above. Nothing else was done.
The database library is loaded ready-made from github.com. Where that isn't reached, it is compiled, which needs Python,
make and a C++ compiler (Debian: apt install python3 make g++).`

/** What compiling needs of Node lies beside it on many computers; otherwise it would be fetched from nodejs.org. */
function headers() {
  const folder = dirname(dirname(process.execPath))
  return existsSync(join(folder, 'include', 'node', 'node.h')) ? { npm_config_nodedir: folder } : {}
}

/** Whoever ran npm themselves need not wait for it again: it notes what it installed. */
function installedByHand(lock) {
  try {
    const { packages: installed } = JSON.parse(readFileSync(join(modules, '.package-lock.json'), 'utf8'))
    return Object.entries(JSON.parse(lock).packages).every(
      ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
    )
  } catch {
    return false
  }
}

/** One sentence for whoever started it, and no stack trace. */
export function stop(reason) {
  console.error(reason)
  process.exit(1)
}

const browserNames = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']

/** Windows always has a browser of this family; elsewhere it must be on the PATH. */
function hasBrowser() {
  if (process.platform === 'win32' || process.env.QUORVO_BROWSER) return true
  if (process.platform === 'darwin') return existsSync('/Applications/Google Chrome.app')
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.some(folder => browserNames.some(name => existsSync(join(folder, name))))
}

export function installBrowser() {
  if (hasBrowser()) return
  const canInstall = process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0
  if (!canInstall)
    stop('No browser of the Chromium family was found. Install one (Debian: apt install chromium) and try again.')
  console.log('Installing the browser …')
  const apt = args => execFileSync('apt-get', args, { stdio: ['ignore', 'ignore', 'inherit'] })
  apt(['update'])
  // Without its texts in Portuguese its date fields begin with the month.
  apt(['install', '-y', '--no-install-recommends', 'chromium', 'chromium-l10n'])
}
