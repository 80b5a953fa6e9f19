/*
 * Runs receipts and reports through a real browser page and checks what the text, picture and
 * roll-page steps make of them. One till and one sale are set up for the whole file, and `inPage`
 * gives every document a fresh hidden window. Tests that alter the sale work on that shared row,
 * so what they leave behind is seen by the ones after them. Without a browser the tests are
 * skipped and the setup returns early.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../desktop/browser/find'
import type { Window } from '../../desktop/types'
import { cutOff, withRealPages } from '../../tests/real-pages'
import type { Shop } from '../../tests/shop'
import { compactPrintHtml } from '../reports/compact-print'
import { amountRow, note, paragraph, section } from '../reports/report-rows'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'
import { loadRasterPrintDocument, rasterizeThermalDocument } from './capture/rasterize'
import {
  extractStructuredEscPosRows,
  hardenThermalValueRows,
  normalizeDocumentForTextOnlyDriver,
  visibleText,
} from './escpos/page'
import { structuredEscPosPlainText } from './escpos/rows'
import { thermalLayoutConfig } from './layout/layout'
import { prepareGenericTextPage } from './page/text-page'
import { openDocument, settled } from './page/window'
import { receiptHtml } from './receipt/receipt'
import { syncedSaleReceiptHtml } from './receipt/synced'
import { companySaleDetailReceiptSnapshot } from './receipt/synced-sale'

let shop: Shop
/**
 * Stays a no-op when the setup returns early, so `afterAll` can call it regardless; `shop` is then
 * undefined, hence the `?.` there.
 */
let end = () => {}
let sale: number
beforeAll(async () => {
  if (!findBrowser()) return
  shop = await openTill()
  end = await withRealPages(shop)
  const coffee = stockProduct({ name: 'Café torrado', price: 18.9 })
  // Two at 18.90 make 37.80, paid with 50 in cash. The first test expects exactly these figures,
  // with 50 - 37.80 = 12.20 as change.
  const made = await shop.invoke('sales:create', { items: [{ id: coffee, quantity: 2 }], payments: [cash(37.8, 50)] })
  sale = (made as { id: number }).id
})
afterAll(async () => {
  end()
  await shop?.close()
})

async function inPage<Result>(html: string, look: (window: Window) => Promise<Result>): Promise<Result> {
  const window = await openDocument(html, { name: 'teste', width: 900, height: 600, wait: settled })
  try {
    // The `await` matters: a bare `return look(window)` would run `finally` and destroy the window
    // while `look` was still reading it.
    return await look(window)
  } finally {
    window.destroy()
  }
}

test.runIf(findBrowser())('a receipt becomes text with every figure, hardened or not', async () => {
  const html = receiptHtml(sale, null)
  const plain = await inPage(html, extractStructuredEscPosRows)
  const text = structuredEscPosPlainText(plain, { columns: 42 })
  for (const line of [
    /^ +ITENS DA VENDA - 1 item$/m,
    /^2 UN x R\$ 18,90 +R\$ 37,80$/m,
    /^Dinheiro +R\$ 37,80$/m,
    /^Troco +R\$ 12,20$/m,
    /^TOTAL +R\$ 37,80$/m,
    /CUPOM NAO FISCAL/,
  ])
    expect(text).toMatch(line)
  // Hardening changes the page in place, so it has to run in the same window as the extraction.
  // The rows must equal those of the untouched page, which shows that it alters the layout and not
  // the content.
  const hardened = await inPage(html, async window => {
    await hardenThermalValueRows(window)
    return extractStructuredEscPosRows(window)
  })
  expect(hardened).toEqual(plain)
})

