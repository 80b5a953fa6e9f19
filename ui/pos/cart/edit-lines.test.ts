import { expect, test, vi } from 'vitest'
import { hasRequestId, requestIdOf } from '../request-ids'
import { pos, setCart } from '../state'
import { removeCartItem } from './edit-lines'

vi.stubGlobal('document', { getElementById: () => null, querySelector: () => null, activeElement: null })

test('an emptied tab sells anew: its next sale is not taken for one whose storing was never confirmed', () => {
  const line = (id: number) => ({ id, line_key: String(id), name: 'Arroz', quantity: 1, price: 5 })
  setCart([line(1), line(2)])
  const { activeTabId } = pos()
  requestIdOf(activeTabId)
  removeCartItem(pos().draft.cart[0])
  expect(hasRequestId(activeTabId)).toBe(true)
  removeCartItem(pos().draft.cart[0])
  expect(pos().draft.cart).toEqual([])
  expect(hasRequestId(activeTabId)).toBe(false)
})
