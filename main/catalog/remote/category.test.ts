/*
 * Runs category.upsert as a command against a freshly opened shop and checks the stored rows. One
 * test follows a single category through creation, renaming and revival after deletion.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { obey } from '../../../tests/commands'
import { openShop, type Shop } from '../../../tests/shop'
import { stockProduct } from '../../sale/sale-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, at: '2026-03-10T23:30:00.000-03:00' })
})
afterEach(() => shop.close())

const rows = (table: string) => shop.db.prepare<[], Record<string, unknown>>(`SELECT * FROM ${table} ORDER BY id`).all()

test('a category keeps what the phone leaves out, and its products follow its name', async () => {
  // “red” is no six-digit hex colour, so it is dropped and the new row gets the default; the name
  // loses its outer spaces.
  const created = await obey(shop, 'category.upsert', { name: ' Bebidas ', kitchenRoute: false, color: 'red' })
  expect(created).toEqual({ categoryId: expect.any(Number), created: true })
  const { categoryId: id } = created as { categoryId: number }
  const category = () => rows('categories').find(row => row.id === id)
  expect(category()).toMatchObject({ name: 'Bebidas', color: '#2563eb', icon: 'folder', kitchen_route: 0 })
  stockProduct({ name: 'Suco', category: 'Bebidas' })
  // kitchenRoute is left out here, and the 0 from the creation must survive.
  await obey(shop, 'category.upsert', { id, name: 'Sucos', color: '#112233', description: null })
  expect(category()).toMatchObject({ name: 'Sucos', color: '#112233', kitchen_route: 0 })
  expect(rows('products')[0]).toMatchObject({ category: 'Sucos' })

  // Sending the id again must clear the deletion mark as well as switch the category on.
  shop.db.exec(`UPDATE categories SET active = 0, deleted_at = 'x' WHERE id = ${id}`)
  expect(await obey(shop, 'category.upsert', { id, name: 'Sucos' })).toEqual({ categoryId: id, updated: true })
  expect(category()).toMatchObject({ active: 1, deleted_at: '' })
})
