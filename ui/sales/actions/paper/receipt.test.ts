/*
 * Checks how receipt jobs run and what the user is told about them, with the channel client and
 * the notice function replaced by mocks. The first three tests pass their jobs through makePaper,
 * then read the channel and payload from one mock and the message from the other. Which fixture is
 * used decides the path: a sale stored here, or one from another register. The last test calls
 * saleReceiptReport directly, since it builds plain data.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { makePaper, papersOf, printReceipt, saveReceiptPdf } from './receipt'
import { saleReceiptReport } from './report'

/**
 * Vitest lifts vi.mock above the imports, so the mocks its factories use must be lifted as well.
 */
const invoke = vi.hoisted(() => vi.fn())
const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/client', () => ({ rendererApi: { invoke } }))
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))

const sale = { id: 7, number: 'V-7', fiscal_document_type: 'nfce', fiscal_status: 'autorizada' }
/**
 * The uuid under access is what lets papersOf offer Host printing.
 */
const elsewhere = { id: 'remote:a1', number: 'V-8', remote: true, access: { saleUuid: 'a1' } }
beforeEach(() => {
  // A reset also drops queued one-time answers, so none can leak into the next test.
  invoke.mockReset()
  told.mockReset()
})

test('a printer that is off is told, with another way to the customer; two presses are one paper', async () => {
  invoke.mockRejectedValue(new Error('A impressora está desligada'))
  // The first call marks the work busy before it first awaits, so the second returns without
  // invoking anything.
  await Promise.all([makePaper('print', () => printReceipt(sale)), makePaper('print', () => printReceipt(sale))])
  expect(invoke.mock.calls).toEqual([['receipt:print', { saleId: 7, silent: false }]])
  // The error has no full stop; one is added before the PDF hint, which is for print failures
  // alone.
  expect(told.mock.calls).toEqual([['A impressora está desligada. O PDF pode ir pelo WhatsApp.', 'error', 12_000]])
})

test('the PDF carries the note where there is one; a file that nobody wanted is no news', async () => {
  invoke.mockResolvedValueOnce({ ok: false, canceled: true }).mockResolvedValueOnce({ ok: true, filePath: '/a.pdf' })
  await makePaper('pdf', () => saveReceiptPdf(sale))
  expect(told).not.toHaveBeenCalled()
  // Without a fiscal_status the sale has no authorized note, so fiscal is false.
  await makePaper('pdf', () => saveReceiptPdf({ id: 8 }))
  expect(told).toHaveBeenCalledWith('Comprovante PDF salvo em /a.pdf.')
  expect(invoke.mock.calls.map(([, { fiscal }]) => fiscal)).toEqual([true, false])
})

test('of another register’s sale the Host prints the receipt, and a report is its PDF', async () => {
  expect(papersOf(elsewhere, false)).toMatchObject({ print: false })
  expect(papersOf(elsewhere, true)).toMatchObject({ print: true })

  // Confirmed but not printed counts as failure: printElsewhere wants both.
  invoke.mockResolvedValueOnce({ confirmed: true, printed: false })
  await makePaper('print', () => printReceipt(elsewhere))
  expect(told.mock.calls[0]![0]).toMatch(/^O Windows não confirmou a reimpressão neste computador\./)

  // Two answers in order: the sale's details for the report, then its export.
  invoke.mockResolvedValueOnce({ sale: elsewhere, items: [], payments: [] }).mockResolvedValueOnce({ ok: true })
  await makePaper('pdf', () => saveReceiptPdf(elsewhere))
  expect(invoke).toHaveBeenLastCalledWith(
    'reports:export-pdf',
    expect.objectContaining({ title: 'Comprovante da venda V-8' }),
  )
})

test('a sale as a report: its goods, and how it was paid', () => {
  const details = {
    sale: { id: 'online:4', total: 30, business_date: '2026-03-14', payment_method: 'pix' },
    items: [{ name: 'Café', quantity: 2, price: 15, total: 30 }],
    payments: [],
  } as unknown as SaleDetailAnswer
  // The number and customer are absent from the details, so they come from the second argument.
  const report = saleReceiptReport(details, { number: 'P-4', customer_name: 'Ana' })
  expect(report).toMatchObject({ title: 'Comprovante da venda P-4', dateFrom: '2026-03-14', sections: [] })
  expect(report.summary.map(({ value }) => value)).toEqual(['Ana', 'PDV', 'pix', 30])
  expect(report.rows).toEqual([{ product: 'Café', quantity: 2, unit: 'UN', unitPrice: 15, total: 30 }])

  const cancelled = saleReceiptReport({ ...details, sale: { ...details.sale, status: 'cancelled' } })
  expect(cancelled.summary[0]).toEqual({ label: 'Situação', value: 'Venda cancelada' })

  // An empty status is read as approved, hence "Confirmado".
  const payments = [{ method_name: 'PIX', amount: 30, status: '' }] as never
  expect(saleReceiptReport({ ...details, payments }).sections[0]!.rows).toEqual([
    { method: 'PIX', amount: 30, status: 'Confirmado' },
  ])
})
