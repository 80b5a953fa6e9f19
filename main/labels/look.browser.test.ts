/*
 * Draws the labels of two products in a real browser, for five presets and four templates, and
 * measures them. beforeAll opens a shop and stocks products with long names and prices; each case
 * then asks for a preview, measures it inside the page and counts the sheets of its PDF. The cases
 * share that shop and its ids. Without a browser both stay unset and the cases are skipped.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../desktop/browser/find'
import { withRealPages } from '../../tests/real-pages'
import { julianaPin, openShop, type Shop } from '../../tests/shop'
import { openDocument, settled } from '../printing/page/window'
import { stockProduct, stockVariant } from '../sale/sale-fixtures'
import { labelPresets } from './presets'

let shop: Shop
/**
 * Does nothing until real pages are set up, so that afterAll can call it even when beforeAll
 * returned early.
 */
let end = () => {}
let ids: string[]
beforeAll(async () => {
  if (!findBrowser()) return
  shop = await openShop({ login: julianaPin })
  end = await withRealPages(shop)
  const longest = { name: 'Camiseta Básica de Algodão Ágil de Manga Longa com Punho', category: 'Moda masculina' }
  const shirt = stockProduct({ ...longest, price: 1099.9, quantity_price_value: 1000 })
  stockVariant({
    product_id: shirt,
    name: 'GG',
    barcode: '7896412070013',
    attributes_json: '{"size":"GG","color":"Azul-marinho"}',
  })
  const promoted = { promotion_enabled: 1, promotion_price: 1007.99, quantity_price_value: 1000 }
  // The key of the shirt stands for its single size, so these two ids give the two labels whose
  // places are expected below.
  ids = [shirt, stockProduct({ ...longest, price: 1099.99, barcode: '7891000315507', ...promoted })].map(String)
})
afterAll(async () => {
  end()
  await shop?.close()
})

const templates = ['complete', 'offer', 'barcode', 'minimal'] as const

/** Where the labels stand, in millimetres, and the texts of those on which something has no room. */
const measured = `(() => {
  const mm = pixels => Math.round(pixels / 96 * 254) / 10
  const labels = [...document.querySelectorAll('.label')]
  const isCut = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }) =>
    scrollWidth > clientWidth || scrollHeight > clientHeight
  return {
    places: labels.map(label => label.getBoundingClientRect()).map(({ x, y }) => [mm(x), mm(y)]),
    cut: labels.map(label => label.firstChild).filter(isCut).map(({ innerText }) => innerText),
  }
})()`

test.runIf(findBrowser()).each([
  [
    'roll-50',
    [
      [0, 0],
      [0, 30],
    ],
    2,
  ],
  [
    'roll-3',
    [
      [0, 0],
      [34, 0],
    ],
    1,
  ],
  [
    'roll-5',
    [
      [0, 0],
      [22, 0],
    ],
    1,
  ],
  [
    'pimaco-a4251',
    [
      [4.5, 10.7],
      [45.2, 10.7],
    ],
    1,
  ],
  [
    'sheet-a4',
    [
      [7.2, 15.1],
      [73.2, 15.1],
    ],
    1,
  ],
])('%s: labels in their places with room for the longest texts, and one page for each', async (id, expected, pages) => {
  const preset = labelPresets.find(one => one.id === id)!
  for (const template of templates) {
    const { html, layout } = await shop.invoke('labels:preview', { ...preset, template, ids })
    const window = await openDocument(html, { name: 'etiquetas', width: 900, height: 900, wait: settled })
    try {
      expect(await window.run(measured), template).toEqual({ places: expected, cut: [] })
      // In inches, as the PDF is asked for. Times 72 they are points: 50 mm become 141.73.
      const size = { width: layout.paperWidth / 25.4, height: layout.paperHeight / 25.4 }
      // Latin-1 makes one character of each byte, so that the page sizes in a binary file can be
      // searched as text.
      const pdf = Buffer.from(await window.pdf({ page: size, margin: 0 })).toString('latin1')
      const sheets = [...pdf.matchAll(/\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/g)]
      expect(sheets).toHaveLength(pages)
      for (const [, width, height] of sheets) {
        // The browser counts paper in whole points.
        expect(Math.abs(Number(width) - size.width * 72)).toBeLessThan(1)
        expect(Math.abs(Number(height) - size.height * 72)).toBeLessThan(1)
      }
    } finally {
      window.destroy()
    }
  }
})
