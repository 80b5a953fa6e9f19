import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { transformWithOxc } from 'vite'
import { afterAll, expect, test, vi } from 'vitest'
import { takeLock } from './lock'

const place = mkdtempSync(join(tmpdir(), 'lock-'))
afterAll(() => rmSync(place, { recursive: true, force: true }))

/** Another run of the program, which says whether it got the lock and then stays. */
async function run(folder: string, args: string[], startedAgain = false) {
  const source = join(import.meta.dirname, 'lock.ts')
  const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source)
  const file = join(place, 'lock.mjs')
  const call = `takeLock(${JSON.stringify(folder)}, ${JSON.stringify(args)}, ${startedAgain}, () => {})`
  writeFileSync(file, `${code}\nconsole.log(${call})\nsetInterval(() => {}, 1000)`)
  const child = spawn(process.execPath, [file], { stdio: ['ignore', 'pipe', 'inherit'] })
  const taken = once(child.stdout, 'data').then(([text]) => String(text).trim() === 'true')
  return { child, taken }
}

test('a second start hands over its arguments and gives way; once the first has ended, the next one runs', async () => {
  const secondStart = vi.fn()
  expect(takeLock(place, ['first'], false, secondStart)).toBe(true)
  const second = await run(place, ['second', 'quorvoonline://x'])
  expect(await second.taken).toBe(false)
  expect(secondStart.mock.calls).toEqual([[['second', 'quorvoonline://x']]])
  second.child.kill()

  const other = `${place}-other`
  const first = await run(other, [])
  expect(await first.taken).toBe(true)
  const again = await run(other, [], true)
  setTimeout(() => first.child.kill('SIGKILL'), 300)
  expect(await again.taken).toBe(true)
  again.child.kill()
})
