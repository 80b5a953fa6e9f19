/*
 * Tests the sharing of a receipt by WhatsApp through its channel, from the request to the opened
 * address, the clipboard and the folder. Each test starts with a new till and one sale; the
 * desktop is a double that records what was opened, copied and shown. The last table tests the
 * repair of wrongly decoded text on its own.
 */
import { existsSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { repairWhatsappUnicode } from '../../whatsapp/message-text'
import { sell } from '../corrections/correction-fixtures'

let shop: Shop
let saleId = 0
let number = ''
// Two at 50 make 100, the 10 percent surcharge adds 10, and the 110 in cash pays the sale exactly.
// The expected messages below rest on these figures.
beforeEach(async () => {
  shop = await openTill()
  const items = [{ id: stockProduct({ name: 'Ração', price: 50 }), quantity: 2 }]
  const sale = await sell(shop, items, { payments: [cash(110)], surchargeMode: 'percent', surchargeValue: 10 })
  ;({ id: saleId, number } = sale)
})
afterEach(() => shop.close())

/**
 * The request is spread last, so a test can replace the sale or the phone.
 */
const share = (request: object = {}) =>
  shop.invoke('sales:share-whatsapp', { saleId, phone: '(11) 98765-4321', ...request })
/**
 * Currency in pt-BR is formatted with a no-break space after "R$"; it becomes a plain one so that
 * the expected texts can be typed normally.
 */
const opened = () => decodeURIComponent(shop.desktop.opened.at(-1)!).replaceAll('\u00a0', ' ')

test('the chat opens with the sale in words, and the receipt lies on the clipboard', async () => {
  const { pdfPath, fileName, instruction } = await share()
  expect(existsSync(pdfPath)).toBe(true)
  expect(shop.desktop.clipboard).toEqual({ file: pdfPath })
  expect(opened()).toBe(
    [
      `https://wa.me/5511987654321?text=Comprovante da venda ${number}`,
      '2x Ração - R$ 100,00',
      'Acréscimo (10%): + R$ 10,00',
      'Total: R$ 110,00',
      `PDF preparado: ${fileName}`,
    ].join('\n'),
  )
  // With the file itself on the clipboard there is no need for the folder, so none is shown.
  expect([instruction, shop.desktop.shown]).toEqual([expect.stringContaining('Ctrl+V'), []])
})

// The clipboard then holds the path as text, and the instruction speaks of dragging the file
// instead of pasting it.
test('where only the path can be copied, the folder opens beside the chat', async () => {
  shop.desktop.copiesFiles = false
  const { pdfPath, instruction } = await share()
  expect([shop.desktop.clipboard, shop.desktop.shown]).toEqual([pdfPath, [pdfPath]])
  expect(instruction).toContain('arraste o arquivo')
})

// The stored template covers several repairs at once: "OlÃ¡" becomes "Olá", the unknown {nada}
// vanishes along with the blank before it, and four line breaks shrink to two.
test('a shop’s own words take the sale’s figures, and its note', async () => {
  shop.db
    .prepare('INSERT INTO settings (key, value) VALUES (?, ?)')
    .run('whatsapp_template_sale', 'OlÃ¡, {cliente}! {nada}\n{itens}\n{pagamento}\n{fiscal}\n\n\n\nAté logo')
  shop.db.exec(`INSERT INTO fiscal_documents (sale_id, document_type, status, access_key, protocol, created_at, updated_at)
    VALUES (${saleId}, 'nfce', 'authorized', '${'3'.repeat(44)}', '99', '', '')`)
  // The note is in the database already, but the message names it only because fiscal is asked
  // for.
  await share({ fiscal: true })
  expect(opened().split('text=')[1]).toBe(
    `Olá, Consumidor final!\n• 2x Ração — R$ 100,00\nDinheiro R$ 110,00\n🧾 *Chave fiscal:* ${'3'.repeat(44)}\n*Protocolo:* 99\n\nAté logo`,
  )
})

test('a cancelled sale is no receipt of what was bought', async () => {
  shop.db.exec("UPDATE sales SET status = 'cancelled'")
  await share()
  expect(opened()).toContain(`text=VENDA CANCELADA\nComprovante da venda ${number}`)
})

// The first number lacks its area code, the second request names a sale that does not exist. Both
// must fail before any address is opened.
test('without a number, or without the sale, nothing opens', async () => {
  await expect(share({ phone: '98765-4321' })).rejects.toThrow('Informe WhatsApp com DDD')
  await expect(share({ saleId: 99 })).rejects.toThrow('Venda não encontrada.')
  expect(shop.desktop.opened).toEqual([])
})

// The second row was misread twice and needs two rounds of repair. The fourth is correct text with
// accents, typographic quotes and a euro sign, which must come through untouched. In the last, the
// Windows line break becomes a plain one and the lone surrogate is dropped.
test.each([
  ['cafÃ©', 'café'],
  ['cafÃƒÂ©', 'café'],
  ['ðŸ™\u008f', '🙏'],
  ['Ação é “já”, 5 €', 'Ação é “já”, 5 €'],
  ['a\r\nb\ud800', 'a\nb'],
])('text that was read by the wrong table: %s', (broken, whole) => expect(repairWhatsappUnicode(broken)).toBe(whole))
