/* Kills the program in the middle of sales, 200 times or as often as asked, and counts what is left. */

import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { installBrowser, installPackages } from './prepare.mjs'

installPackages()
installBrowser()
const { buildPage, buildPrograms, programs } = await import('./build.mjs')
await Promise.all([buildPage(), buildPrograms()])
spawn(process.execPath, ['--enable-source-maps', join(programs, 'crash.js'), ...process.argv.slice(2)], {
  stdio: 'inherit',
}).on('exit', code => process.exit(code ?? 1))
