/* Builds everything and runs one of the programs that measure or try the others. */

import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { installBrowser, installPackages, root } from './prepare.mjs'

export async function runBuilt(name) {
  await installPackages()
  installBrowser()
  const { buildPage, buildPrograms, programs } = await import('./build.mjs')
  await Promise.all([buildPage(), buildPrograms()])
  const args = ['--enable-source-maps', join(programs, `${name}.js`), ...process.argv.slice(2)]
  spawn(process.execPath, args, { cwd: root, stdio: 'inherit' }).on('exit', code => process.exit(code ?? 1))
}