test.runIf(findBrowser()).each(['58', '80', 'a4'])('nothing is cut off on %s, however long', async printer_width => {
  // A long name and amounts in the millions push the rows to their widest, and the font scale of
  // 140 below adds to that. Customer 7 is inserted anew for each of the three papers.
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '');
    INSERT INTO credit_sales (sale_id, customer_id, principal, total_due, installments, first_due_date, created_at, updated_at)
      VALUES (${sale}, 7, 20, 1234567.89, 1, '2026-09-01', '', '');
    UPDATE sales SET customer_name = 'Ana Maria de Souza Cavalcanti de Albuquerque', discount = 1234567.89 WHERE id = ${sale}`)
  const html = receiptHtml(sale, null, { printer_width, printer_font_scale: 140 })
  const wide = await inPage(html, async window => {
    await hardenThermalValueRows(window)
    return cutOff(window)
  })
  // Cleaning up before the expectation keeps a failed check from leaving these rows to the next
  // paper or test.
  shop.db.exec(`DELETE FROM credit_sales; DELETE FROM customers; UPDATE sales SET customer_name = '', discount = 0`)
  expect(wide).toEqual([])
})

test.runIf(findBrowser())('a cancelled sale says so as text, too; a report keeps its rows', async () => {
  shop.db.exec(`UPDATE sales SET status = 'cancelled' WHERE id = ${sale}`)
  const rows = await inPage(receiptHtml(sale, null), extractStructuredEscPosRows)
  shop.db.exec(`UPDATE sales SET status = 'completed' WHERE id = ${sale}`)
  // The notice is looked for right below the first divider. Without any divider `findIndex` gives
  // -1, and the comparison falls on the first row, which then has to be the notice to pass.
  const rule = rows.findIndex(({ divider }) => divider)
  expect(rows[rule + 1]).toEqual({ text: 'VENDA CANCELADA', align: 'center', bold: true })

  const sales = [section('Vendas'), amountRow('Pix', 5), paragraph('Veio amassado\nFoi trocado'), note('sem fiado')]
  // `toMatchObject` compares just the named fields, but the number of rows must agree. The
  // paragraph's line break therefore has to yield two rows, one for each of its lines.
  const report = compactPrintHtml('Fechamento', sales.join('\n'))
  expect(await inPage(report, extractStructuredEscPosRows)).toMatchObject([
    { text: 'Fechamento', double: true },
    { divider: true },
    { text: 'Vendas', heading: true },
    { left: 'Pix', right: 'R$ 5,00' },
    { text: 'Veio amassado' },
    { text: 'Foi trocado' },
    { text: 'sem fiado' },
    { align: 'center' },
  ])
  // Raw markup instead of the row helpers: `strong` on the row has to arrive as `bold`, and a
  // divider is expected after "Cobrar" and again after the second heading.
  const stops =
    '<section><h2>1</h2><div class="row strong"><span>Cobrar</span></div></section><section><h2>2</h2></section>'
  expect(await inPage(compactPrintHtml('Saída', stops), extractStructuredEscPosRows)).toMatchObject([
    { text: 'Saída' },
    { divider: true },
    { text: '1', heading: true },
    { text: 'Cobrar', bold: true },
    { divider: true },
    { text: '2', heading: true },
    { divider: true },
    { align: 'center' },
  ])
})

test.runIf(findBrowser())('a receipt as text says where the goods go', async () => {
  const where = { phone: '13 3333-4444', address: 'Rua do Porto', number: '12', reference: 'Portão azul' }
  const columns = Object.entries(where).map(([name, value]) => `customer_${name} = '${value}'`)
  // These customer fields stay on the shared sale. The later tests that print it check goods and
  // sizes, not the customer.
  shop.db.exec(`UPDATE sales SET customer_name = 'Ana', ${columns.join(', ')} WHERE id = ${sale}`)
  const rows = await inPage(receiptHtml(sale, null), extractStructuredEscPosRows)
  // The four rows after the heading are compared in order; street and number are expected together
  // in one row, the reference in its own.
  const customer = rows.findIndex(({ text }) => text === 'CLIENTE')
  expect(rows.slice(customer + 1, customer + 5).map(({ text }) => text)).toEqual([
    'Ana',
    'Tel.: 13 3333-4444',
    'Rua do Porto, 12',
    'Referência: Portão azul',
  ])
})

test.runIf(findBrowser())('what came back later stands on the text of a sale printed again', async () => {
  // Needs no sale from the database. 500 cents came back out of 20.00, which leaves 1500 net, and
  // the text must show the returned part as R$ 5,00.
  const detail = { number: '9', total: 20, returnAdjustment447: { amountCents: 500, netTotalCents: 1500 } }
  const receipt = companySaleDetailReceiptSnapshot({ receiptSnapshot: { ...detail, items: [{ name: 'Café' }] } })
  const rows = await inPage(syncedSaleReceiptHtml(receipt), extractStructuredEscPosRows)
  expect(rows).toContainEqual({ text: 'Valor devolvido: R$ 5,00' })
})

test.runIf(findBrowser())('a page becomes a picture as long as its contents', async () => {
  const layout = thermalLayoutConfig()
  const { image, measuredContentHeightPx, fullDocumentCaptured, estimatedPageHeightMm } = await inPage(
    receiptHtml(sale, null),
    async window => {
      // The capture has to come first, since the picture is then loaded into the very window that
      // it was taken from. The height check after it shows that the page isn't blank or collapsed.
      const captured = await rasterizeThermalDocument(window, layout)
      await loadRasterPrintDocument(window, captured.image, layout)
      expect(await window.contentHeight()).toBeGreaterThan(200)
      return captured
    },
  )
  expect(fullDocumentCaptured).toBe(true)
  // Twice the page's dots.
  expect(image.height).toBeGreaterThan(measuredContentHeightPx)
  expect(estimatedPageHeightMm).toBeGreaterThan(85)
})

test.runIf(findBrowser())('a driver that knows only text gets a page of text on its roll', async () => {
  const layout = thermalLayoutConfig()
  const page = await inPage(receiptHtml(sale, null), async window => {
    // `prepareGenericTextPage` measures the block that this step leaves in the page, so the order
    // is fixed. The product is stored as "Café" and expected here without its accent.
    await normalizeDocumentForTextOnlyDriver(window, 42)
    expect(await visibleText(window)).toMatch(/Cafe torrado/)
    return prepareGenericTextPage(window, layout, { printerFeedMm: 0 }, 3)
  })
  // The default layout is an 80 mm roll, and the page gives its width in micrometres: 80 × 1000.
  expect(page).toMatchObject({ width: 80_000 })
  expect(page.pageHeightMm).toBeGreaterThan(50)
})
