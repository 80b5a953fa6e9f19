/*
 * Checks that a resend with equal figures keeps its id, while changed figures or a finished entry
 * get another.
 */
import { expect, test } from 'vitest'
import { batchRequests } from './batch-requests'

test('an entry that is sent again is the same entry until it was received', () => {
  const idOf = batchRequests()
  const ten = idOf({ quantity: 10 })
  expect(idOf({ quantity: 10 })).toBe(ten)
  const twelve = idOf({ quantity: 12 })
  expect(twelve).not.toBe(ten)
  idOf.done()
  expect(idOf({ quantity: 12 })).not.toBe(twelve)
})
