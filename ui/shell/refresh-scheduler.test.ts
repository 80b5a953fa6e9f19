import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRefreshScheduler } from './refresh-scheduler'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A task that ends when the test says so. */
function slowTask() {
  const ends: ((failure?: Error) => void)[] = []
  const task = vi.fn(() => new Promise<void>((done, fail) => ends.push(failure => (failure ? fail(failure) : done()))))
  return { task, end: (failure?: Error) => ends.shift()!(failure) }
}

test('a burst runs the task once, requests during a run once more', async () => {
  const { task, end } = slowTask()
  const refresh = createRefreshScheduler(task)
  refresh.request()
  await vi.advanceTimersByTimeAsync(100)
  refresh.request()
  await vi.advanceTimersByTimeAsync(179)
  expect(task).toHaveBeenCalledTimes(0)
  await vi.advanceTimersByTimeAsync(1)
  expect(task).toHaveBeenCalledTimes(1)

  refresh.request()
  refresh.request()
  await vi.advanceTimersByTimeAsync(1000)
  expect(task).toHaveBeenCalledTimes(1)
  end()
  await vi.advanceTimersByTimeAsync(180)
  expect(task).toHaveBeenCalledTimes(2)
})

test('reports a failure and goes on; after dispose nothing follows', async () => {
  const { task, end } = slowTask()
  const onError = vi.fn()
  const refresh = createRefreshScheduler(task, { onError })
  refresh.request()
  await vi.advanceTimersByTimeAsync(180)
  refresh.request()
  end(new Error('sem rede'))
  await vi.advanceTimersByTimeAsync(180)
  expect(onError).toHaveBeenCalledTimes(1)
  expect(task).toHaveBeenCalledTimes(2)

  refresh.request()
  refresh.dispose()
  end(new Error('tarde demais'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(onError).toHaveBeenCalledTimes(1)
  expect(task).toHaveBeenCalledTimes(2)
})
