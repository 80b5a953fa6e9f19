/*
 * Checks the message each kind of answer leads to, and the channel and request that were sent,
 * with the client replaced by a mock.
 */
import { expect, test, vi } from 'vitest'
import type { CustomerDebt } from '../../../../main/customers/detail/types'
import { booklets, chosenStatement, statements } from './papers'

/**
 * Vitest moves vi.mock above the imports, so its factory can only use a variable that vi.hoisted
 * has created by then.
 */
const invoke = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/client', () => ({ rendererApi: { invoke } }))

test('each paper tells what became of it, and a changed mind says nothing', async () => {
  const pdf = statements(7).find(({ label }) => label === 'Salvar extrato PDF')!
  // Each prepared answer serves a single call, so it has to be set just before the make that
  // consumes it.
  invoke.mockResolvedValueOnce({ canceled: true })
  expect(await pdf.make()).toBe('')
  expect(invoke).toHaveBeenLastCalledWith('credit:pdf-statement', { customerId: 7 })
  invoke.mockResolvedValueOnce({ ok: true })
  expect(await pdf.make()).toBe('Extrato completo de fiado e carnê salvo em PDF.')

  invoke.mockResolvedValueOnce({ hint: '2 parcela(s) preparadas.' })
  expect(await chosenStatement(7, [3, 4])[0]!.make()).toBe('2 parcela(s) preparadas.')
  expect(invoke).toHaveBeenLastCalledWith('credit:whatsapp-selected', { customerId: 7, creditSaleIds: [3, 4] })

  // The path in the answer ends up in the message; the doubled backslash is one character in the
  // string.
  invoke.mockResolvedValueOnce({ filePath: 'C:\\carne.pdf' })
  const booklet = booklets({ id: 3 } as CustomerDebt).find(({ channel }) => channel === 'credit:booklet:pdf')!
  expect(await booklet.make()).toBe('Carnê completo salvo em C:\\carne.pdf.')
})
