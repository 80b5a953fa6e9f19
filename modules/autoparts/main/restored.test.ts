/*
 * Checks that a selective restore puts the tables of the autoparts module back as they were. One
 * shop is filled and copied once, then wiped and restored three times from the same copy, each
 * round starting from what the last one left.
 */
import { expect, test } from 'vitest'
import { beforeRestore, createLocalBackup } from '../../../main/backup/local-backup'
import { applySelectiveBackupRestore } from '../../../main/backup/restore/selective'
import { withLinkIndexes } from '../../../main/cleanup/rows'
import { cleanupCustomers, cleanupEverything, cleanupSalesBetween } from '../../../main/cleanup/scopes'
import { setSetting } from '../../../main/frame/settings'
import { cash, openTill, stockProduct } from '../../../main/sale/sale-fixtures'
import { ritaPin } from '../../../tests/shop'

test('a part of a copy brings back the car of a sale, what fits a part, and whose car it is', async () => {
  const shop = await openTill({ login: ritaPin })
  setSetting('tenant_id', 'loja')
  const [pads, disc] = [stockProduct({ name: 'Pastilha' }), stockProduct({ name: 'Disco' })]
  const car = { make: 'Fiat', model: 'Uno', plate: 'ABC1D23' }
  const items = [{ productId: pads, quantity: 1 }]
  await shop.invoke('sales:create', { items, payments: [cash(10)], vehicleContext: car } as never)
  // Fills created_at and updated_at together, so each row below needs it once.
  const at = "'2026-07-01', '2026-07-01'"
  // The rows hang together by id: the work order names sale 1 and garage car 1, and that car names
  // customer 1.
  shop.db.exec(`
    INSERT INTO autoparts_vehicles (id, make, model, created_at, updated_at) VALUES (1, 'Fiat', 'Uno', ${at});
    INSERT INTO autoparts_product_fitments (product_id, vehicle_id, created_at, updated_at) VALUES (${pads}, 1, ${at});
    INSERT INTO autoparts_product_relations (product_id, related_product_id, created_at, updated_at)
      VALUES (${pads}, ${disc}, ${at});
    INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', ${at});
    INSERT INTO autoparts_customer_vehicles (id, customer_id, plate, created_at, updated_at) VALUES (1, 1, 'ABC1D23', ${at});
    INSERT INTO autoparts_work_orders (order_number, sale_id, customer_vehicle_id, created_at, updated_at)
      VALUES ('OS-1', 1, 1, ${at})`)
  const tables = ['sale_context', 'product_fitments', 'product_relations', 'customer_vehicles', 'work_orders']
  // The time of change is blanked, so a restore may stamp it anew; the other columns must come
  // back alike.
  const books = () =>
    tables.flatMap(table =>
      shop.db
        .prepare<[], object>(`SELECT * FROM autoparts_${table}`)
        .all()
        .map(row => ({ ...row, updated_at: '' })),
    )
  const before = books()
  // Taken before the first wipe, as the later rounds restore from it too.
  const { filePath } = await createLocalBackup(beforeRestore, false)
  for (const [groups, wipe] of [
    [['sales'], () => cleanupSalesBetween('2026-07-01', '2026-07-31')],
    [['customers', 'products', 'sales'], cleanupEverything],
  ] as const) {
    shop.db.transaction(() => withLinkIndexes<unknown>(wipe))()
    // Proves that the wipe took something; without it the comparison after the restore could pass
    // with nothing restored.
    expect(books()).not.toEqual(before)
    await applySelectiveBackupRestore(filePath, [...groups], { id: 1 }, 'local:x')
    expect(books()).toEqual(before)
  }
  // Here the customers are wiped and restored alone, and the garage car must end up with its plate
  // and active.
  shop.db.transaction(() => withLinkIndexes(cleanupCustomers))()
  await applySelectiveBackupRestore(filePath, ['customers'], { id: 1 }, 'local:x')
  expect(shop.db.prepare('SELECT plate, active FROM autoparts_customer_vehicles').all()).toEqual([
    { plate: 'ABC1D23', active: 1 },
  ])
})
