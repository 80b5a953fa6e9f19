import { expect, test, vi } from 'vitest'
import { takeLock } from './lock'

test('a second start hands over its arguments and gives way', async () => {
  const folder = `/tmp/lock-test-${process.pid}`
  const secondStart = vi.fn()
  expect(takeLock(folder, ['first'], false, secondStart)).toBe(true)
  expect(takeLock(folder, ['second', 'quorvoonline://x'], false, vi.fn())).toBe(false)
  await vi.waitFor(() => expect(secondStart.mock.calls).toEqual([[['second', 'quorvoonline://x']]]))
  expect(takeLock(`${folder}-other`, [], false, vi.fn())).toBe(true)
})
