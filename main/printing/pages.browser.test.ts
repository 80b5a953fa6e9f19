import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../desktop/browser/find'
import type { Window } from '../../desktop/types'
import { withRealPages } from '../../tests/real-pages'
import type { Shop } from '../../tests/shop'
import { compactPrintHtml } from '../reports/compact-print'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'
import { rasterizeThermalDocument } from './capture/rasterize'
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

let shop: Shop
let end = () => {}
let sale: number
beforeAll(async () => {
  if (!findBrowser()) return
  shop = await openTill()
  end = await withRealPages(shop)
  const coffee = stockProduct({ name: 'Café torrado', price: 18.9 })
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
  const hardened = await inPage(html, async window => {
    await hardenThermalValueRows(window)
    return extractStructuredEscPosRows(window)
  })
  expect(hardened).toEqual(plain)
})

test.runIf(findBrowser())('a cancelled sale says so as text, too; a report keeps its rows', async () => {
  shop.db.exec(`UPDATE sales SET status = 'cancelled' WHERE id = ${sale}`)
  const rows = await inPage(receiptHtml(sale, null), extractStructuredEscPosRows)
  shop.db.exec(`UPDATE sales SET status = 'completed' WHERE id = ${sale}`)
  const rule = rows.findIndex(({ divider }) => divider)
  expect(rows[rule + 1]).toEqual({ text: 'VENDA CANCELADA', align: 'center', bold: true })

  const report = compactPrintHtml('Fechamento', '<h2>Vendas</h2><div class="row"><span>Pix</span><b>R$ 5,00</b></div>')
  expect(await inPage(report, extractStructuredEscPosRows)).toMatchObject([
    { text: 'Fechamento', double: true },
    { divider: true },
    { text: 'Vendas', heading: true },
    { left: 'Pix', right: 'R$ 5,00' },
    { align: 'center' },
  ])
})

test.runIf(findBrowser())('a page becomes a picture as long as its contents', async () => {
  const layout = thermalLayoutConfig()
  const { image, measuredContentHeightPx, fullDocumentCaptured, estimatedPageHeightMm } = await inPage(
    receiptHtml(sale, null),
    window => rasterizeThermalDocument(window, layout),
  )
  expect(fullDocumentCaptured).toBe(true)
  // Twice the page's dots.
  expect(image.height).toBeGreaterThan(measuredContentHeightPx)
  expect(estimatedPageHeightMm).toBeGreaterThan(85)
})

test.runIf(findBrowser())('a driver that knows only text gets a page of text on its roll', async () => {
  const layout = thermalLayoutConfig()
  const page = await inPage(receiptHtml(sale, null), async window => {
    await normalizeDocumentForTextOnlyDriver(window, 42)
    expect(await visibleText(window)).toMatch(/Cafe torrado/)
    return prepareGenericTextPage(window, layout, { printerFeedMm: 0 }, 3)
  })
  expect(page).toMatchObject({ width: 80_000 })
  expect(page.pageHeightMm).toBeGreaterThan(50)
})
