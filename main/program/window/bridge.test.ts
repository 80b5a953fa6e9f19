/*
 * Runs bridgeScript as a page would, as text with only bridge and the stubbed globals in reach, so
 * a use of anything from its module would throw.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { bridgeScript } from './bridge'

afterEach(() => vi.unstubAllGlobals())

test('the page gets its second bridge, and the keyboard when somebody presses on a field', () => {
  let press: (event: object) => void = () => {}
  vi.stubGlobal('window', {})
  vi.stubGlobal('document', { addEventListener: (_: string, listener: typeof press) => (press = listener) })
  // It must return a promise, because the press listener calls catch on the result.
  const invoke = vi.fn(async () => true)
  const exposed: Record<string, { backups: { delete(ids: number[], pin: string): void } }> = {}
  const expose = (name: string, api: never) => (exposed[name] = api)
  new Function('bridge', bridgeScript)({ invoke, expose, on: () => () => {} })

  exposed.quorvoV653!.backups.delete([3], '1234')
  expect(invoke).toHaveBeenLastCalledWith('v653:backups-delete', { ids: [3], pin: '1234' })

  const on = (isField: boolean, isTrusted: boolean) => ({ isTrusted, target: { closest: () => (isField ? {} : null) } })
  press(on(false, true))
  press(on(true, false))
  // The one call is still the delete above: a press outside a field and an untrusted one on a
  // field added none.
  expect(invoke).toHaveBeenCalledTimes(1)
  press(on(true, true))
  expect(invoke).toHaveBeenLastCalledWith('ui:restore-input-focus', undefined)
})
