import { expect, test } from 'vitest'
import { inTurns } from '../../frame/turns'
import { readCustomers } from './row'

test('where others write decimal commas, a point parts thousands in a text and never in a number', async () => {
  const owed = ['29,90', '1.250', 12.625]
  const rows = owed.map((cell, at) => ({ row: at + 2, cells: ['Ana', cell] }))
  const read = await inTurns(readCustomers({ keys: ['nome', 'divida'], rows }))
  expect(read.rows.map(({ debt }) => debt?.amount)).toEqual([29.9, 1250, 12.63])
})
