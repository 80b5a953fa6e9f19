/*
 * Checks when BackgroundSyncController runs and how long it waits after success, failure, a lost
 * network or a stop, without real time passing. Each test builds one through controlled, reads the
 * planned delay with wait, and uses next to jump to that moment and fire the timer. The last test
 * looks at errorRetryAfterMs alone.
 */
import { expect, test, vi } from 'vitest'
import { errorRetryAfterMs } from '../../frame/retry-after'
import { BackgroundSyncController, type ControllerEvent, type ControllerOptions } from './controller'

/** A controller whose clock and timer the test holds. */
function controlled(options: Partial<ControllerOptions> = {}) {
  const clock = { now: 1_000_000 }
  const events: ControllerEvent[] = []
  let timer: { due: number; run(): void } | null = null
  const run = vi.fn<ControllerOptions['run']>(async () => ({}))
  // Options come last and replace the defaults. A test that passes its own run must look at that
  // one, because the run handed back is still the default mock.
  const controller = new BackgroundSyncController({
    run,
    onState: event => void events.push(event),
    now: () => clock.now,
    // A fixed value makes the delays repeatable, so tests can name them to the millisecond.
    random: () => 0.5,
    setTimer: (fire, ms) => {
      timer = { due: clock.now + ms, run: fire }
      return {}
    },
    clearTimer: () => {
      timer = null
    },
    ...options,
  })
  return {
    controller,
    run,
    events,
    clock,
    // Null means that no timer is set.
    wait: () => (timer ? timer.due - clock.now : null),
    /** Lets the time pass until the timer fires, and the run end. */
    async next() {
      // The slot is emptied before firing, so a timer set by the run itself survives. Without a
      // planned timer this throws.
      const due = timer!
      timer = null
      clock.now = due.due
      due.run()
      // The timer's callback gives nothing to wait for, so the end of the run is awaited through
      // runOnce.
      await controller.runOnce()
    },
  }
}

test('a burst is one run, at the earliest moment that was asked for', async () => {
  const { controller, run, wait, next, events } = controlled()
  expect(controller.request('too early')).toBe(false)
  controller.start({ delayMs: 900 })
  controller.request('da venda', { delayMs: 25 })
  expect(wait()).toBe(25)
  const told = events.length
  // The later wish neither moves the timer nor raises an event, yet its reason joins the run. The
  // request made before the start is not among the reasons.
  controller.request('do caixa', { delayMs: 900 })
  expect([wait(), events.length]).toEqual([25, told])
  await next()
  expect(run.mock.calls).toEqual([
    [{ reasons: ['startup', 'da venda', 'do caixa'], failureCount: 0, startedAt: 1_000_025 }],
  ])
})

// News shortens the wait from 1500 to 250, but a delay named by the run itself wins over both.
test.each([
  ['calm', {}, 1500],
  ['news', { changed: true }, 250],
  ['its own wish', { changed: true, nextDelayMs: 600 }, 600],
])('after a run with %s it waits', async (_, result, ms) => {
  const { controller, wait, next } = controlled({ run: () => result })
  controller.start()
  await next()
  expect(wait()).toBe(ms)
})

test('what is asked for during a run follows soon, and a second run never starts beside it', async () => {
  let end = () => {}
  const run = vi.fn(() => new Promise<object>(resolve => (end = () => resolve({ nextDelayMs: 600 }))))
  const { controller, wait, next } = controlled({ run })
  controller.start()
  const running = next()
  controller.request('da venda')
  // Until run has been called, end is still the empty function, and calling it would leave the run
  // open for good.
  await vi.waitFor(() => expect(run).toHaveBeenCalledOnce())
  end()
  await running
  expect(run).toHaveBeenCalledOnce()
  // The run asked for 600, but the request made meanwhile brings the next one forward to 250.
  expect(wait()).toBe(250)
})

