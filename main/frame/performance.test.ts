/*
 * Drives the measuring of requests with a clock that the tests move by hand, so that durations are
 * exact and nothing waits.
 */
import { expect, test } from 'vitest'
import { InteractionPerformance } from './performance'

test('reports what was slow, once, and forgets the first of too many channels', async () => {
  let time = 0
  const lines: string[] = []
  const performance = new InteractionPerformance({ clock: () => time, log: line => lines.push(line) })
  // The first part passes before the call returns, the second only after a promise. With 10 and
  // 290, the longest time is 300 but the synchronous one stays 10.
  const work =
    (ms: number, wait = 0) =>
    () => {
      time += ms
      return wait ? Promise.resolve().then(() => (time += wait)) : 'done'
    }

  performance.run('a:quick', work(249))
  expect(() =>
    performance.run('a:fails', () => {
      time += 3
      throw new Error('no')
    }),
  ).toThrow('no')
  await performance.run('a:slow', work(10, 290))
  expect(performance.snapshot()).toEqual([
    { channel: 'a:quick', count: 1, slow: 0, maxMs: 249, maxSyncMs: 249 },
    { channel: 'a:fails', count: 1, slow: 0, maxMs: 3, maxSyncMs: 3 },
    { channel: 'a:slow', count: 1, slow: 1, maxMs: 300, maxSyncMs: 10 },
  ])
  // Only the slow channel is written, with 12.4 rounded to 12. The second report adds no line, as
  // nothing slow has happened since.
  performance.report(12.4)
  performance.report(249)
  expect(lines).toEqual([
    'Desempenho local 515: {"eventLoopMaxMs":12,"operations":[{"channel":"a:slow","count":1,"slow":1,"maxMs":300,"maxSyncMs":10}]}',
  ])

  // One channel more than the 256 that are kept, so b:0 has to go.
  for (let at = 0; at < 257; at++) performance.run(`b:${at}`, work(1))
  expect(performance.snapshot()).toHaveLength(256)
  expect(performance.snapshot()[0]?.channel).toBe('b:1')
})

test('somebody at the till keeps background work away for two seconds', () => {
  let time = 0
  const performance = new InteractionPerformance({ clock: () => time })
  // This channel does not count as somebody at the till; the products page below does, until
  // exactly 2000 ms have passed.
  performance.run('sales:recent', () => [])
  expect(performance.busy()).toBe(false)
  performance.run('pos:products-page', () => [])
  time = 1999
  expect(performance.busy()).toBe(true)
  time = 2000
  expect(performance.busy()).toBe(false)
})
