/*
 * Checks the written questions from the request down to the rows, against one small shop that is
 * set up once and shared by the tests. The expected numbers follow from its few sales, a return
 * and two stock corrections. Since the tests share the database, whatever one of them changes it
 * has to put back before the next. The last table holds the requests that must be refused, with
 * their messages.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ReportRequest } from '../../../../common/reports/request'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { knownCustomer, sell, takeBack } from '../../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../../sale/sale-fixtures'
import { runReport } from '../run'

/*
 * Sold on the 31st of July at eleven: two cookers to Ana, of which one comes back. Rice was last sold on the 1st of June,
 * beans never, and of the stove oil nothing is left.
 */
let shop: Shop
let cooker: number
beforeAll(async () => {
  // 14:00 in UTC is eleven by the shop's clock, three hours behind; the cases with hours rest on
  // this.
  shop = await openTill({ at: '2026-07-31T14:00:00Z' })
  // From this day to the 31st of July are 202 days, which is what the beans must show as never
  // sold.
  const created_at = '2026-01-10T12:00:00.000Z'
  cooker = stockProduct({ name: 'Fogão', price: 50, created_at })
  const rice = stockProduct({ name: 'Arroz', created_at })
  stockProduct({ name: 'Feijão', created_at })
  stockProduct({ name: 'Óleo', stock: 0, created_at })
  // Without a day of creation and without a sale nobody can say how long it has lain, so the
  // dormant answers leave it out, though the least sold include it.
  stockProduct({ name: 'Sal, sem data', created_at: '' })
  const { id } = await sell(shop, { items: [{ id: cooker, quantity: 2 }], customerId: knownCustomer('Ana') }, 100)
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: id, pin: ritaPin })).items
  // One of two comes back, so 1 piece and 50 in money are left of a sale of 100.
  await takeBack(shop, id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  // Sold like the other and then moved to June by its business date, so it counts for the dormant
  // products but not for the 31st of July.
  const old = await sell(shop, { items: [{ id: rice, quantity: 1 }] }, 10)
  // By the shop's clock the first of these corrections was made on the evening before.
  shop.db.exec(`UPDATE sales SET business_date = '2026-06-01' WHERE id = ${old.id};
    INSERT INTO stock_adjustments (product_id, quantity, reason, created_at)
      VALUES (${cooker}, 1, 'Antes', '2026-07-31T02:30:00.000Z'), (${cooker}, 1, 'Achado', '2026-08-01T02:30:00.000Z');
    INSERT INTO suppliers (id, name, created_at, updated_at) VALUES (7, 'Sol', '', '');
    UPDATE products SET supplier_id = 7 WHERE name IN ('Fogão', 'Óleo')`)
})
afterAll(() => shop.close())

/**
 * Each question is about the 31st of July unless the request brings other dates, as it is spread
 * last.
 */
const ask = (type: string, request: ReportRequest = {}) =>
  runReport({ type, dateFrom: '2026-07-31', dateTo: '2026-07-31', ...request })

// The hours include both ends, to the minute: 11:00 to 11:00 finds the sale and 11:01 doesn't. The
// rice lies exactly 60 days from the 1st of June, so it is listed at 60 and gone at 61. Oil is
// missing there because none is in stock.
test.each<[string, ReportRequest, object[]]>([
  ['smart_sales', { hourFrom: '11:00', hourTo: '11:00' }, [{ customer_name: 'Ana', total: 50 }]],
  ['smart_sales', { hourFrom: '11:01', hourTo: '23:59' }, []],
  ['smart_sales', { operatorNames: ['Ninguém'] }, []],
  ['smart_customers', {}, [{ name: 'Ana', purchases: 1, total: 50, average: 50 }]],
  ['smart_best', {}, [{ name: 'Fogão', quantity: 1, revenue: 50, sales_count: 1 }]],
  [
    'smart_least',
    {},
    [
      { name: 'Arroz' },
      { name: 'Feijão' },
      { name: 'Óleo' },
      { name: 'Sal, sem data' },
      { name: 'Fogão', quantity: 1 },
    ],
  ],
  [
    'smart_supplier',
    { entityId: 7 },
    [
      { name: 'Fogão', supplier: 'Sol', quantity: 1 },
      { name: 'Óleo', quantity: 0 },
    ],
  ],
  [
    'smart_dormant',
    { days: 60 },
    [
      { name: 'Feijão', days_without: 202, sale_history: 'Nunca vendido nesta base' },
      { name: 'Arroz', days_without: 60, last_sale: '2026-06-01', sale_history: 'Última venda registrada' },
    ],
  ],
  ['smart_dormant', { days: 61 }, [{ name: 'Feijão' }]],
  ['smart_employees', { active: 'inactive' }, []],
])('%s %j', (type, request, rows) => {
  const result = ask(type, request)
  // Rows may have more fields than are named here, but their number and order must agree.
  expect(result.rows).toMatchObject(rows)
  expect(result.summary[0]).toMatchObject({ label: 'Registros', value: rows.length })
})

