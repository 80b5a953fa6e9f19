/* Everything that must hold before a change lands. The last line counts the tests. */

import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { installBrowser, installPackages, root } from './prepare.mjs'

installPackages()
installBrowser()

const reports = join(root, process.env.QUORVO_BUILD ?? 'build', 'reports')
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })

/** Runs one of the project's tools and shows what it printed once it has ended, so that steps can run side by side. */
function step(name, args) {
  const started = Date.now()
  return new Promise(resolve => {
    const child = spawn(process.execPath, args, { cwd: root, env: { ...process.env, FORCE_COLOR: '0' } })
    let output = ''
    for (const stream of [child.stdout, child.stderr])
      stream.on('data', text => {
        output += text
      })
    child.on('close', code => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1)
      console.log(`\n== ${name}: ${code === 0 ? 'ok' : 'FAILED'} (${seconds} s)`)
      if (output.trim()) console.log(output.trim())
      resolve(code === 0)
    })
  })
}

const tool = name => join(root, 'node_modules', ...name)
const vitest = (config, report) => [
  tool(['vitest', 'vitest.mjs']),
  'run',
  '--config',
  config,
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${join(reports, report)}`,
]

const checks = await Promise.all([
  step('style', [tool(['@biomejs', 'biome', 'bin', 'biome']), 'check', '--error-on-warnings']),
  step('types', [tool(['typescript', 'bin', 'tsc']), '-p', '.']),
  step('build', [join(root, 'tools', 'build.mjs')]),
])
let passed = 0
let failed = checks.filter(ok => !ok).length

async function tests(name, config, report) {
  const ok = await step(name, vitest(config, report))
  let counted = { numPassedTests: 0, numFailedTests: 0 }
  try {
    counted = JSON.parse(readFileSync(join(reports, report), 'utf8'))
  } catch {
    // It ended before it could write one.
  }
  passed += counted.numPassedTests
  // A file that could not even be read has no tests to fail.
  failed += counted.numFailedTests || (ok ? 0 : 1)
}

// One after the other: the browser's tests wait for what a person would see, which takes long on a busy computer.
await tests('tests', 'vitest.config.ts', 'tests.json')
if (checks[2]) await tests('in the browser', 'vitest.program.config.ts', 'browser.json')

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
