/*
 * Checks what `notifications:important` answers for rows written straight into the tables. Each
 * test logs somebody in, inserts records and compares the whole feed, so one notice too many fails
 * as well as one too few. Rita sees the money matters and Juliana does not, which is how the tests
 * tell rights from missing data.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { setSetting } from '../frame/settings'

let shop: Shop
afterEach(() => shop.close())

/**
 * The feed looks seven days ahead, so from this moment its last day is 17 March.
 */
const at = '2026-03-10T12:00:00.000Z'

/**
 * The keys become column names as they stand; the values are bound by name.
 */
function insert(table: string, row: Record<string, unknown>) {
  const columns = Object.keys(row)
  shop.db.prepare(`INSERT INTO ${table} (${columns}) VALUES (${columns.map(column => `@${column}`)})`).run(row)
}

const closing = (difference: number, review_status = 'pending_review') =>
  insert('cash_sessions', {
    operator_name: 'Juliana',
    status: 'closed',
    opened_at: at,
    closed_at: at,
    expected_amount: 100,
    closing_amount: 100 + difference,
    difference,
    review_status,
  })
/**
 * The due date doubles as description, so the first part of a message tells which bill it is.
 */
const bill = (due_date: string, status = 'open') =>
  insert('accounts', {
    type: 'payable',
    description: due_date,
    amount: 10,
    due_date,
    status,
    created_at: at,
    updated_at: at,
  })
const product = (name: string, stock: number, more = {}) =>
  insert('products', { name, stock, price: 1, created_at: at, updated_at: at, ...more })

const feed = async () => (await shop.invoke('notifications:important')).rows

// The last row is half a cent short: too little to count as missing money.
test.each([
  [-0.01, 'error', 'Dinheiro faltando no caixa', / • FALTA R\$\s0,01$/],
  [0.5, 'warning', 'Sobra de dinheiro no caixa', / • SOBRA R\$\s0,50$/],
  [-0.005, 'warning', 'Fechamento aguardando conferência', / • valor confere$/],
])('a closing that differs by %s', async (difference, type, title, message) => {
  shop = await openShop({ at, login: ritaPin })
  closing(difference)
  closing(5, 'reviewed')
  expect(await feed()).toEqual([expect.objectContaining({ type, title, message: expect.stringMatching(message) })])
  shop.login(julianaPin)
  expect(await feed()).toEqual([])
})

test('bills of the next seven days, and goods that run out', async () => {
  shop = await openShop({ at, login: ritaPin })
  // One day overdue, the last day of the horizon, and one day past it: the third must stay out.
  for (const due of ['2026-03-09', '2026-03-17', '2026-03-18']) bill(due)
  bill('2026-03-10', 'paid')
  product('Arroz', 3)
  // Four is listed here because of its own minimum of 5; Milho has the same stock without one and
  // stays out.
  product('Feijão', 4, { min_stock: 5 })
  product('Milho', 4)
  product('Corte', 0, { product_type: 'service' })
  product('Cesta', 0, { recipe_enabled: 1, recipe_items_json: '[{"id":3,"quantity":1}]' })
  const rows = await feed()
  // All rows carry the same time, so the order of the sources shows: bills first, then stock from
  // the lowest up.
  expect(rows.map(({ type, message }) => [type, message.split(' • ')[0]])).toEqual([
    ['error', '2026-03-09'],
    ['warning', '2026-03-17'],
    ['warning', 'Arroz'],
    ['warning', 'Feijão'],
  ])
  shop.login(julianaPin)
  expect((await feed()).map(({ category }) => category)).toEqual(['stock', 'stock'])

  shop.login(ritaPin)
  setSetting('notification_payable_enabled', '0')
  setSetting('notification_stock_enabled', '0')
  expect(await feed()).toEqual([])
})

test('a goal that was reached stands among the reminders', async () => {
  shop = await openShop({ at, login: ritaPin })
  insert('vendors', { id: 7, name: 'Carla', goal_amount: 100, created_at: at, updated_at: at })
  // Sales of 120 against a goal of 100.
  const sale = { subtotal: 120, total: 120, payment_method: 'cash', created_at: at, business_date: '2026-03-10' }
  insert('sales', { number: '1', vendor_id: 7, status: 'completed', ...sale })
  expect(await feed()).toEqual([
    expect.objectContaining({ id: 'goal-2026-03-vendor:7', category: 'reminder', read: true }),
  ])
  setSetting('notification_reminders_enabled', '0')
  expect(await feed()).toEqual([])
})
