/* Builds the program and opens it beside the local stand-in of the cloud. With --new it begins with nothing. */

import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { installBrowser, installPackages, root } from './prepare.mjs'

installPackages()
installBrowser()

const { buildPage, buildPrograms } = await import('./build.mjs')
await Promise.all([buildPage(), buildPrograms()])

const fromNothing = process.argv.includes('--new')
const folder = join(root, 'data', fromNothing ? 'new' : 'example')
if (fromNothing) rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })

const program = name => join(root, 'build', 'programs', `${name}.js`)
const cloudPort = await freePort(8790)
const certificate = join(folder, 'cloud.pem')
const env = {
  ...process.env,
  // The program's data stay in the project's own folder, apart from a shop that this computer may really run.
  APPDATA: folder,
  XDG_CONFIG_HOME: folder,
  QUORVO_CLOUD_URL: `http://127.0.0.1:${cloudPort}`,
  QUORVO_CLOUD_CERTIFICATE: certificate,
}

const cloud = run('cloud', [
  '--port',
  String(cloudPort),
  '--state',
  join(folder, 'cloud.json'),
  '--certificate',
  certificate,
])
await untilListening(cloudPort)
if (!fromNothing && !existsSync(join(folder, 'QuorvoOnline', 'active-account.json')))
  await new Promise(resolve => run('example', []).on('exit', resolve))

const main = run('main', [])
main.on('exit', code => {
  cloud.kill()
  process.exit(code ?? 0)
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => main.kill(signal))

function run(name, args) {
  return spawn(process.execPath, ['--enable-source-maps', program(name), ...args], { cwd: root, env, stdio: 'inherit' })
}

/** The wanted port, or any other when somebody has it. */
function freePort(wanted) {
  return new Promise(resolve => {
    const probe = createServer()
    probe.once('error', () => resolve(freePort(0)))
    probe.listen(wanted, '127.0.0.1', () => {
      const { port } = probe.address()
      probe.close(() => resolve(port))
    })
  })
}

async function untilListening(port) {
  for (const end = Date.now() + 10_000; Date.now() < end; await new Promise(resolve => setTimeout(resolve, 50)))
    if (
      await fetch(`http://127.0.0.1:${port}/api/health`).then(
        answer => answer.ok,
        () => false,
      )
    )
      return
  throw new Error('The local cloud did not start.')
}
