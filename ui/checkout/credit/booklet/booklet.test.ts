import { beforeEach, expect, test, vi } from 'vitest'
import type { CreditTerms, SaleResult } from '../../../../common/selling/sale'
import { setPos } from '../../../pos/state'
import { afterCreditSale, runSaleBookletAction } from './booklet'
import {
  closeBooklet,
  forgetLeftBooklets,
  leaveBooklet,
  leftBooklet,
  openBooklet,
  openedBooklet,
  useBooklets,
} from './booklets'

const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))

let answers: Record<string, (payload: unknown) => unknown>

beforeEach(() => {
  answers = {}
  told.mockClear()
  useBooklets.setState({ booklets: [], open: 0, running: '' })
  const invoke = async (channel: string, payload: unknown) => {
    const answer = answers[channel]
    if (!answer) throw new Error('Sem conexão.')
    return answer(payload)
  }
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  vi.stubGlobal('document', { getElementById: () => ({}) })
})

const after = (terms: CreditTerms, creditSaleId = 7, active = true) =>
  afterCreditSale({ stored: { id: 1, creditSaleId } as SaleResult, terms, customer: { name: 'Ana' }, active })
const inBar = () => leftBooklet(useBooklets.getState())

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
  expect(openedBooklet()).toMatchObject({ ...booklet, generationError: 'Sem conexão.', pdfPath: '' })
  expect(told).toHaveBeenLastCalledWith(expect.stringContaining('A venda foi salva uma única vez.'), 'warning')
})

test('an agreement that does not print is told and nothing more', async () => {
  await after({ printAgreement: true })
  expect(told).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining('o termo para assinatura não imprimiu'),
    'warning',
  )
  expect(openedBooklet()).toBeUndefined()
})

test('the window is there before the till is free, and one that was left comes back in the bar alone', async () => {
  answers['credit:booklet:generate'] = () => ({ ok: true, bookletCode: 'CAR-2', total: 3, pdf: { filePath: 'a.pdf' } })
  const made = after({ generateBooklet: true })
  expect(openedBooklet()).toMatchObject({ making: true, customerName: 'Ana' })
  closeBooklet()
  expect(inBar()).toBeUndefined()
  await made
  expect(openedBooklet()).toBeUndefined()
  expect(inBar()).toMatchObject({ bookletCode: 'CAR-2', pdfPath: 'a.pdf' })
  // It would take the place of what the till says of the next customer's goods.
  expect(told).not.toHaveBeenCalled()

  openBooklet(7)
  expect(inBar()).toBeUndefined()
  leaveBooklet()
  expect(inBar()).toBeDefined()
  openBooklet(7)
  closeBooklet()
  expect(useBooklets.getState().booklets).toEqual([])
})

test('no booklet covers the sale of somebody else, and none is told in another company', async () => {
  await after({ generateBooklet: true }, 8, false)
  expect(openedBooklet()).toBeUndefined()
  forgetLeftBooklets()
  expect(inBar()).toMatchObject({ creditSaleId: 8, generationError: 'Sem conexão.' })

  vi.stubGlobal('document', { getElementById: () => null, querySelector: () => null })
  const made = after({ generateBooklet: true }, 9)
  setPos({ companyScope: 'outra-empresa' })
  await made
  expect(useBooklets.getState().booklets).toEqual([])
  expect(told).not.toHaveBeenCalled()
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
