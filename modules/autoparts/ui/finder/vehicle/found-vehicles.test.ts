import { expect, test } from 'vitest'
import type { ListedVehicle } from '../../../main/records'
import { foundVehicles } from './found-vehicles'

test('a car is shown once, as its owner has it, and its model stays beside it', () => {
  const own = { id: 5, customer_id: 2, plate: 'RST4E27' }
  const uno = { id: 12, source: 'fipe', source_year_id: '2014-1' } as ListedVehicle
  const found = foundVehicles({
    saved: [own],
    plate: { ...own, lookup_source: 'customer_history' },
    catalog: [uno, uno],
  })
  expect(found.map(({ key, kind }) => [key, kind])).toEqual([
    ['customer:5', 'saved'],
    ['catalog:12', 'catalog'],
  ])
})
