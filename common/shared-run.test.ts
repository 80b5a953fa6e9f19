/*
 * Pins down when a shared run holds its place and when it gives it up.
 */
import { expect, test } from 'vitest'
import { sharedRun } from './shared-run'

// The place is cleared before the failure reaches its callers, so a rejected run is never handed
// to a later one.
test('who asks during a run shares it, also its failure, and the next one is a run of its own', async () => {
  const run = sharedRun<string>()
  const first = run.join(() => Promise.reject(new Error('no line')))
  expect(run.join(async () => 'second')).toBe(first)
  await expect(first).rejects.toThrow('no line')
  expect(run.current()).toBe(null)
  expect(await run.join(async () => 'third')).toBe('third')
})

// A late end clears the place only if it still holds its own promise.
test('a run that was forgotten neither holds up the next one nor ends it', async () => {
  const run = sharedRun<string>()
  let end = (_: string) => {}
  const forgotten = run.join(() => new Promise(resolve => (end = resolve)))
  run.forget()
  const next = run.join(() => new Promise(() => {}))
  end('late')
  expect(await forgotten).toBe('late')
  expect(run.current()).toBe(next)
})
