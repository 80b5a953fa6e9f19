/*
 * Times the lists of orders and warranties against 10,000 rows of each and prints the
 * milliseconds. It asserts nothing about the result, so it fails only if a call throws.
 */
import { test } from 'vitest'
import { stockProduct } from '../../../../../main/sale/sale-fixtures'
import { openShop, ritaPin } from '../../../../../tests/shop'
import { listWarranties } from '../warranties/list'
import { listOrders } from './list'

test('x', async () => {
  const shop = await openShop({ login: ritaPin })
  const p = stockProduct({ name: 'Pastilha' })
  // Repeated to 740 characters, so that each row carries long texts.
  const text = 'Pastilhas gastas e discos no limite. '.repeat(20)
  const add = shop.db.prepare(
    `INSERT INTO autoparts_work_orders (order_number, customer_name, plate, reported_issue, diagnosis, items_json, status, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  )
  const war = shop.db.prepare(
    `INSERT INTO autoparts_warranties (protocol, product_id, defect_description, opened_at, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?)`,
  )
  // One transaction for all 20,000 inserts, which spares a commit for each.
  shop.db.transaction(() => {
    for (let i = 0; i < 10000; i++) {
      // Rows lie 50 minutes apart, which spreads them over some 347 days.
      const at = new Date(Date.now() - i * 3e6).toISOString()
      // Only the first 40 orders, the newest, are given a status other than delivered.
      add.run(
        'OS-' + i,
        'Cliente ' + i,
        'ABC' + i,
        text,
        text,
        JSON.stringify([{ description: text }]),
        i < 40 ? 'diagnosis' : 'delivered',
        at,
        at,
      )
      war.run('G' + i, p, text, at, at, at)
    }
  })()
  for (const query of ['', 'cliente 99', 'abc-99'])
    for (const [name, run] of [
      ['open', () => listOrders({ query, onBoard: true, page: 1, pageSize: 100 })],
      ['over', () => listOrders({ query, onBoard: false, page: 1 })],
      ['warranties', () => listWarranties({ query, page: 1 })],
    ] as const) {
      // An untimed first run, so that the timed one finds statements and caches warm.
      run()
      const t = performance.now()
      run()
      console.log('MS', query, name, (performance.now() - t).toFixed(1))
    }
  await shop.close()
})
