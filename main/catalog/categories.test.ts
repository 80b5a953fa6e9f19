/*
 * Checks how categories are saved, renamed, deleted and found again, and what that does to the
 * products that carry their names as text. Each test gets a freshly opened shop with a login,
 * which is closed afterwards. Most steps go through shop.invoke as a client's would, while results
 * are often read straight from the database.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { stockProduct } from '../sale/sale-fixtures'
import { ensureProductCategory } from './categories'
import { productById } from './product-rows'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Id 0 asks for a new category and parent 0 for a main one. The answer is the id, so calls can be
 * nested to make a subcategory.
 */
const save = async (name: string, parent_id = 0, id = 0) =>
  (await shop.invoke('categories:save', { id, data: { name, parent_id } })).id
const remove = (ids: number[], replacementId = 0) => shop.invoke('categories:delete', { ids, replacementId })
/**
 * raw gives each row as a [name, sort_order] pair, which keeps the expected lists short.
 */
const live = () =>
  shop.db
    .prepare<[], [string, number]>("SELECT name, sort_order FROM categories WHERE deleted_at = '' ORDER BY sort_order")
    .raw()
    .all()
const placeOf = (id: number) => [productById(id)!.category, productById(id)!.subcategory]

test('a renamed category takes its products along, and the order stays alphabetical', async () => {
  const drinks = await save('  Bebidas   frias ')
  await save('Água')
  const juices = await save('Sucos', drinks)
  // The blanks around and inside the name are tidied. Main categories and subcategories share one
  // numbering in steps of ten, and "Água" comes first although its accented letter has a higher
  // code than "B".
  expect(live()).toEqual([
    ['Água', 10],
    ['Bebidas frias', 20],
    ['Sucos', 30],
  ])
  // Written in another case than the categories, to show that a rename still finds the product.
  const caju = stockProduct({ name: 'Caju', category: 'BEBIDAS FRIAS', subcategory: 'sucos' })
  const rename = (id: number, name: string, parent_id = 0) =>
    shop.invoke('categories:save', { id, data: { name, parent_id } })
  expect(await rename(juices, 'Néctar', drinks)).toMatchObject({
    renamedProducts: 1,
    row: { parent_name: 'Bebidas frias' },
  })
  expect(await rename(drinks, 'Bebidas')).toMatchObject({ renamedProducts: 1 })
  expect(await rename(drinks, 'BEBIDAS')).toMatchObject({ renamedProducts: 0 })
  // No other name, but the lists look for it letter by letter.
  expect(placeOf(caju)).toEqual(['BEBIDAS', 'Néctar'])

  await expect(save('x')).rejects.toThrow('pelo menos 2 caracteres')
  await expect(save('bebidas')).rejects.toThrow('Já existe uma categoria com este nome.')
  // "Sucos" is itself a subcategory, so it can't be a parent: there are two levels and no more.
  await expect(save('Polpa', juices)).rejects.toThrow('Escolha uma categoria principal ativa')
  // Without a third argument the parent is 0, which would turn the subcategory into a main
  // category.
  await expect(rename(juices, 'Néctar')).rejects.toThrow('não pode trocar entre principal e subcategoria')
})

test('what a form leaves out of a category stays as it was', async () => {
  // The zeros matter: they would be lost if the second save, which sends a name alone, filled the
  // gaps with defaults.
  const data = { name: 'Bebidas', description: 'Geladas', color: '#112233', kitchen_route: 0, active: 0 }
  const { id } = await shop.invoke('categories:save', { data })
  expect(await shop.invoke('categories:save', { id, data: { name: 'Sucos' } })).toMatchObject({
    row: { ...data, name: 'Sucos' },
  })
})

test('a deleted name can be used again', async () => {
  const old = await save('Frios')
  const other = await save('Queijos')
  await remove([old])
  // The same id comes back, so the deleted row is revived instead of a second one being made.
  expect(await save('frios')).toBe(old)
  await remove([old])
  // Saving under the id of a deleted category is refused, yet the next line shows that another
  // category may take its name.
  await expect(save('Frios', 0, old)).rejects.toThrow('Categoria não encontrada.')
  expect(await save('Frios', 0, other)).toBe(other)
  expect(live()).toEqual([['Frios', 10]])
})

test('deleting a category moves its products and never deletes one', async () => {
  const [drinks, food] = [await save('Bebidas'), await save('Comidas')]
  const juices = await save('Sucos', drinks)
  const caju = stockProduct({ name: 'Caju', category: 'Bebidas', subcategory: 'Sucos' })
  const wine = stockProduct({ name: 'Vinho', category: 'Bebidas' })
  await expect(remove([drinks])).rejects.toThrow('A categoria “Bebidas” possui 1 subcategoria(s).')
  await expect(remove([drinks], drinks)).rejects.toThrow('A categoria de destino não pode estar entre')
  // A replacement lifts the refusal over subcategories. Both products move, and the subcategory is
  // emptied because it belonged to the category they left.
  expect(await remove([drinks], food)).toMatchObject({ removed: 1, movedProducts: 2, replacement: 'Comidas' })
  expect([placeOf(caju), placeOf(wine)]).toEqual(Array(2).fill(['Comidas', '']))
  // Puts the product back into the subcategory by hand, so that deleting "Sucos" has something to
  // clear; the product's category stays.
  shop.db.exec("UPDATE products SET subcategory = 'Sucos' WHERE name = 'Caju'")
  await remove([juices])
  expect(placeOf(caju)).toEqual(['Comidas', ''])

  const change = (changes: object) => shop.invoke('categories:bulk-update', { ids: [food], changes })
  // An unusable colour is dropped, and then no change is left. In the next call the text '0' does
  // count as one.
  await expect(change({ color: 'azul' })).rejects.toThrow('Escolha pelo menos uma alteração')
  expect(await change({ active: '0' })).toMatchObject({ count: 1 })
})

test('a product’s category is found without accents, brought back or made', async () => {
  // Called directly on the database, without going through invoke.
  const find = (name: string) => ensureProductCategory(shop.db, name)
  const drinks = await save('Pão & Cia')
  await save('Doces', drinks)
  // Case, accents and doubled blanks don't matter, and the stored spelling is returned. A blank
  // name gives a blank, and an unknown one is created.
  expect([find('PAO  & cia'), find(' '), find('Frios')]).toEqual(['Pão & Cia', '', 'Frios'])
  expect(() => find('doces')).toThrow('Este nome já é uma subcategoria.')
  // Any text in deleted_at other than an empty one takes the category out of the live list;
  // finding the name again brings it back.
  shop.db.exec("UPDATE categories SET deleted_at = 'x' WHERE name = 'Frios'")
  expect(find('frios')).toBe('Frios')
  expect(live().map(([name]) => name)).toContain('Frios')
})

test('a product that an older import put into a subcategory takes a new price, and nobody can choose that place', async () => {
  await save('Sucos', await save('Bebidas'))
  // The fixture stores a subcategory's name as the main category, a state that saving refuses for
  // the second product.
  const id = stockProduct({ name: 'Caju', category: 'Sucos', price: 4 })
  const other = stockProduct({ name: 'Uva', category: 'Bebidas', price: 4 })
  // Both edits send category "Sucos". It passes for the product that already has it and fails for
  // the one that would move there from "Bebidas".
  const edit = (id: number, data: object) =>
    shop.invoke('products:save', { id, data: { category: 'Sucos', ensure_category: true, ...data } })
  await edit(id, { price: 5 })
  expect(productById(id)).toMatchObject({ category: 'Sucos', price: 5 })
  await expect(edit(other, {})).rejects.toThrow('Este nome já é uma subcategoria.')
})
