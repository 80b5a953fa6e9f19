import { afterEach, expect, test, vi } from 'vitest'
import { restoreFocus } from './focus'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const places = [
  { on: 'the page', inMenu: false, types: false, taken: true },
  { on: 'an entry of an open menu', inMenu: true, types: false, taken: false },
  { on: 'another field', inMenu: false, types: true, taken: false },
]

test.each(places)('what loads late takes the focus from $on: $taken', ({ inMenu, types, taken }) => {
  vi.useFakeTimers()
  const activeElement = { closest: () => (inMenu ? {} : null), matches: () => types }
  vi.stubGlobal('document', {
    activeElement,
    body: { classList: { contains: () => false } },
    querySelector: () => null,
  })
  const focus = vi.fn()
  restoreFocus({ isConnected: true, focus } as unknown as HTMLElement)
  vi.runAllTimers()
  expect(focus).toHaveBeenCalledTimes(taken ? 1 : 0)
})
