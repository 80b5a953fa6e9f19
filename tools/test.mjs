/* Everything that must hold before a change lands. The last line counts the tests. */

import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { installBrowser, installPackages, root } from './prepare.mjs'

await installPackages()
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

/** Runs tests and tells what each file came to; no file at all where the run ended before it could write that down. */
async function run(name, config, report, ...rest) {
  const ok = await step(name, [...vitest(config, report), ...rest])
  try {
    const { testResults } = JSON.parse(readFileSync(join(reports, report), 'utf8'))
    const count = (tests, wanted) => tests.filter(({ status }) => status === wanted).length
    const files = testResults.map(({ name, status, assertionResults: tests }) => {
      // A file that could not even be read has no tests to fail.
      const failed = count(tests, 'failed') || Number(status === 'failed')
      return { name, passed: count(tests, 'passed'), failed }
    })
    return { ok, files }
  } catch {
    return { ok: false, files: [] }
  }
}

function add({ ok, files }) {
  const failures = files.reduce((sum, file) => sum + file.failed, 0)
  passed += files.reduce((sum, file) => sum + file.passed, 0)
  failed += failures || (ok ? 0 : 1)
}

add(await run('tests', 'vitest.config.ts', 'tests.json'))

// Afterwards: the browser's tests wait for what a person would see, which takes long on a busy computer.
if (checks[2]) {
  const config = 'vitest.program.config.ts'
  const first = await run('in the browser', config, 'browser.json')
  const late = first.files.filter(file => file.failed)
  if (!late.length) add(first)
  else {
    // Beside others a browser can be late for a key. It is told above; what is really wrong fails alone as well.
    add({ ok: true, files: first.files.filter(file => !file.failed) })
    add(await run('once more, alone', config, 'again.json', '--maxWorkers=1', ...late.map(({ name }) => name)))
  }
}

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
