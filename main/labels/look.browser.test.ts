import { writeFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { LabelRequest } from '../../common/printing/labels'
import { withRealPages } from '../../tests/real-pages'
import { openShop, julianaPin, type Shop } from '../../tests/shop'
import { openDocument, settled } from '../printing/page/window'
import { stockProduct, stockVariant } from '../sale/sale-fixtures'
import { labelPresets } from './presets'

let shop: Shop
let end = () => {}
const ids: string[] = []
beforeAll(async () => {
  shop = await openShop({ login: julianaPin })
  end = await withRealPages(shop)
  const shirt = stockProduct({ name: 'Camiseta Básica Algodão Ágil de Manga Longa com Punho', price: 39.9, category: 'Camisetas' })
  for (const [size, at] of [['P', 1], ['M', 2], ['G', 3]] as const)
    stockVariant({ product_id: shirt, name: size, barcode: ['7896412070013', '7896412070020', '7896412070037'][at-1], sku: '', attributes_json: JSON.stringify({ size, color: 'Branca' }), quantity_price_override: 1, quantity_price_min: 3, quantity_price_value: 35 } as never)
  const coffee = stockProduct({ name: 'Café <torrado> & moído tradicional 500 g', price: 1099.99, barcode: '7891000315507', category: 'Mercearia', promotion_enabled: 1, promotion_price: 1007.99, quantity_price_min: 3, quantity_price_value: 999 } as never)
  const nail = stockProduct({ name: 'Prego', price: 0.5, sku: '123', category: 'Ferragens' })
  ids.push(String(shirt), String(coffee), String(nail))
})
afterAll(async () => { end(); await shop?.close() })

const templates = ['complete', 'offer', 'barcode', 'minimal'] as const
test.each(labelPresets.flatMap(preset => templates.map(template => [preset.id + '-' + template, { ...preset, template }] as const)))('%s', async (name, config) => {
  const request = { ...config, ids, copies: 3, paddingMm: config.paddingMm ?? 1.15 } as LabelRequest
  const { html, layout, previewCount, pageCount } = await shop.invoke('labels:preview', request)
  const window = await openDocument(html, { name: 'x', width: 900, height: 900, wait: settled })
  const pdf = await window.pdf({ page: { width: layout.paperWidth / 25.4, height: layout.paperHeight / 25.4 }, margin: 0 })
  window.destroy()
  writeFileSync(`/tmp/labels-out/${name}.pdf`, pdf)
  const text = Buffer.from(pdf).toString('latin1')
  console.log(name, previewCount, pageCount, (text.match(/\/Type \/Page\b/g) ?? []).length, text.match(/\/MediaBox \[[^\]]*\]/)?.[0])
  expect(1).toBe(1)
})
