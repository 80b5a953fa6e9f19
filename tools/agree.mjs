/*
 * Draws days of a shop with three computers and looks whether they agree in the evening (tests/agree).
 *
 *   npm run agree                    as many days as fit into a few minutes, other ones each time
 *   npm run agree -- --days 1000     more of them
 *   npm run agree -- 1234            one day once more, with all that happened
 */

import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { installPackages, root } from './prepare.mjs'

const { values, positionals } = parseArgs({ options: { days: { type: 'string' } }, allowPositionals: true })
const asked = positionals.map(Number)
const first = Math.floor(Math.random() * 1_000_000)
const days = asked.length ? asked : Array.from({ length: Number(values.days) || 100 }, (_, at) => first + at)
if (!days.every(Number.isSafeInteger)) throw new Error('A day is a number: npm run agree -- 1234')

await installPackages()
const folder = mkdtempSync(join(tmpdir(), 'quorvo-agree-'))
const begun = Date.now()
let done = 0
const failed = []

/** A process keeps what it has read, so each takes some days and makes room for the next one. */
async function spend(some) {
  const report = join(folder, `${some[0]}.json`)
  const vitest = join(root, 'node_modules', 'vitest', 'vitest.mjs')
  const options = ['--reporter=json', `--outputFile=${report}`, '--experimental.fsModuleCache']
  const child = spawn(process.execPath, [vitest, 'run', 'tests/agree', ...options], {
    cwd: root,
    env: { ...process.env, AGREE_DAYS: some.join() },
    stdio: ['ignore', 'ignore', 'pipe'],
  })
  let complaint = ''
  child.stderr.on('data', text => {
    complaint += text
  })
  await new Promise(resolve => child.on('close', resolve))
  let results = []
  try {
    results = JSON.parse(readFileSync(report, 'utf8')).testResults.flatMap(file => file.assertionResults)
  } catch {
    // It ended before it could write one.
  }
  for (const day of some) {
    const result = results.find(({ title }) => title === `day ${day}`)
    if (result?.status !== 'passed') failed.push({ day, why: result?.failureMessages.join('\n') || complaint })
  }
  done += some.length
  console.log(
    `${done} of ${days.length} days, ${failed.length} with a difference, ${Math.round((Date.now() - begun) / 1000)} s`,
  )
}

const size = Math.max(1, Math.min(25, Math.ceil(days.length / availableParallelism())))
const parts = Array.from({ length: Math.ceil(days.length / size) }, (_, at) => days.slice(at * size, (at + 1) * size))
const work = async () => {
  for (let part = parts.shift(); part; part = parts.shift()) await spend(part)
}
await Promise.all(Array.from({ length: availableParallelism() }, work))
rmSync(folder, { recursive: true, force: true })

for (const { day, why } of failed) {
  // Its first lines say what differs; the rest is the day.
  console.log(`\nDay ${day}: ${asked.length ? why : why.split('\n\n')[0]}`)
}
if (!failed.length) console.log(`\nAll agree, on each of ${days.length} days.`)
else if (!asked.length)
  console.log(`\nOnce more, with all that happened: npm run agree -- ${failed.map(({ day }) => day).join(' ')}`)
process.exit(failed.length ? 1 : 0)
