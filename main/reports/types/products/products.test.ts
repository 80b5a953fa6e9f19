/*
 * Runs the product reports through their channels, as Rita, on a shop that all tests share. Later
 * tests add products and sales to it, so their order matters: the category test expects a single
 * product without a category, and the tests after it stock more of them. Whoever logs Juliana in
 * has to log Rita in again before asking for a report.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ProductsSoldRequest } from '../../../../common/reports/products-sold'
import { julianaPin, ritaPin, type Shop } from '../../../../tests/shop'
import { sell } from '../../../returns/money/money-fixtures'
import { openTill, stockProduct, stockVariant } from '../../../sale/sale-fixtures'

/** Sold at eleven: three shirts in size P, one in a size that nobody described, and two coffees with 10 % on top. */
let shop: Shop
beforeAll(async () => {
  shop = await openTill({ at: '2026-07-31T14:00:00Z' })
  // The blanks around the category are there to be trimmed: the report is expected to say
  // "Roupas".
  const shirt = stockProduct({ name: 'Camisa', category: ' Roupas ', price: 50, cost: 20 })
  const size = (name: string, attributes_json: string) =>
    stockVariant({ product_id: shirt, name, price: 50, cost: 20, attributes_json })
  // The second size has broken JSON for its attributes, so its piece must show up under "Sem
  // tamanho" and not make the query fail.
  const [small, other] = [size('P', '{"size":"P","color":"Azul"}'), size('?', '{')]
  const items = [
    { id: shirt, variant_id: small, quantity: 3 },
    { id: shirt, variant_id: other, quantity: 1 },
  ]
  await sell(shop, { items }, 200)
  const coffee = stockProduct({ name: 'Café', price: 10, cost: 4 })
  const { id } = await sell(shop, { items: [{ id: coffee, quantity: 2 }] }, 20)
  // Stores the coffees as sold with the surcharge: 22 in all, 11 each. The reports are expected to
  // take it off again, 22 / 1.1 = 20.
  shop.db.exec(`UPDATE sales SET surcharge_percent = 10 WHERE id = ${id};
    UPDATE sale_items SET total = 22, unit_price = 11 WHERE sale_id = ${id}`)
  shop.login(ritaPin)
})
afterAll(() => shop.close())

const ask = (request: ProductsSoldRequest = {}) => shop.invoke('reports:products-sold', request)

// Rows are name, quantity and revenue. Four shirts at 50 make 200, of which the three in size P
// make 150. The search for "%" must find nothing, as it is a plain character there and no
// wildcard. The sale at 11:00 lies just before an hourFrom of 11:01.
test.each<[ProductsSoldRequest, unknown[][]]>([
  [
    {},
    [
      ['Camisa', 4, 200],
      ['Café', 2, 20],
    ],
  ],
  [
    { groupBy: 'category' },
    [
      ['Roupas', 4, 200],
      ['Sem categoria', 2, 20],
    ],
  ],
  [
    { groupBy: 'size', categories: ['ROUPAS'] },
    [
      ['P', 3, 150],
      ['Sem tamanho', 1, 50],
    ],
  ],
  [{ groupBy: 'hour', colors: ['Azul'] }, [['Produtos vendidos por hora', 3, 150]]],
  [{ search: 'CAFE' }, [['Café', 2, 20]]],
  [{ search: '%' }, []],
  [{ dateFrom: '0002-01-01', dateTo: '9999-12-31', search: 'cafe' }, [['Café', 2, 20]]],
  [{ hourFrom: '11:01', hourTo: '25:00' }, []],
  [{ dateTo: '2026-07-30' }, []],
  [{ operatorNames: ['Ninguém'] }, []],
])('%j', async (request, rows) => {
  const answer = await ask(request)
  expect(answer.rows.map(row => [row.product_name, row.quantity, row.revenue])).toEqual(rows)
})

test('the sums cover all pages, and nonsense is a page, too', async () => {
  // Page 99 falls back to the only page, and a page size of 5 is raised to 10.
  const last = await ask({ page: 99, pageSize: 5, requestId: 'a' })
  expect(last).toMatchObject({ page: 1, pages: 1, pageSize: 10, from: 1, to: 2, requestId: 'a' })
  // Revenue is 200 + 20 and cost is 4 × 20 + 2 × 4 = 88. That leaves 132, which is 60 % of 220.
  expect(last.totals).toMatchObject({ quantity: 6, revenue: 220, cost: 88, gross_profit: 132, margin_percent: 60 })
  expect(await ask({ search: 'nada' })).toMatchObject({ page: 1, pages: 1, from: 0, to: 0, total: 0, rows: [] })
  shop.login(julianaPin)
  await expect(ask()).rejects.toThrow('Somente administrador ou gerente pode abrir os relatórios de produtos.')
  shop.login(ritaPin)
})

test('categories with how many products are in them, and what products name besides', async () => {
  shop.db.exec(`DELETE FROM categories;
    INSERT INTO categories (id, name, parent_id, created_at, updated_at)
      VALUES (1, 'ROUPAS', NULL, '', ''), (2, 'Verão', 1, '', ''), (3, 'Água', NULL, '', '');
    INSERT INTO products (name, category, subcategory, created_at, updated_at)
      VALUES ('Short', 'Roupas', 'Verão', '', ''), ('Fonte', 'Agua', '', '', ''), ('Pão', 'Padaria', '', '', '')`)
  // "ROUPAS" counts the shirt and the new Short, its subcategory only the Short. Água comes first
  // because sorting ignores the accent.
  const rows = await shop.invoke('reports:product-categories')
  expect(rows.map(({ id, products }) => [id, products])).toEqual([
    [3, 0],
    [1, 2],
    [2, 1],
    ['legacy-Padaria', 1],
    ['legacy-Sem categoria', 1],
  ])
})

test('of what brought the same, more pieces come first', async () => {
  const [dear, cheap] = [stockProduct({ name: 'Igual 1', price: 10 }), stockProduct({ name: 'Igual 2', price: 7.5 })]
  shop.login(julianaPin)
  await sell(shop, { items: [{ id: dear, quantity: 3 }] }, 30)
  // Two sales of two pieces at 7.5 bring 30, just like three pieces at 10, so only the quantity
  // can decide the order.
  for (const id of [cheap, cheap]) await sell(shop, { items: [{ id, quantity: 2 }] }, 15)
  shop.login(ritaPin)
  const { rows } = await ask({ search: 'igual' })
  expect(rows.map(row => row.quantity)).toEqual([4, 3])
})

test('each page says what brought most on all of them', async () => {
  for (let at = 0; at < 10; at++) {
    shop.login(julianaPin)
    await sell(shop, { items: [{ id: stockProduct({ name: `Clipe ${at}`, price: 1 }), quantity: 1 }] }, 1)
  }
  shop.login(ritaPin)
  // The second page begins after ten groups and holds only clips, while the shirt from the first
  // page still leads the greatest.
  const { rows, greatest } = await ask({ page: 2, pageSize: 10 })
  expect(rows[0]!.revenue).toBe(1)
  expect(greatest[0]).toMatchObject({ product_name: 'Camisa', revenue: 200 })
})
