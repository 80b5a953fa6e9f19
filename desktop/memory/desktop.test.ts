import { afterEach, beforeEach, expect, test } from 'vitest'
import { type MemoryDesktop, memoryDesktop } from './desktop'

let desktop: MemoryDesktop
beforeEach(() => {
  desktop = memoryDesktop().desktop
})
afterEach(() => desktop.dispose())

test('a request goes the way of a page: copied values, the true sender, a failure without its code', async () => {
  const window = desktop.open({ area: {}, bridge: '' })
  await window.load({ file: '/shop/index.html', fragment: '/pdv' })
  desktop.handle('shop:echo', (sender, payload) => ({ payload, from: sender.address, main: sender.window === window }))
  desktop.handle('shop:refuse', () => {
    throw Object.assign(new Error('O caixa está fechado.'), { code: 'CLOSED' })
  })

  expect(await desktop.request('shop:echo', { at: new Date(0), none: undefined })).toEqual({
    payload: { at: '1970-01-01T00:00:00.000Z' },
    from: 'file:///shop/index.html#/pdv',
    main: true,
  })
  const refusal = await desktop.request('shop:refuse').then(String, (error: Error) => error)
  expect(refusal).toHaveProperty('message', "Error invoking remote method 'shop:refuse': Error: O caixa está fechado.")
  expect(refusal).not.toHaveProperty('code')
})

test('a refused closing keeps the window and stops the quitting', () => {
  const window = desktop.open({ area: {} })
  let busy = true
  window.on('close', refuse => busy && refuse())
  desktop.quit()
  expect([window.destroyed(), desktop.ended]).toEqual([false, null])
  busy = false
  desktop.quit()
  expect([window.destroyed(), desktop.ended]).toEqual([true, { code: 0, startAgain: false }])
})
