/*
 * Checks that restored sales find their seller by who it was and not by the old number, when the
 * vendors table was emptied and filled anew in between.
 */
import { expect, test } from 'vitest'
import { ritaPin } from '../../../tests/shop'
import { cleanupEverything } from '../../cleanup/scopes'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { createLocalBackup } from '../local-backup'
import { applySelectiveBackupRestore } from './selective'

test('sales that come back are credited to whoever sold them, whose number somebody else has by now', async () => {
  const shop = await openTill({ login: ritaPin })
  const hire = (...names: string[]) => {
    // The name serves as created_at too, so Bia hired a second time carries the same one as
    // before.
    for (const name of names)
      shop.db.prepare('INSERT INTO vendors (name, created_at, updated_at) VALUES (?, ?, ?)').run(name, name, '')
  }
  hire('Bia', 'Caio')
  const items = [{ id: stockProduct({ name: 'Pão' }), quantity: 1 }]
  for (const _ of [1, 2]) await shop.invoke('sales:create', { items, payments: [cash(10)] } as never)
  shop.db.exec('UPDATE sales SET vendor_id = id')
  const { filePath } = await createLocalBackup('manual', false)
  shop.db.transaction(cleanupEverything)()
  // Numbering starts at 1 again: Davi gets Bia's old 1, and Bia gets Caio's old 2. Caio has to
  // come back as 3.
  shop.db.exec("DELETE FROM sqlite_sequence WHERE name = 'vendors'")
  hire('Davi', 'Bia')
  await applySelectiveBackupRestore(filePath, ['sales'], { id: 1 }, 'local:x')
  const sellers = shop.db.prepare('SELECT v.name FROM sales s JOIN vendors v ON v.id = s.vendor_id ORDER BY s.id')
  expect(sellers.pluck().all()).toEqual(['Bia', 'Caio'])
  expect(shop.db.prepare('SELECT name FROM vendors ORDER BY id').pluck().all()).toEqual(['Davi', 'Bia', 'Caio'])
  await shop.close()
})
