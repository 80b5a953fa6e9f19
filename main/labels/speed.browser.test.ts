import { expect, test } from 'vitest'
import { writeFileSync } from 'node:fs'
import { openShop, ritaPin } from '../../tests/shop'
import { stockProduct, stockVariant } from '../sale/sale-fixtures'
import { checkedLabels, forThisCompany, labelPages } from './prepare'

test('speed', async () => {
  const shop = await openShop({ login: ritaPin })
  const ids: string[] = []
  shop.db.transaction(() => {
    for (let n = 0; n < 2000; n++) {
      const id = stockProduct({ name: `Produto número ${n} de uma loja`, price: 10 + n / 100, barcode: String(7891000000000 + n * 17), category: 'Setor ' + (n % 40) })
      ids.push(String(id))
    }
  })()
  for (const [n, copies] of [[1000,1],[2000,1],[2000,2],[2000,5]]) {
    const roll = await forThisCompany(checkedLabels({ ids: ids.slice(0, n), copies }))
    writeFileSync(`/tmp/labels-out/roll-${n! * copies!}.html`, await forThisCompany(labelPages(roll)))
    const sheet = await forThisCompany(checkedLabels({ ids: ids.slice(0, n), copies, mode: 'sheet', columns: 5, rows: 13, widthMm: 38.2, heightMm: 21.2 }))
    writeFileSync(`/tmp/labels-out/sheet-${n! * copies!}.html`, await forThisCompany(labelPages(sheet)))
  }
  await shop.close()
}, 600000)
