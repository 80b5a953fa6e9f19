/*
 * Checks the rules for rows that don't need the form: which rows are sent and in what unit, what
 * refuses an invoice, and what survives closing. The kept rows are shared by the whole module, so
 * the last test empties them itself before it looks at the fresh start.
 */
import { expect, test } from 'vitest'
import { keepRows, keptRows, newRow, refusedRow, sentLines, withGoods } from './rows'

const rice = {
  productId: 7,
  variantId: 0,
  name: 'Arroz 5 kg',
  code: '7',
  barcode: '',
  stock: 3,
  unit: 'KG',
  cost: 20,
  product: { id: 7 },
}

test('what is sent counts as the goods do, or as the paper does', () => {
  // This row has no unit of its own, so it takes 'KG' from the goods in both modes.
  const typed = withGoods(newRow({ unitCost: 21.4 }), rice)
  const read = withGoods(newRow({ unit: 'FD', quantity: 2 }), rice)
  const loose = newRow({ description: ' Sacolas ', unit: 'PCT' })
  const rows = [typed, newRow(), read, loose]
  const told = (fromPhotos: boolean) =>
    sentLines(rows, fromPhotos).map(({ description, unit, updateStock }) => [description, unit, updateStock])
  // Four rows give three lines, as the untouched one drops out. The bags lose their spaces, and
  // their stock flag turns false because no product is linked.
  expect(told(false)).toEqual([
    ['Arroz 5 kg', 'KG', true],
    ['Arroz 5 kg', 'KG', true],
    ['Sacolas', 'PCT', false],
  ])
  // Only the middle row has both units, so only its unit changes with the mode.
  expect(told(true).map(([, unit]) => unit)).toEqual(['KG', 'FD', 'PCT'])
})

test('a line that has begun is never left out in silence', () => {
  // A cost without a name and a name without a quantity both count as begun.
  const [nameless, none] = [newRow({ unitCost: 5 }), newRow({ description: 'Sacolas', quantity: 0 })]
  expect(refusedRow([newRow(), nameless])?.field).toBe(`[data-variant="${nameless.key}"] [name="description"]`)
  expect(refusedRow([none])?.message).toBe('Informe a quantidade de Sacolas.')
  expect(refusedRow([newRow()])).toBeUndefined()
})

test('the lines of a closed form return, an empty one does not', () => {
  const sacks = newRow({ description: 'Sacolas' })
  keepRows([sacks, newRow()])
  expect(keptRows()).toEqual([sacks])
  // Only the description is compared, because the fresh row gets a new key.
  keepRows([])
  expect(keptRows()).toMatchObject([{ description: '' }])
})
