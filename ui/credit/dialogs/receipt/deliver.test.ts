import { beforeEach, expect, test, vi } from 'vitest'
import { deliver } from './deliver'

const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))

const invoke = vi.fn()
beforeEach(() => {
  told.mockClear()
  invoke.mockReset().mockResolvedValue({ ok: true })
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
})

const ref = { kind: 'customer', id: 'REC-CLI-1' } as const

test('a print that was cancelled, or failed, holds up no message to the customer', async () => {
  invoke.mockResolvedValueOnce({ cancelled: true })
  expect(await deliver(ref, ['print', 'whatsapp'], { customerId: 3, phone: '11988887777' })).toBe('')
  expect(told).toHaveBeenCalledExactlyOnceWith('Comprovante preparado no WhatsApp.')
  expect(invoke).toHaveBeenLastCalledWith('credit:financial-receipt', {
    ref,
    action: 'whatsapp',
    customerId: 3,
    phone: '11988887777',
  })

  invoke.mockRejectedValueOnce(new Error('Sem papel.'))
  expect(await deliver(ref, ['print', 'whatsapp'], { customerId: 3 })).toBe('Impressão: Sem papel.')
  expect(told).toHaveBeenCalledTimes(2)
})
