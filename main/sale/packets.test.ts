/*
 * Sells a product kept by the kilo as ready packets and reads the sale back from the receipt and
 * from the fiscal item. Both must show the packet's label, count and price, not kilos.
 */
import { afterEach, expect, test } from 'vitest'
import type { Shop } from '../../tests/shop'
import { fiscalRequestItem } from '../fiscal/issue/request/item'
import { receiptHtml } from '../printing/receipt/receipt'
import { saleDetails } from '../sales-history/details'
import { cash, openTill, stockProduct } from './sale-fixtures'

let shop: Shop
afterEach(() => shop.close())

test('receipt and note name the packet that was sold, at its price', async () => {
  shop = await openTill()
  const feed = stockProduct({
    name: 'Ração',
    unit: 'KG',
    package_unit: 'KG',
    package_quantity: 15,
    sale_package_unit: 'SC',
    fraction_sale_enabled: 1,
    fraction_options_json: '[{"id":"five","label":"Pacote 5 kg","quantity":5,"unit":"KG","price":55}]',
  })
  // The quantity counts packets, not kilos: 2 × 55 = 110, which the cash covers exactly.
  const items = [{ id: feed, quantity: 2, fraction_mode: 'preset', fraction_preset_id: 'five' }]
  const { id } = (await shop.invoke('sales:create', { items, payments: [cash(110)] } as never)) as { id: number }

  // Tags become spaces, so the text can be matched whatever the markup around it. The \s in the
  // price pattern also accepts a non-breaking space.
  const paper = receiptHtml(id, null).replace(/<[^>]+>/g, ' ')
  expect(paper).toContain('Ração • Pacote 5 kg')
  expect(paper).toMatch(/2 UN × R\$\s55,00/)
  expect(fiscalRequestItem(saleDetails(id).items[0]!, 1, { defaultNcm: '23091000' })).toMatchObject({
    ...{ description: 'Ração • Pacote 5 kg', quantity: 2, unit: 'UN', unitPrice: 55, total: 110 },
  })
})
