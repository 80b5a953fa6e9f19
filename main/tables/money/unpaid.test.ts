import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openSnackBar, serve } from '../fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openSnackBar()
  shop.db.exec(
    "INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (7, '7', 'Mesa 7', '', '')",
  )
  serve(shop, 7, { Picanha: [3, 120], Suco: [2, 10] })
})
afterEach(() => shop.close())

async function told(): Promise<unknown[]> {
  shop.login(ritaPin)
  const rows = (await shop.invoke('audit:list', { search: 'Mesa 7' })) as Fields[]
  return rows.map(({ action, operator_name, details }) => {
    const { items, total } = JSON.parse(String(details))
    return [action, operator_name, items.join(), total]
  })
}

test('a tab that is given up stands in the audit with whoever is at the till, whatever the request says', async () => {
  await shop.invoke('delivery:table:cancel', { id: 7, operatorName: 'Marcos', reason: 'Foram embora' })
  // Nobody had anything.
  await shop.invoke('delivery:table:cancel', { id: 7 })
  expect(await told()).toEqual([['delivery.table.given_up', 'Juliana', '3 Picanha,2 Suco', 380]])
})

test('so does what the kitchen had and the tab has no more; what is only written otherwise does not', async () => {
  const save = (items: Fields[]) => shop.invoke('delivery:table:send-preparation', { tableId: 7, items })
  const [steak, juice] = [1, 2].map(id => ({ tableItemId: id, productId: id, quantity: 2 }))
  await save([{ ...steak, quantity: 3 }, juice!])
  await save([{ ...steak, quantity: 2 }, { productId: 1, quantity: 1, notes: 'Mal passada' }, juice!])
  expect(await told()).toEqual([])
  shop.login('5678')
  await save([juice!])
  expect(await told()).toEqual([['delivery.table.items_taken_off', 'Juliana', '3 Picanha', 360]])
})
