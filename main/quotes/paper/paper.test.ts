/*
 * Checks the proposal, the message and the slip against quotes saved through the real channel, so
 * normalizing and storing take part in each result. A new shop is opened before every test and
 * closed after it. The expected dates and quote numbers rest on a business day of 2026-07-31.
 */
import { existsSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { MemoryWindow } from '../../../desktop/memory/window'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { openTill } from '../../sale/sale-fixtures'
import { quoteRecord, quoteRow } from '../records'
import { quoteMessage } from './message'
import { proposalHtml } from './proposal'
import { slipHtml } from './slip'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
})
afterEach(() => shop.close())

const quoteOf = async (change: object = {}) => {
  // Two at 90 make 180, less 5 for the line; at list price they would be 200.
  const items = [{ description: 'Chapa', quantity: 2, unitPrice: 90, listPrice: 100, discountValue: 5 }]
  const { id } = await shop.invoke('quotes:save', {
    customerName: 'Ana <b>',
    validUntil: '2026-08-15',
    items,
    ...change,
  })
  return quoteRecord(quoteRow(id))
}

/**
 * The style block goes first, contents included, or its CSS would stay behind as words. Collapsing
 * whitespace also turns non-breaking spaces into plain ones, so amounts can be compared as typed
 * here.
 */
const textOf = (html: string) =>
  html
    .replace(/<style>.*?<\/style>/s, '')
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')

test('the proposal shows what was taken off, how long it stands and what people typed as text', async () => {
  const quote = await quoteOf({ notes: 'Um\nDois', additional: 15 })
  const html = proposalHtml(quote)
  expect(html).toContain('Ana &lt;b&gt;')
  expect(html).toContain('Um<br>Dois')
  expect(html).toMatch(/<s>R\$\s100,00<\/s> R\$\s90,00/)
  const text = textOf(html)
  // Both ends count: 31 July plus 15 days of August make 16.
  expect(text).toContain('Válida até 15/08/2026 • 16 dia(s)')
  expect(text).toContain('Preço de tabela R$ 200,00 Subtotal negociado R$ 180,00 Descontos -R$ 5,00')
  // 180 - 5 + 15 = 190.
  expect(text).toContain('Acréscimo / frete R$ 15,00 Total R$ 190,00')
})

test.each([
  ['2026-07-31', '31/07/2026 • 1 dia(s)'],
  ['2026-07-30', '30/07/2026 Ana'],
  ['2026-02-31', 'Não informada Ana'],
])('an offer that ends on %s stands until %s', async (valid_until, shown) => {
  // The date is set on the loaded record, so the impossible 31 February reaches the paper without
  // passing normalizeQuote. With the box title removed, the customer's name directly follows the
  // date, which proves that no day count stands between them.
  const text = textOf(proposalHtml({ ...(await quoteOf()), valid_until })).replace('Dados do cliente ', '')
  expect(text).toContain(`Válida até ${shown}`)
})

test('the history ends with its eight newest steps', async () => {
  const { id } = await quoteOf()
  // Eleven notes are more than the eight that fit, so notes 1 to 3 and whatever saving recorded
  // before them must fall out.
  for (let step = 1; step <= 11; step++) await shop.invoke('quotes:event', { id, note: `Passo ${step}` })
  const steps = textOf(proposalHtml(quoteRecord(quoteRow(id)))).match(/Passo \d+/g)
  expect(steps).toEqual([11, 10, 9, 8, 7, 6, 5, 4].map(step => `Passo ${step}`))
})

test('the message lists eight lines and counts the others', async () => {
  // Each line is 1.5 × 2 = 3, and all ten count towards the 30 although only eight are listed.
  const items = Array.from({ length: 10 }, (_, at) => ({ description: `Item ${at + 1}`, quantity: 1.5, unitPrice: 2 }))
  const quote = await quoteOf({ items })
  const message = quoteMessage(quote)
  expect(message).toMatch(/• 1,5 UN — Item 8: R\$\s3,00\n• E mais 2 item\(ns\) no PDF\.\n\nValor total: R\$\s30,00/)
  expect(message).toContain('pode ser anexado a esta mensagem')
  expect(textOf(proposalHtml(quote))).toContain('Item 10')
})

test('the slip fits its roll and is printed on it', async () => {
  const quote = await quoteOf()
  expect(slipHtml(quote, 58)).toMatch(/size: 58mm auto[\s\S]+width: 50mm/)
  // Width 50 is the printable part of a 58 mm roll, hence paperMode 58.
  const printed = await shop.invoke('quotes:print', { id: quote.id, width: 50 })
  expect(printed).toMatchObject({ ok: true, paperMode: '58' })
  expect(printed.filePath).toMatch(/Orçamento/)
})

test('the preview can do nothing but be looked at, and goes with the program', async () => {
  setSettings({ company_name: 'Loja <script>alert(1)</script>' })
  const { id } = await quoteOf()
  expect(await shop.invoke('quotes:preview', { id })).toEqual({ ok: true })
  const preview = shop.desktop.windows().at(-1) as MemoryWindow
  const { area, minimum, title, scripts, bridge } = preview.options
  expect({ area, minimum, title, scripts, bridge }).toEqual({
    area: { width: 980, height: 800 },
    minimum: { width: 620, height: 520 },
    title: 'Orçamento ORC-20260731-0001',
    scripts: false,
    bridge: undefined,
  })
  // Closing the program's window must take the preview with it, and the temporary page file must
  // be gone as well.
  shop.window.destroy()
  expect(preview.destroyed()).toBe(true)
  expect(existsSync(new URL(preview.address))).toBe(false)
})

test('the file is called after the quote and its customer', async () => {
  const { id } = await quoteOf({ customerName: 'Padaria São João / Filial' })
  // The dialog is cancelled, yet it has recorded the suggested path. The slash in the name only
  // separates words, while accented letters are kept.
  expect(await shop.invoke('quotes:pdf', { id })).toEqual({ canceled: true })
  const [dialog] = shop.desktop.dialogs
  expect(dialog!.options.path).toMatch(/ORC-20260731-0001-Padaria-São-João-Filial\.pdf$/)
})
