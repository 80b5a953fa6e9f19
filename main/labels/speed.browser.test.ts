/*
 * Times previews and PDF exports in a shop with 2000 products and writes the results to the
 * console. Beside the total it gives the longest delay of the event loop, which shows how long
 * other work had to wait. No duration is asserted.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { test } from 'vitest'
import { withRealPages } from '../../tests/real-pages'
import { openShop, ritaPin } from '../../tests/shop'
import { stockProduct } from '../sale/sale-fixtures'

test('speed', async () => {
  const shop = await openShop({ login: ritaPin })
  const end = await withRealPages(shop)
  const ids: string[] = []
  shop.db.transaction(() => {
    for (let n = 0; n < 2000; n++) {
      // Steps of 17 give each product a barcode of its own, which the check before printing
      // requires.
      const id = stockProduct({ name: `Produto número ${n} de uma loja`, price: 10 + n / 100, barcode: String(7891000000000 + n * 17), category: 'Setor ' + (n % 40) })
      ids.push(String(id))
    }
  })()
  const timed = async (name: string, work: () => Promise<unknown>) => {
    const h = monitorEventLoopDelay({ resolution: 1 })
    h.enable()
    const b = performance.now()
    const r = await work()
    // The delay is measured in nanoseconds, hence the division by 1e6.
    console.log(name, (performance.now() - b).toFixed(1), 'ms; longest', (h.max / 1e6).toFixed(1))
    h.disable()
    return r
  }
  for (let i = 0; i < 6; i++) await timed('preview 500', () => shop.invoke('labels:preview', { ids: ids.slice(0, 500) }))
  shop.desktop.answers.push('/tmp/labels-out/bigsheet.pdf')
  // 2000 products with 5 copies are 10,000 labels, the most that a batch may have.
  await timed('pdf sheet 10000', () => shop.invoke('labels:export-pdf', { ids, copies: 5, mode: 'sheet', columns: 5, rows: 13, widthMm: 38.2, heightMm: 21.2 }))
  shop.desktop.answers.push('/tmp/labels-out/big.pdf')
  await timed('pdf roll 10000', () => shop.invoke('labels:export-pdf', { ids, copies: 5 }))
  end()
  await shop.close()
}, 600000)
