/*
 * Checks what the screen tells about an order: its time, the change to take along, its method and
 * the load for a driver. The time tests depend on a fixed moment and on the shop's zone, which is
 * global and therefore reset after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { setShopZone } from '../../../../ui/shell/words/shop-clock'
import { changeOf, loadOf, methodCodeOf, type Order, timeOf } from './order'

afterEach(() => setShopZone(undefined))

/**
 * In Manaus, four hours behind UTC, this is 14:00.
 */
const now = Date.parse('2026-03-14T18:00:00Z')
/**
 * An open, unpaid order of 115 with 150 to be changed, unless `more` says otherwise; it is spread
 * last and wins.
 */
const order = (more: object) =>
  ({
    ...{ status: 'waiting', created_at: '2026-03-14T17:30:00.000Z', scheduled_at: '' },
    ...{ sale_id: null, payment_state: 'pending', total_cents: 11_500, change_for_cents: 15_000 },
    ...more,
  }) as Order

// An empty or past hour counts as waiting: the first case runs from 17:30, when the order was
// made, the fourth from the 17:50 it was wanted at.
test.each([
  ['it waits', {}, '30 min'],
  ['it is wanted later, by the clock of the shop', { scheduled_at: '2026-03-14T19:00:00.000Z' }, '15:00'],
  ['it is wanted tomorrow', { scheduled_at: '2026-03-15T19:00:00.000Z' }, '15/03'],
  ['its hour has passed', { scheduled_at: '2026-03-14T17:50:00.000Z' }, '10 min'],
  ['it is on the road', { status: 'in_transit', dispatched_at: '2026-03-14T17:59:00.000Z' }, '1 min'],
  ['it is there', { status: 'delivered', delivered_at: '2026-03-14T17:05:00.000Z' }, '13:05'],
])('when %s', (_, more, text) => {
  setShopZone('America/Manaus')
  expect(timeOf(order(more), now)).toBe(text)
})

// 15000 - 11500 leaves 3500. With nothing to be changed the difference is negative and becomes 0;
// a sold or cancelled order has nothing due, so it needs no change.
test.each([
  [{}, 3500],
  [{ change_for_cents: 0 }, 0],
  [{ sale_id: 4 }, 0],
  [{ status: 'cancelled' }, 0],
])('the driver takes change along: %j', (more, cents) => expect(changeOf(order(more))).toBe(cents))

test('a way of paying that was switched off since gives way to the one that the field shows', () => {
  const methods = ['cash', 'debit_manual'].map(code => ({ code, name: '', kind: '', provider: '' }))
  expect(methodCodeOf(order({ method_code: 'debit_manual' }), methods)).toBe('debit_manual')
  expect(methodCodeOf(order({ method_code: 'pix_manual' }), methods)).toBe('cash')
})

// Gas adds up to 2 + 2 over both orders and comes first because it was met first.
test('what is to be loaded is counted over all orders', () => {
  const items = (...names: string[]) => ({ items: names.map(name => ({ name, variant_name: '', quantity: 2 })) })
  expect(loadOf([order(items('Gás', 'Água')), order(items('Gás'))])).toBe('4 × Gás • 2 × Água')
})
