/*
 * Tries the helpers of the draft on lines made from one product that comes in boxes of 12:
 * counting, filling in shared data and searching for a refused line.
 */
import { expect, test } from 'vitest'
import { offersOf } from '../../sales/actions/goods/lines'
import {
  arrivedLine,
  asEntries,
  newDelivery,
  oneMore,
  quantityOf,
  refusedLine,
  supplierOf,
  withDelivery,
} from './draft'

const [juice] = offersOf({
  id: 7,
  name: 'Suco',
  cost: 3,
  supplier_id: 4,
  ...{ fraction_sale_enabled: 1, package_quantity: 12, package_unit: 'UN', sale_package_unit: 'CX' },
})

const suppliers = new Map([[4, 'Atacadão']])

test('what comes in boxes is counted in boxes and loose', () => {
  const line = arrivedLine(juice!, newDelivery(), suppliers)
  // One box is 12, one more read makes 24, and two boxes with 5 loose are 2 × 12 + 5 = 29.
  expect([quantityOf(line), quantityOf(oneMore(line)), quantityOf({ ...line, boxes: 2, loose: 5 })]).toEqual([
    12, 24, 29,
  ])
})

// The typed name is trimmed and displaces supplier 4, while a blank lot and an empty date leave
// the line's own.
test('what is filled in for all changes what it says, and nothing else', () => {
  const line = { ...arrivedLine(juice!, newDelivery(), suppliers), lotCode: 'L1', expirationDate: '2026-05-01' }
  expect(supplierOf(line)).toBe('Atacadão')
  const all = { ...newDelivery(), newSupplier: ' Zé ', lotCode: ' ', purchaseDate: '' }
  expect(asEntries([withDelivery(line, newDelivery()), withDelivery(line, all)])).toMatchObject([
    { supplierId: 4, supplierName: '', lotCode: 'L1', expirationDate: '2026-05-01' },
    { supplierId: null, supplierName: 'Zé', lotCode: 'L1', purchaseDate: line.purchaseDate },
  ])
})

test('of a long delivery the one line that is refused is found', async () => {
  const lines = Array.from({ length: 30 }, (_, at) => ({
    ...arrivedLine(juice!, newDelivery(), suppliers),
    key: String(at),
  }))
  // First, middle and last. For 17 the search narrows from 30 lines to 15–29, 15–21, 15–17, 16–17
  // and then 17.
  for (const wrong of ['0', '17', '29'])
    expect((await refusedLine(lines, async some => some.some(({ key }) => key === wrong)))?.key).toBe(wrong)
  expect(await refusedLine(lines, async () => false)).toBeUndefined()
})
