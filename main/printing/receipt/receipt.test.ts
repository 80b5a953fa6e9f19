/*
 * Checks what the receipts say, in the forms printed from a sale, from a synced sale, as a PDF
 * page and as a sample. Most tests open a shop with a till, sell through the same call that the
 * program uses, sometimes alter rows in the database, and then compare the readable words of the
 * resulting page. The shop is shared through one variable and closed after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop, type ShopOptions } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { saleDetails } from '../../sales-history/details'
import { receiptMessage } from '../../sales-history/share/message'
import { applyThermalPrintLayout } from '../layout/inject'
import { decodeFiscalText, fiscalProviderValue, fiscalXmlTagValue } from './fiscal-values'
import { saleReceiptPdfHtml } from './pdf'
import { receiptPreviewHtml } from './preview'
import { receiptHtml } from './receipt'
import { syncedSaleReceiptHtml } from './synced'
import { companySaleDetailReceiptSnapshot } from './synced-sale'
import { printerTestHtml } from './test-page'
import { companyNameKey, receiptMessageParts } from './texts'

let shop: Shop
// A test that opens no shop still finds the previous one here, so `close` must bear a second call.
// The `?.` covers only the time before the first shop is opened.
afterEach(() => shop?.close())

/** What a customer reads. */
const words = (html: string) =>
  html
    .replace(/<style>[\s\S]*?<\/style>/g, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')

/**
 * Sells two coffees at 10,00, paid with 50,00 in cash, unless `sale` replaces fields of the
 * request. The tags in the product's name are there on purpose: unescaped, `words` would strip
 * them and the expected text would be missing.
 */
async function sold(options: ShopOptions = {}, sale: object = {}) {
  shop = await openTill(options)
  const coffee = stockProduct({ name: 'Café & <b>pão</b>', price: 10, sku: 'C1' })
  const { id } = (await shop.invoke('sales:create', {
    items: [{ id: coffee, quantity: 2 }],
    payments: [cash(20, 50)],
    ...sale,
  })) as { id: number }
  return {
    id,
    // Reads the receipt anew on each call, so a test can change the database in between and see
    // the effect.
    read: (document: object | null = null, overrides = {}) => words(receiptHtml(id, document as never, overrides)),
  }
}

test('a receipt without a fiscal document saves paper and still says all that counts', async () => {
  const { read } = await sold()
  const paper = read()
  for (const line of [
    'Café &amp; &lt;b&gt;pão',
    '2 UN × R$ 10,00',
    'TOTAL R$ 20,00',
    'Recebido : R$ 50,00',
    'Troco : R$ 30,00',
    'CUPOM NÃO FISCAL',
  ])
    expect(paper).toContain(line)
  // On a roll without a fiscal document, the economy form leaves these lines out. An A4 sheet is
  // never economical, so the same sale shows them below.
  for (const line of ['Cupom interno', 'Qtd. total', 'CLIENTE', 'Caixa CX']) expect(paper).not.toContain(line)
  const sheet = read(null, { printer_width: 'a4' })
  for (const line of ['Cupom interno', 'Qtd. total de itens', 'CONSUMIDOR NÃO IDENTIFICADO', 'Caixa CX'])
    expect(sheet).toContain(line)
})

test('what a sale no longer owes is not asked for on its receipt', async () => {
  const { id, read } = await sold()
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '');
    INSERT INTO credit_sales (sale_id, customer_id, principal, total_due, installments, first_due_date, created_at, updated_at)
      VALUES (${id}, 7, 20, 20, 1, '2026-09-01', '', '')`)
  expect(read()).toContain('Total a pagar : R$ 20,00')
  // Only the credit entry is cancelled while the sale itself stays valid, which must be enough to
  // drop the block with the amount to pay.
  shop.db.exec("UPDATE credit_sales SET status = 'cancelled'")
  expect(read()).not.toContain('Total a pagar')
})

test('a debt that was brought along reads as what it comes to, here, in a message and as a PDF', async () => {
  shop = await openTill()
  shop.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '')")
  const debt = { customerId: 7, amount: 40, installments: 1, firstDueDate: '2026-08-30', pin: ritaPin }
  await shop.invoke('credit:manual-create', debt)
  // The shop is fresh, so the sale behind the debt has id 1. Three separate paths must agree on
  // 40,00: the printed receipt, the message and the PDF.
  const details = saleDetails(1)
  expect(words(receiptHtml(1, null))).toContain('TOTAL R$ 40,00')
  // The message does not pass through `words`, so `\s` accepts whichever kind of space follows
  // `R$`.
  expect(receiptMessage(details, null, '')).toMatch(/Total: R\$\s40,00/)
  expect(words(saleReceiptPdfHtml(1))).toMatch(/Situação A receber.*Fiado.*R\$\s40,00.*TOTAL R\$\s40,00/)
})

test('a percentage on the whole sale stands in a line of its own', async () => {
  const { read } = await sold(
    {},
    { surchargeMode: 'percent', surchargeValue: 10, surchargePercent: 10, payments: [cash(22)] },
  )
  const paper = read()
  // The item keeps its price of 10,00 and the 10% of 20,00 stands apart as 2,00, so the lines add
  // up to 22,00.
  for (const line of ['2 UN × R$ 10,00', 'Subtotal : R$ 20,00', 'Acréscimo (10%) : + R$ 2,00', 'TOTAL R$ 22,00'])
    expect(paper).toContain(line)
})

test('the percentage is the agreed one, whatever the cents came to', async () => {
  // 3,33% of 20,00 is 0,666 and is charged as 0,67. Working back from the cents would give 3,35%,
  // so the printed rate has to come from what was agreed.
  const { read } = await sold({}, { surchargeMode: 'percent', surchargeValue: 3.33, payments: [cash(20.67)] })
  expect(read()).toContain('Acréscimo (3,33%) : + R$ 0,67')
})

const key = '35260711222333000181650010000000011000000017'
const nfce = {
  document_type: 'nfce',
  status: 'authorized',
  access_key: key,
  number: 1,
  series: 1,
  protocol: '135',
  environment: 'production',
}
// Each case names words that must appear and words that must not. An authorized status without an
// access key still counts as provisional, and a cancelled note leaves a plain non-fiscal receipt.
test.each([
  ['authorized', nfce, 'NFC-e nº 1 • Série 1 AUTORIZADA • PRODUÇÃO', 'PROVISÓRIO'],
  ['without a key', { ...nfce, access_key: '' }, 'COMPROVANTE PROVISÓRIO', 'AUTORIZADA'],
  ['refused', { ...nfce, status: 'rejected' }, 'COMPROVANTE PROVISÓRIO', 'AUTORIZADA'],
  ['cancelled', { ...nfce, status: 'cancelada' }, 'CUPOM NÃO FISCAL', 'PROVISÓRIO'],
])('a fiscal document that is %s', async (_, document, says, never) => {
  const { read } = await sold()
  expect(read(document)).toContain(says)
  expect(read(document)).not.toContain(never)
})

test('the code of a note comes from its XML, from the provider’s picture or from the address', async () => {
  const { id } = await sold()
  // The fields of each case are laid over an authorized note, so only the source of the code
  // differs.
  const html = (document: object) => receiptHtml(id, { ...nfce, ...document })
  const xml = '<nfe:infNFeSupl><qrCode><![CDATA[https://sefaz.example/qr?p=1]]></qrCode></nfe:infNFeSupl>'
  // The `s` flag lets `.` run across line breaks between the title and the picture.
  expect(html({ xml_content: xml })).toMatch(/QR CODE DA NFC-e.*data:image\/svg/s)
  const picture = `data:image/png;base64,${'A'.repeat(130)}`
  expect(html({ provider_response: JSON.stringify({ data: { qr_code: picture } }) })).toContain('CONSULTAR NFC-e')
  const address = { provider_response: '{"urlChave":"https://sefaz.example"}' }
  expect(html(address)).toMatch(/CONSULTAR NFC-e.*data:image\/svg/s)
  // For the type `nfe` the same address is printed as text.
  expect(html({ ...address, document_type: 'nfe' })).toContain('<code>https://sefaz.example</code>')
})

test('a cancelled sale says so, here, printed again and as a PDF', async () => {
  const { id, read } = await sold()
  shop.db.exec(`UPDATE sales SET status = 'cancelled' WHERE id = ${id}`)
  expect(read()).toContain('VENDA CANCELADA')
  // A note is asked for although none exists, which shows that the box then says so, and that the
  // discount line stands at zero.
  expect(words(saleReceiptPdfHtml(id, { fiscal: true }))).toMatch(
    /Situação Cancelada.*Desconto - R\$\s0,00.*Não localizado/,
  )
  const synced = companySaleDetailReceiptSnapshot(
    { sale: { number: '9', total: 12.5, status: 'cancelled', payment_method: 'pix' }, items: [] },
    'a-b',
  )
  // Amounts of a synced sale become whole cents, 12.5 to 1250. With no payments in the answer, one
  // is made from the sale's method and its full total.
  expect(synced).toMatchObject({ totalCents: 1250, payments: [{ amountCents: 1250, label: 'pix' }] })
  expect(words(syncedSaleReceiptHtml(synced))).toMatch(
    /REIMPRESSÃO • Caixa sincronizado.*VENDA CANCELADA.*Pix : R\$ 12,50/,
  )
})

test('a payment that was taken back stands on no receipt', async () => {
  const { id, read } = await sold({}, { payments: [cash(5), cash(15)] })
  // The sale stays at 20,00 while one of its two payments is withdrawn. The space before 5,00 in
  // the pattern below keeps 15,00 from matching it.
  shop.db.exec("UPDATE sale_payments SET status = 'cancelled' WHERE amount = 5")
  for (const paper of [read(), words(saleReceiptPdfHtml(id))]) {
    expect(paper).toMatch(/R\$\s15,00/)
    expect(paper).not.toMatch(/R\$\s5,00/)
  }
})

test('what the shop writes is sorted: its rules apart, nothing twice', async () => {
  // The third line repeats the first apart from case and spacing, so it is dropped; the line about
  // exchanges goes to the policy.
  expect(receiptMessageParts('Volte sempre\nTrocas em até 7 dias\n volte  SEMPRE ')).toEqual({
    regular: ['Volte sempre'],
    policy: ['Trocas em até 7 dias'],
  })
  // Names are compared without regard to case or the legal form at their end.
  expect(companyNameKey('Padaria Central Ltda')).toBe(companyNameKey('PADARIA CENTRAL S/A'))
  const { read } = await sold({
    settings: { printer_receipt_header: 'Trocas em até 7 dias', printer_receipt_footer: 'Trocas em ate 7 dias\nVolte' },
  })
  // The same rule stands in header and footer, once with and once without its accent, and must be
  // printed once.
  expect(read().match(/Trocas/g)).toHaveLength(1)
})

test('values of a provider are found where they are, and read as text', () => {
  expect(fiscalXmlTagValue('<a:urlChave x="1">https://a?b=1&amp;c=2</a:urlChave>', 'urlChave')).toBe(
    'https://a?b=1&c=2',
  )
  // The search ignores case and underscores in names, passes over an empty match, goes into lists
  // and unwraps an object that holds a `value`.
  expect(fiscalProviderValue({ deep: { url_chave: '' }, list: [{ UrlChave: { value: 'x' } }] }, 'urlChave')).toBe('x')
  expect(decodeFiscalText('<![CDATA[ S&#227;o ]]>')).toBe('São')
})

test('test page, sample and foreign pages take the printer’s paper', async () => {
  shop = await openTill({ settings: { printer_width: '58', company_document: '' } })
  expect(words(printerTestHtml())).toMatch(/Configuração da impressora.*TESTE DE IMPRESSÃO Bobina 58 mm • graphics/)
  expect(words(receiptPreviewHtml({ printer_show_sku: 1 }))).toMatch(/V000123.*Cód. DEMO001.*TOTAL R\$ 25,90/)
  // A bare fragment is wrapped into a whole page, while a page that already has a head gets the
  // style at the end of it, after the title.
  expect(applyThermalPrintLayout('<p>Mesa 4</p>')).toMatch(
    /^<!doctype html>.*size: 58mm auto !important.*<body><p>Mesa 4<\/p><\/body>/s,
  )
  expect(applyThermalPrintLayout('<html><head><title>x</title></head></html>')).toMatch(/<\/title><style id/)
})
