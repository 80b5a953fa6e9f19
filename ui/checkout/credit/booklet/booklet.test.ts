import { beforeEach, expect, test, vi } from 'vitest'
import type { CreditTerms, SaleResult } from '../../../../common/selling/sale'
import { afterCreditSale, runSaleBookletAction, useBooklet } from './booklet'

const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))

let answers: Record<string, (payload: unknown) => unknown>

beforeEach(() => {
  answers = {}
  told.mockClear()
  useBooklet.setState({ booklet: null, running: '' })
  const invoke = async (channel: string, payload: unknown) => {
    const answer = answers[channel]
    if (!answer) throw new Error('Sem conexão.')
    return answer(payload)
  }
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
})

const stored = { id: 1, creditSaleId: 7 } as SaleResult
const after = (terms: CreditTerms) => afterCreditSale({ stored, terms, customer: { name: 'Ana' } })

test.each([
  ['nothing is known', {}, { bookletCode: 'CARNÊ-7', installments: 4 }],
  [
    'the stored booklet is known',
    { 'credit:booklet:detail': () => ({ credit: { booklet_code: 'CAR-1' }, installments: [{}, {}] }) },
    { bookletCode: 'CAR-1', installments: 2 },
  ],
])('a booklet whose charges could not be made is shown with the reason: %s', async (_, known, booklet) => {
  answers = known
  await after({ generateBooklet: true, installments: 4 })
  expect(useBooklet.getState().booklet).toMatchObject({ ...booklet, generationError: 'Sem conexão.', pdfPath: '' })
  expect(told).toHaveBeenLastCalledWith(expect.stringContaining('A venda foi salva uma única vez.'), 'warning')
})

test('an agreement that does not print is told and nothing more', async () => {
  await after({ printAgreement: true })
  expect(told).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining('o termo para assinatura não imprimiu'),
    'warning',
  )
  expect(useBooklet.getState().booklet).toBeNull()
})

test('a booklet is printed where one chose, once for two presses, and a cancelled file says nothing', async () => {
  answers['credit:booklet:generate'] = () => ({ ok: true, bookletCode: 'CAR-2', total: 3, readyCount: 3 })
  await after({ generateBooklet: true })
  told.mockClear()
  const print = vi.fn(() => ({ ok: true, printerName: 'Escritório' }))
  answers['credit:booklet:print'] = print
  await Promise.all([runSaleBookletAction('print', 'A4'), runSaleBookletAction('print', 'A4')])
  expect(print).toHaveBeenCalledExactlyOnceWith({ creditSaleId: 7, printerName: 'A4', showDialog: false })
  expect(told).toHaveBeenLastCalledWith('Carnê enviado para Escritório.')
  told.mockClear()
  answers['credit:booklet:pdf'] = () => ({ canceled: true })
  await runSaleBookletAction('pdf')
  expect(told).not.toHaveBeenCalled()
})