test('failures are retried ever more rarely, with their reasons, and a success ends that', async () => {
  const run = vi.fn<ControllerOptions['run']>(() => Promise.reject(new Error('Sem rede')))
  const { controller, wait, next } = controlled({ run, baseDelayMs: 1200 })
  controller.start({ reason: 'da venda' })
  const waits: (number | null)[] = []
  for (let round = 0; round < 8; round++) {
    await next()
    waits.push(wait())
  }
  // The wait doubles from 1200 up to 38,400; the next step would be 76,800 and is cut to 60,000.
  expect(waits).toEqual([1200, 2400, 4800, 9600, 19_200, 38_400, 60_000, 60_000])
  expect(controller.snapshot()).toMatchObject({ failureCount: 8, lastError: 'Sem rede', pendingReasons: ['da venda'] })
  run.mockResolvedValue({})
  await next()
  expect([wait(), controller.snapshot().lastError]).toEqual([1200, ''])
})

test('a clock that is set back after a failure lengthens no wait', async () => {
  const { controller, clock, wait, next } = controlled({ run: () => Promise.reject(new Error('Sem rede')) })
  controller.start()
  await next()
  // With the clock an hour back, a retry moment kept as a time of day would lie more than an hour
  // ahead. The request must still get its 25 ms.
  clock.now -= 3_600_000
  controller.request('da venda', { delayMs: 25 })
  expect(wait()).toBe(25)
})

// The wish is read from the error or its body and cut at 300,000. One that is no number leaves the
// ordinary wait of 1500.
test.each([
  [{ retryAfterMs: 120_000 }, 120_000],
  [{ body: { retry_after_ms: 90_000 } }, 90_000],
  [{ retryAfterMs: 900_000 }, 300_000],
  [{ retryAfterMs: 'soon' }, 1500],
])('nobody brings a run before the moment that the cloud asked for: %j', async (fields, ms) => {
  const { controller, wait, next } = controlled({
    run: () => Promise.reject(Object.assign(new Error('Devagar'), fields)),
  })
  controller.start()
  await next()
  controller.request('da venda')
  expect(wait()).toBe(ms)
  // Losing the network and getting it back ends the imposed wait.
  controller.setOnline(false)
  controller.setOnline(true)
  expect(wait()).toBe(25)
})

test('without a network it looks ever more rarely whether it is back, and goes on with what waited', async () => {
  const answers = [false, new Error('Sem conexão'), true]
  const probe = vi.fn(async () => {
    const answer = answers.shift()
    if (answer instanceof Error) throw answer
    return answer
  })
  const { controller, run, wait, next, events } = controlled({ probeWhenOffline: probe })
  controller.start({ reason: 'da venda' })
  controller.setOnline(false)
  controller.setOnline(false)
  // Saying offline twice raises a single event.
  expect(events.filter(({ status }) => status === 'offline')).toHaveLength(1)
  await next()
  expect(wait()).toBe(5000)
  await next()
  // A probe that throws counts like one that answers false, and its message is kept as the last
  // error.
  expect([wait(), controller.snapshot().lastError]).toEqual([10_000, 'Sem conexão'])
  await next()
  expect(controller.snapshot().online).toBe(true)
  // The successful probe only marks the network as back. The run comes with the next timer and
  // still has the reason from the start.
  expect(run).not.toHaveBeenCalled()
  await next()
  expect(run.mock.calls[0]![0].reasons).toEqual(['da venda'])
})

test('stopped during a run, it lets it end and begins no other', async () => {
  const { controller, wait } = controlled()
  controller.start()
  const running = controller.runOnce()
  controller.stop()
  // The run under way still hands over its result, while the timer and the waiting reasons are
  // gone.
  expect(await running).toEqual({})
  expect([wait(), controller.snapshot().pendingReasons]).toEqual([null, []])
})

test('a disabled one keeps what was asked for', async () => {
  const { controller, run, wait, next } = controlled({ isEnabled: () => false })
  controller.start({ reason: 'da venda' })
  await next()
  // It looks again after 3000 ms without calling run, so the reason is still there once it is
  // enabled.
  expect([wait(), run.mock.calls.length, controller.snapshot().pendingReasons]).toEqual([3000, 0, ['da venda']])
})

test('the wish for a pause is a number above zero', () => {
  // A number written as text counts; a negative one, or an error without the field, gives 0.
  expect([null, 'x', { retryAfterMs: -5 }, { retry_after_ms: '700' }].map(errorRetryAfterMs)).toEqual([0, 0, 0, 700])
})
