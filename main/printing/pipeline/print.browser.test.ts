/*
 * Runs the whole way from receipt to paper with real browser pages and a network printer that the
 * tests start themselves, then looks at the bytes or the file that came out. One shop, one printer
 * and one sale are made once and shared. Only the printer's job list and four connection settings
 * are reset before each test, so a test that changes anything else has to put it back. Where no
 * browser is found, the tests are skipped.
 */
import { existsSync, readFileSync } from 'node:fs'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { findBrowser } from '../../../desktop/browser/find'
import { type NetworkPrinter, startNetworkPrinter } from '../../../tests/printer'
import { withRealPages } from '../../../tests/real-pages'
import type { Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { receiptHtml } from '../receipt/receipt'
import { printConfiguredThermalDocument } from './print'

let shop: Shop
/**
 * Does nothing until `beforeAll` replaces it, because `afterAll` calls it even where no browser
 * was found and nothing was set up.
 */
let end = () => {}
let printer: NetworkPrinter
let sale: number
const browser = !!findBrowser()
beforeAll(async () => {
  if (!browser) return
  printer = await startNetworkPrinter()
  shop = await openTill({ settings: { print_after_sale: '0' } })
  end = await withRealPages(shop)
  // Two at 18.90 make 37.80, the total that the first test looks for on paper.
  const coffee = stockProduct({ name: 'Café torrado', price: 18.9 })
  const made = await shop.invoke('sales:create', { items: [{ id: coffee, quantity: 2 }], payments: [cash(37.8)] })
  sale = (made as { id: number }).id
})
afterAll(async () => {
  end()
  await printer?.switchOff()
  await shop?.close()
})
beforeEach(() => {
  if (!browser) return
  // Empties the list in place, so the printer and the tests keep sharing the same array.
  printer.jobs.length = 0
  for (const [key, value] of Object.entries({
    transport: 'network',
    network_host: '127.0.0.1',
    network_port: printer.port,
    command_mode: 'escpos_text',
  }))
    setSetting(`printer_${key}` as 'printer_transport', value)
})

/**
 * A job that contains these four bytes counts as sent in dots.
 */
const dots = Buffer.from([29, 118, 48, 0])

// `prepareJob` cuts the 5 copies to 3, and each copy is a transmission of its own, hence three
// jobs. The accent of "Café" is gone in the printed bytes.
test.runIf(browser)('a receipt comes out of a network printer as text, one copy after the other', async () => {
  const result = await printConfiguredThermalDocument(receiptHtml(sale, null), { copies: 5 })
  expect(result).toMatchObject({ ok: true, copies: 3, rawEscPos: true, structuredText: true, columns: 42 })
  expect(printer.jobs).toHaveLength(3)
  expect(printer.jobs[0]!.toString('latin1')).toMatch(/Cafe torrado[\s\S]+TOTAL +R\$ 37,80/)
})

// The settings still say text here; the code's class in the page is what forces the picture. The
// 544 dots are a 68 mm column at 8 dots per mm.
test.runIf(browser)('a note keeps its code to scan: it goes out as a picture, whatever was chosen', async () => {
  const note = {
    document_type: 'nfce',
    status: 'authorized',
    access_key: '3'.repeat(44),
    xml_content: '<qrCode>https://x</qrCode>',
  }
  const result = await printConfiguredThermalDocument(receiptHtml(sale, note))
  expect(result).toMatchObject({ rasterized: true, fullDocumentCaptured: true, rawContentWidthDots: 544 })
  expect(printer.jobs[0]!.includes(dots)).toBe(true)
})

test.runIf(browser)('a printer that is off says where it should be; sheets don’t go to a receipt printer', async () => {
  await printer.switchOff()
  await expect(printConfiguredThermalDocument(receiptHtml(sale, null))).rejects.toThrow(
    `Não foi possível enviar à impressora 127.0.0.1:${printer.port}`,
  )
  // Back on before the next check, so that its refusal is due to the sheet width and not to a dead
  // connection.
  await printer.switchOn()
  setSetting('printer_width', 'a4')
  await expect(printConfiguredThermalDocument(receiptHtml(sale, null))).rejects.toThrow('Confira IP/porta')
  // `beforeEach` doesn't reset the width, and the file test below counts on 80 mm.
  setSetting('printer_width', '80')
})

test.runIf(browser)('without any printer a document becomes a file as long as its contents', async () => {
  setSetting('printer_transport', 'windows')
  const result = await printConfiguredThermalDocument(receiptHtml(sale, null))
  expect(result).toMatchObject({ acceptedByWindows: false, printerName: 'PDF em Documentos/QuorvoOnline/Impressos' })
  expect(existsSync(result.filePath!)).toBe(true)
  // A PDF measures in points, 72 to the inch: 80 mm / 25.4 * 72 is about 226.8. The height limit
  // of 600 points is about 212 mm, less than an A4 page.
  const [, width, height] = /MediaBox ?\[0 0 ([\d.]+) ([\d.]+)\]/.exec(readFileSync(result.filePath!, 'latin1')) ?? []
  expect(Number(width)).toBeCloseTo((80 / 25.4) * 72, 0)
  expect(Number(height)).toBeLessThan(600)
})

test.runIf(browser)('a blank page costs no paper', async () => {
  // In raster mode `rasterize` becomes true, so `prepareJob` leaves out its own ink check and the
  // blank page has to be refused further on, still before any byte is sent.
  setSetting('printer_command_mode', 'escpos_raster')
  await expect(printConfiguredThermalDocument('<p></p>')).rejects.toThrow('em branco')
  expect(printer.jobs).toEqual([])
})
