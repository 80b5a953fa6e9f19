/*
 * Tests the saver of the appearance colours with fake timers and a hand-answered `invoke`, so each
 * test decides how long the hand rests and when a save comes back. `openEditor` gives the saver
 * together with the requests it has sent, in order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultTenantColors, type TenantColors } from '../../../common/company/tenant-colors'
import { createAppearanceSaver508 } from './appearance-saver'

const start = defaultTenantColors

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A main process that answers when it is told to, with what another window changed meanwhile. */
function openEditor() {
  const requests: { payload: Record<string, unknown>; answer(others?: Partial<TenantColors>): Promise<unknown> }[] = []
  let stored = start
  const saver = createAppearanceSaver508({
    invoke: (_, payload) =>
      new Promise(resolve => {
        const { patch } = payload as { patch?: Partial<TenantColors> }
        const answer = (others?: Partial<TenantColors>) => {
          // Another window's colours are laid over the patch; a request without a patch is a reset
          // and goes back to the start.
          stored = patch ? { ...stored, ...patch, ...others } : start
          resolve({ values: stored, branding: {}, customized: true })
          // Lets the saver's waiting promises run, so a follow-up save is in `requests` once
          // `answer` is awaited.
          return vi.advanceTimersByTimeAsync(0)
        }
        requests.push({ payload: payload as Record<string, unknown>, answer })
      }),
    onSaved: vi.fn(),
    onError: vi.fn(),
    onBusy: vi.fn(),
  })
  saver.load(start)
  return { saver, requests }
}

test('a colour is saved once it is whole and the hand rests, with only what changed', async () => {
  const { saver, requests } = openEditor()
  // '#6d28' is not a whole colour, so a full second passes without a request.
  saver.update({ ...start, tenant_primary_color: '#6d2' + '8' })
  await vi.advanceTimersByTimeAsync(1000)
  saver.update({ ...start, tenant_primary_color: '#6d28d8' })
  // 300 ms are too short for a save, and the next change starts the wait anew; 350 ms then
  // suffice.
  await vi.advanceTimersByTimeAsync(300)
  saver.update({ ...start, tenant_primary_color: '#6d28d9' })
  await vi.advanceTimersByTimeAsync(350)
  expect(requests.map(({ payload }) => payload)).toEqual([
    { patch: { tenant_primary_color: '#6d28d9' }, expected: { tenant_primary_color: start.tenant_primary_color } },
  ])
})

test('what is chosen during a save follows it, and leaves another window’s colour alone', async () => {
  const { saver, requests } = openEditor()
  saver.update({ ...start, tenant_primary_color: '#111111' })
  saver.flush()
  saver.update({ ...start, tenant_primary_color: '#222222' })
  await vi.advanceTimersByTimeAsync(350)
  // The wait is over, but the first save has no answer yet, so the second holds back.
  expect(requests).toHaveLength(1)

  await requests[0]!.answer({ tenant_menu_color: '#333333' })
  // `expected` is what the first save stored, and the menu colour is not sent back.
  expect(requests[1]!.payload).toEqual({
    patch: { tenant_primary_color: '#222222' },
    expected: { tenant_primary_color: '#111111' },
  })
  await requests[1]!.answer()
  expect(requests).toHaveLength(2)
  expect(saver.draft()).toMatchObject({ tenant_primary_color: '#222222', tenant_menu_color: '#333333' })
})

test('back to the company’s colours is sent even when nothing was changed', async () => {
  const { saver, requests } = openEditor()
  // Sent at once, with no timer moved.
  saver.flush(true)
  expect(requests[0]!.payload).toEqual({ reset: true })
})
