import { expect, test, vi } from 'vitest'
import type { CustomerDebt } from '../../../../main/customers/detail/types'
import { booklets, chosenStatement, statements } from './papers'

const { answers, askLater } = vi.hoisted(() => ({ answers: {} as Record<string, boolean>, askLater: vi.fn() }))
vi.mock('../../later', () => ({ answers, askLater }))

test('papers that nobody makes are not offered, and a changed mind says nothing', async () => {
  expect(statements(7)).toEqual([])
  Object.assign(answers, { 'credit:pdf-statement': true, 'credit:whatsapp-selected': true, 'credit:booklet:pdf': true })

  const [pdf, ...others] = statements(7)
  expect([pdf!.label, others]).toEqual(['Salvar extrato PDF', []])
  askLater.mockResolvedValueOnce({ canceled: true })
  expect(await pdf!.make()).toBe('')
  expect(askLater).toHaveBeenLastCalledWith('credit:pdf-statement', { customerId: 7 })
  askLater.mockResolvedValueOnce(undefined)
  expect(await pdf!.make()).toBe('Extrato completo de fiado e carnê salvo em PDF.')

  askLater.mockResolvedValueOnce({ hint: '2 parcela(s) preparadas.' })
  expect(await chosenStatement(7, [3, 4])[0]!.make()).toBe('2 parcela(s) preparadas.')
  expect(askLater).toHaveBeenLastCalledWith('credit:whatsapp-selected', { customerId: 7, creditSaleIds: [3, 4] })

  askLater.mockResolvedValueOnce({ filePath: 'C:\\carne.pdf' })
  expect(await booklets({ id: 3 } as CustomerDebt)[0]!.make()).toBe('Carnê completo salvo em C:\\carne.pdf.')
})
