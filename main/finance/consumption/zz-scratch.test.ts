/*
 * Creates forty consumptions in a test shop, prints them and writes the report's HTML to disk; it
 * asserts nothing about the result.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { test } from 'vitest'
import { openShop, ritaPin } from '../../../tests/shop'
import { stockProduct } from '../../sale/sale-fixtures'
test('x', async () => {
  const shop = await openShop({ login: ritaPin })
  const id = stockProduct({ name: 'Água <b>', stock: 300, unit: 'UN' })
  // Quantities cycle through 0.5, 1.5 and 2.5, 59 in all, so the stock of 300 suffices.
  for (let i = 0; i < 40; i++) await shop.invoke('consumptions:create', { adminPin: ritaPin, subjectType: 'employee', subjectId: 2, notes: '', items: [{ productId: id, quantity: i % 3 + 0.5 }] })
  shop.desktop.paper.printers.push({ name: 'A4', displayName: 'A4', description: '', status: 0, isDefault: true })
  // Bound to its array, since the replacement below still calls it.
  const push = shop.desktop.paper.printed.push.bind(shop.desktop.paper.printed)
  shop.desktop.paper.printed.push = (one) => { writeFileSync('/tmp/E/report.html', readFileSync(fileURLToPath(one.window.address))); return push(one) }
  await shop.invoke('consumptions:print', {})
  await shop.close()
})
