/*
 * Builds the credit papers from overlong data and has a real browser measure whether text leaves
 * its box or the page's column. beforeAll prepares one shop that all tests here share, and the
 * pages are then read from its database. A second check renders pages to PDF and counts the
 * sheets. Where findBrowser finds nothing, the setup stops early and the tests are skipped.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../../desktop/browser/find'
import { withRealPages } from '../../../tests/real-pages'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { localQrCodeDataUrl } from '../../payments/pix/qr-code'
import { hardenThermalValueRows } from '../../printing/escpos/page'
import { renderHtmlToPdfBuffer } from '../../printing/page/pdf'
import { openDocument, settled } from '../../printing/page/window'
import { openDebts } from '../customer-debt/debt-fixtures'
import { creditAgreementHtml } from './agreement'
import { creditBookletHtml } from './booklet/page'
import { creditReceiptHtml } from './receipt'
import { onSheet } from './save-pdf'
import { creditStatementHtml } from './statement'

let shop: Shop
/**
 * Stays a function that does nothing until withRealPages hands over the real one, so afterAll can
 * call it even when no browser was found.
 */
let end = () => {}
beforeAll(async () => {
  if (!findBrowser()) return
  shop = await openDebts()
  end = await withRealPages(shop)
  setSettings({ company_name: 'Comércio de Alimentos e Bebidas Irmãos Figueiredo & Filhos Ltda' })
  // This is the payment that creditReceiptHtml(1) prints below; its note is one sentence nine
  // times over, to force long wrapping.
  await shop.invoke('credit:receive', {
    installmentId: 1,
    amount: 15,
    pin: ritaPin,
    note: 'Paga o resto no dia 5. '.repeat(9),
  })
  // The sentence has 63 characters, so 24 of them make 1512 and the cut leaves exactly 1500.
  const instructions = 'Pague até o vencimento para evitar juros de 2% ao mês e multa. '.repeat(24).slice(0, 1500)
  shop.db.prepare('UPDATE credit_sales SET booklet_settings_json = ?').run(JSON.stringify({ instructions }))
  shop.db.exec(`UPDATE customers SET name = 'Ana Maria de Souza Cavalcanti de Albuquerque', address = 'Avenida Brigadeiro Faria Lima',
      number = '12345', complement = 'Bloco 12, apartamento 1204', neighborhood = 'Jardim das Orquídeas', city = 'São Paulo';
    UPDATE credit_installments SET amount = 1234567.89, principal_amount = 1234567.89 WHERE id = 4`)
  shop.db.prepare('UPDATE credit_installments SET booklet_pix_qr_data_url = ?').run(localQrCodeDataUrl('0'.repeat(180)))
})
// Runs without a browser, too; shop is undefined then, hence the optional call.
afterAll(async () => {
  end()
  await shop?.close()
})

/** What stands beyond its own box or the page's column, as far as anybody could read it. */
const cutOff = `(() => {
  const beyond = []
  const words = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  while (words.nextNode()) {
    const { currentNode: text } = words
    const box = (text.parentElement.closest('.notes, .stub, .slip') ?? document.body).getBoundingClientRect()
    range.selectNodeContents(text)
    const { right, bottom } = range.getBoundingClientRect()
    if (text.data.trim() && !text.parentElement.closest('.long') && (right > box.right + 1 || bottom > box.bottom + 1))
      beyond.push(text.data)
  }
  return beyond
})()`

/**
 * Returns the texts that cutOff finds, so an empty list means that everything fits. One pixel of
 * tolerance is allowed: in a box that ends at 300, text that ends at 300.8 passes and text that
 * ends at 301.5 is reported. Blank text and anything inside .long is not counted.
 */
async function cutOffOn(html: string, isRoll: boolean): Promise<unknown> {
  const window = await openDocument(html, { name: 'teste', width: 900, height: 600, wait: settled })
  try {
    // Has to come before the measuring, or the rows would be judged in a state that the roll is
    // not printed in.
    if (isRoll) await hardenThermalValueRows(window)
    return await window.run(cutOff)
  } finally {
    // In finally, so that a script that throws leaves no window open for the next page.
    window.destroy()
  }
}

test.runIf(findBrowser()).each(['58', '80', 'a4'])('nothing is cut off on %s, however long', async printer_width => {
  setSettings({ printer_width })
  for (const html of [creditStatementHtml(1), creditAgreementHtml({ creditSaleId: 2 }), creditReceiptHtml(1)])
    expect(await cutOffOn(html, printer_width !== 'a4')).toEqual([])
})

/** The sheets of a PDF file. */
const sheets = async (html: string) =>
  Buffer.from(await renderHtmlToPdfBuffer(html))
    .toString('latin1')
    .match(/\/Type\s*\/Page\b/g)?.length

// The pattern in sheets ends at a word boundary, so the /Pages node of the PDF is not counted as a
// sheet. Without a match the count is undefined, which fails here as well.
test.runIf(findBrowser())('a booklet fills its sheets and no more, with all that the shop wants to say', async () => {
  const html = creditBookletHtml(2)
  expect(await cutOffOn(html, false)).toEqual([])
  expect(await sheets(html)).toBe(1)
  // The last width set above was a4; the statement is to be built for the roll first and only then
  // put on a sheet by onSheet.
  setSettings({ printer_width: '80' })
  expect(await sheets(onSheet(creditStatementHtml(1)))).toBe(1)
})