// The corrections are stored in UTC: 02:30 on the 1st of August is 23:30 on the 31st of July and
// belongs to the day, while 02:30 on the 31st is still the 30th.
test('a product tells its sales and its corrections, by the days and hours of the shop', () => {
  // Taken out of the catalog, the product must still tell its history.
  shop.db.prepare('UPDATE products SET active = 0 WHERE id = ?').run(cooker)
  const sectionsOf = (request: ReportRequest) =>
    ask('smart_product', { entityId: cooker, ...request }).sections!.map(({ rows }) => rows)
  const found = [expect.objectContaining({ reason: 'Achado' })]
  const returned = expect.objectContaining({ quantity: 1 })
  expect(sectionsOf({})[0]).toEqual([expect.objectContaining({ customer_name: 'Ana', quantity: 1, total: 50 })])
  expect(sectionsOf({})[1]).toEqual([...found, returned])
  // Late in the evening only the second correction remains: the sale was made at eleven.
  expect(sectionsOf({ hourFrom: '23:00', hourTo: '23:59' })).toEqual([[], found])
  // The next test counts the active products and needs the cooker among them.
  shop.db.prepare('UPDATE products SET active = 1 WHERE id = ?').run(cooker)
})

// The temporary table hides the real one, because SQLite looks up a bare name among temporary
// tables first. The five products of the shop and 30,000 more make 30,005.
test('of a large catalog, what sells least is listed as far as a list goes, and says so', () => {
  // Without all the other indexes such a catalog is there at once.
  shop.db.exec(`CREATE TEMP TABLE products AS SELECT * FROM main.products;
    CREATE INDEX temp.products_by_id ON products (id);
    WITH RECURSIVE many(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM many WHERE n < 30000)
      INSERT INTO temp.products (id, name, active) SELECT 1000 + n, 'Parafuso', 1 FROM many`)
  const { rows, selectedFilters } = ask('smart_least')
  // From here on the bare name means the shop's own table again.
  shop.db.exec('DROP TABLE temp.products')
  expect(rows).toHaveLength(30_000)
  // The cooker is the only one sold in the period, so it stands last and falls to the cut.
  expect(rows.some(({ name }) => name === 'Fogão')).toBe(false)
  expect(selectedFilters!.at(-1)!.value).toMatch(/^30\.000 de 30\.005 produtos/)
})

const night = 'das 22:00 às 23:59 e, no dia seguinte, das 00:00 às 02:00'
// The expected text need only be a part of the message, so some cases give just its end.
test.each<[string, ReportRequest, string]>([
  ['smart_weather', {}, 'Relatório não reconhecido.'],
  ['smart_sales', { dateFrom: '2025-02-30' }, 'Período inválido.'],
  ['smart_sales', { dateTo: '2026-07-30' }, 'Período inválido.'],
  ['smart_sales', { hourFrom: '18:00' }, 'Horário inválido.'],
  ['smart_sales', { hourFrom: '10:00', hourTo: '25:00' }, 'Horário inválido.'],
  ['smart_sales', { hourFrom: '22:00', hourTo: '02:00' }, night],
  ['smart_employees', { hourFrom: '10:00', hourTo: '11:00' }, 'mostra a situação atual, sem horário.'],
  ['smart_dormant', { days: 4000 }, 'Informe entre 1 e 3650 dias sem venda.'],
  ['smart_dormant', { days: 30, hourFrom: '10:00', hourTo: '11:00' }, 'Produtos sem venda consideram dias completos.'],
  ['smart_product', {}, 'Selecione o cadastro antes de consultar.'],
  ['smart_supplier', { entityId: 99 }, 'Cadastro não encontrado. Atualize a seleção.'],
])('%s %j is refused', (type, request, message) => {
  expect(() => ask(type, request)).toThrow(message)
})
