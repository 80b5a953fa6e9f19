import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { obey } from '../../tests/commands'
import type { Shop } from '../../tests/shop'
import { notesOf, openFiscalTill, sellWithNote } from '../fiscal/issue/issue-fixtures'
import type { PrintOptions } from '../printing/types'

/**
 * vi.mock is moved above the imports, so its factory may only use what vi.hoisted has created
 * before it.
 */
const printer = vi.hoisted(() => ({ takes: true, papers: [] as string[] }))
vi.mock('../printing/pipeline/print', () => ({
  printConfiguredThermalDocument: async (html: string, { copies }: PrintOptions) => {
    printer.papers.push(html)
    // The flag is read at each call, so a test can turn it off halfway. ok stays true even then: a
    // paper that was sent but not accepted must still count as not printed.
    return { ok: true, copies, printerName: 'POS-80', acceptedByWindows: printer.takes }
  },
}))

let shop: Shop
let saleUuid: unknown
beforeEach(async () => {
  shop = await openFiscalTill()
  await sellWithNote(shop)
  saleUuid = shop.db.prepare('SELECT sync_uuid FROM sales').pluck().get()
  Object.assign(printer, { takes: true, papers: [] })
})
afterEach(() => shop.close())

test('a receipt comes out here, of a sale that only the phone knows, too; or nobody says so', async () => {
  // The number of copies is brought into range: 9 becomes 5 here, and the unreadable 'x' below
  // becomes 1. The sale may be named by syncUuid or by saleUuid.
  expect(await obey(shop, 'sale.print', { syncUuid: saleUuid, copies: 9 })).toMatchObject({ saleId: 1, copies: 5 })
  const snapshot = { number: '77', items: [{ name: 'Bolo de fubá', quantity: 1, totalCents: 900 }], totalCents: 900 }
  const asked = { saleUuid: 'elsewhere', copies: 'x', receiptSnapshot: snapshot }
  expect(await obey(shop, 'sale.receipt.reprint', asked)).toMatchObject({ saleId: 0, copies: 1, portable: true })
  expect(printer.papers.at(-1)).toContain('Bolo de fubá')
  // Counted before the two refusals, to show that neither sends a paper to the printer.
  const count = printer.papers.length
  expect(await obey(shop, 'sale.receipt.reprint', { saleUuid: 'elsewhere' })).toMatch('sem os dados do cupom')
  expect(await obey(shop, 'sale.print', { saleUuid: 'elsewhere' })).toMatch('não existe neste caixa')
  expect(printer.papers).toHaveLength(count)
  printer.takes = false
  expect(await obey(shop, 'sale.print', { saleUuid, copies: 2 })).toMatch('não confirmou a reimpressão')
})

test('the Host asks for a note; one that exists keeps whom it names', async () => {
  // A document that is given must be valid, and an 'nfe' cannot do without one.
  expect(await obey(shop, 'sale.fiscalize', { saleUuid, document: '123' })).toMatch('CPF/CNPJ inválido')
  expect(await obey(shop, 'sale.fiscalize', { saleUuid, documentType: 'nfe' })).toMatch('exige CPF/CNPJ válido')
  const document = '52998224725'
  // Both columns get a marker, so that the check at the end can tell that issuing the note cleared
  // synced_at and wrote a new updated_at.
  shop.db.exec("UPDATE sales SET synced_at = 'x', updated_at = 'x'")
  expect(await obey(shop, 'sale.fiscalize', { saleUuid, document })).toMatchObject({ saleId: 1, authorized: true })
  // Asking again without a document makes no second note and leaves the customer's document on the
  // sale.
  expect(await obey(shop, 'sale.fiscalize', { saleUuid })).toMatchObject({ alreadyIssued: true })
  expect(notesOf(shop)).toHaveLength(1)
  expect(shop.db.prepare('SELECT customer_document, synced_at, updated_at FROM sales').get()).toEqual({
    customer_document: document,
    synced_at: null,
    updated_at: expect.stringMatching(/^20/),
  })
})
