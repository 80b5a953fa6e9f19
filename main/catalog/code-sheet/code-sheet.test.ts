/*
 * Checks the code sheet in two ways: the HTML text for different options, and the whole path
 * through the channel to a PDF file or a printer. Each test opens a shop of its own with a
 * simulated desktop, whose dialogs, printers and windows the test sets up and inspects.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { genericReportWindow } from '../../printing/page/window'
import { stockProduct } from '../../sale/sale-fixtures'
import { productCodeSheetHtml } from './sheet'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * The style block has to be the first alternative, or only its tags would go and the CSS would
 * stay in the text. Tags become spaces so that neighbouring words do not run together.
 */
const text = (html: string) =>
  html
    .replace(/<style.*<\/style>|<br>|<[^>]+>/gs, ' ')
    .replace(/\s+/g, ' ')
    .trim()

test('the sheet shows each product with the code that the till understands', async () => {
  // Arroz has no sku, so its id is expected as the internal code. Suco has the same sku and
  // barcode, so its code appears once. Parado is inactive and missing from the count of 2.
  const rice = stockProduct({ name: 'Arroz <b>', category: 'Mercearia', price: 5, barcode: '7891000315507' })
  stockProduct({ name: 'Suco', category: 'Bebidas', sku: 'S1', barcode: 'S1', cloud_image_url: 'HTTPS://x/"a' })
  stockProduct({ name: 'Parado', active: 0 })
  const sheet = async (options = {}) => {
    const html = await productCodeSheetHtml(options)
    return { html, shown: text(html) }
  }
  const both = await sheet({ codeType: 'both' })
  expect(both.shown).toContain('Bebidas Bebidas Suco CODIGO INTERNO S1 UN • Bebidas R$ 10,00')
  expect(both.shown).toContain(
    `SEM FOTO Mercearia Arroz &lt;b&gt; CODIGO INTERNO ${rice} CODIGO DE BARRAS 7891000315507 UN • Mercearia R$ 5,00`,
  )
  expect(both.shown).toContain('Mercearia da Rita • 2 produto(s) • foto, nome, código e categoria para conferência')
  expect(both.html).toContain('src="HTTPS://x/&quot;a"')
  const one = await sheet({ category: ' mercearia ', codeType: 'barcode', showPhoto: false, showPrice: false })
  expect(one.shown).toMatch(/^Lista .* CODIGO DE BARRAS 7891000315507 UN • Mercearia Mercearia da Rita • 1 produto/)
  expect(one.html).toContain('barcode-ean13')
  // Category and ids apply together, so an id that is not in the category leaves no product.
  await expect(sheet({ category: 'Mercearia', ids: [99] })).rejects.toThrow(
    'Nenhum produto ativo foi encontrado nesta categoria.',
  )
})

test('it becomes a PDF file or paper, and leaves no file behind', async () => {
  stockProduct({ name: 'Açaí', category: 'Açaí & Sucos' })
  const sheet = (mode: string, category = '') => shop.invoke('products:code-sheet', { mode, category })
  const unfinished = () => readdirSync(join(shop.desktop.folder('temp'), 'QuorvoOnline', 'print-html'))
  const { paper, dialogs } = shop.desktop
  let drawn = ''
  // Reads the page while the PDF is being made, because the file is gone afterwards.
  paper.pdf = window => {
    drawn = readFileSync(fileURLToPath(window.address), 'utf8')
    return Buffer.from('%PDF')
  }
  // No answer is waiting for the save dialog, which counts as cancelled. The suggested name turns
  // "Açaí & Sucos" into Acai-Sucos.
  expect(await sheet('pdf', 'Açaí & Sucos')).toEqual({ canceled: true })
  expect(dialogs.at(-1)!.options.path).toMatch(/documents.QuorvoOnline-Lista-Codigos-Acai-Sucos\.pdf$/)
  expect(drawn).toContain('<h3>Açaí</h3>')
  const filePath = join(shop.desktop.root, 'lista.pdf')
  shop.desktop.answers.push(filePath)
  expect(await sheet('pdf')).toEqual({ ok: true, filePath, fileName: 'lista.pdf' })
  expect(dialogs.at(-1)!.options.path).toMatch(/-Todas-categorias\.pdf$/)
  expect(readFileSync(filePath, 'utf8')).toBe('%PDF')

  await expect(sheet('print')).rejects.toThrow('Nenhuma impressora encontrada.')
  // An empty refusal still makes printing fail; null, further down, lets it go through.
  paper.refusal = ''
  await expect(sheet('print')).rejects.toThrow('A impressão foi cancelada ou não pôde ser iniciada.')
  paper.refusal = null
  paper.printers = [{ name: 'HP', displayName: 'HP', description: '', status: 0, isDefault: true }]
  expect(await sheet('print')).toEqual({ ok: true })
  expect(paper.printed[0]!.options).toEqual({ silent: false, margins: 'printer', page: 'A4' })
  // After the saved, cancelled, failed and printed sheets, no page file is left and only the
  // shop's own window is open.
  expect([unfinished(), shop.desktop.windows()]).toEqual([[], [shop.window]])

  const report = await genericReportWindow('<p>Relatório</p>')
  const file = fileURLToPath((report as (typeof paper.printed)[0]['window']).address)
  // A report window that stays open still needs its file, which goes when the window is destroyed.
  expect([existsSync(file), report.destroyed()]).toEqual([true, false])
  report.destroy()
  expect(unfinished()).toEqual([])
})
