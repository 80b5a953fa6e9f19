/*
 * Runs three returns over two business days, cancels one, and checks the figures of the board and
 * the filters of the list. The shop's day differs from the stored UTC date, which the chosen hours
 * bring out.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { knownCustomer } from '../money/money-fixtures'
import type { ReturnFilter, ReturnLineRequest } from './types'

let shop: Shop
let ana: number
beforeEach(async () => {
  shop = await openTill({ at: '2026-07-31T15:00:00.000Z' })
  ana = knownCustomer('Ana')
})
afterEach(() => shop.close())

const pin = ritaPin
const bringBack = async (customerId: number, notes: string, items: ReturnLineRequest[]) =>
  (await shop.invoke('returns:create', { customerId, notes, items, pin })).detail.id!

test('the board counts the day, the lists hold what was asked for', async () => {
  const [milk, bread] = [stockProduct({ name: 'Leite', cost: 2 }), stockProduct({ name: 'Pão', cost: 1 })]
  // Ten in the evening: in the stored moment it is the next day.
  shop.clock.set('2026-08-01T01:00:00.000Z')
  // Belongs to July 31 in the shop, so today's loss leaves it out, yet its 1.5 in quarantine still
  // count because they wait from any day.
  const first = await bringBack(ana, 'azedo', [
    { productId: milk, quantity: 2, destination: 'loss' },
    { productId: bread, quantity: 1.5, destination: 'quarantine' },
  ])
  shop.clock.set('2026-08-01T15:00:00.000Z')
  const second = await bringBack(ana, '', [{ productId: milk, quantity: 3, destination: 'quarantine' }])
  const third = await bringBack(knownCustomer('Bia'), 'errado', [
    { productId: bread, quantity: 1 },
    { productId: bread, quantity: 2, destination: 'loss' },
  ])
  // Takes the second return out of the figures, but not out of the history.
  await shop.invoke('returns:cancel', { returnId: second, reason: 'Engano', pin })

  const board = await shop.invoke('returns:dashboard', { pin, customerId: ana })
  // Today holds just Bia's return: 1 + 2 = 3 pieces, 2 of them lost at a cost of 1. The customer
  // filter narrows the lists, not the figures. Three records and one cancellation make 4 in the
  // outbox.
  expect(board).toMatchObject({
    businessDate: '2026-08-01',
    returnedTodayCount: 1,
    returnedTodayQuantity: 3,
    lossTodayCost: 2,
    lossTodayQuantity: 2,
    quarantineCount: 1,
    quarantineQuantity: 1.5,
    outboxPending: 4,
    pending: [],
    history: [
      { id: second, status: 'cancelled', items: [{ product_name: 'Leite' }] },
      { id: first, item_count: 2, product_names: 'Leite, Pão', items: [{}, {}], financial: null },
    ],
  })

  // A limit of 0 means no limit, an underscore matches any character, an overlong search finds
  // nothing instead of failing, and a date in another format is ignored.
  const filters: [ReturnFilter, number[]][] = [
    [{}, [third, second, first]],
    [{ limit: 1 }, [third]],
    [{ limit: 0 }, [third, second, first]],
    [{ status: 'active' }, [third, first]],
    [{ search: 'LEITE' }, [second, first]],
    [{ search: 'errado' }, [third]],
    [{ search: 'a_edo' }, [first]],
    [{ search: 'x'.repeat(100_000) }, []],
    [{ dateFrom: '2026-08-01' }, [third, second]],
    [{ dateTo: '2026-07-31' }, [first]],
    [{ dateFrom: '1/8/2026' }, [third, second, first]],
  ]
  for (const [filter, ids] of filters)
    expect((await shop.invoke('returns:list', { pin, ...filter })).map(({ id }) => id)).toEqual(ids)
})
