/*
 * Plays one busy day in a shop and then checks the summaries of many reports against it. The day
 * is built once and the tests only read it, so they don't depend on each other. Since the reports
 * share the same sales, their differing sums show what each one counts: returns, cancellations,
 * credit, expenses and the turn of the day. The shop's clock runs three hours behind the stored
 * UTC times.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { applyPackageSaleMode } from '../../../common/pricing/fractions'
import { allSales, paidAtOnce } from '../../../common/reports/holds'
import type { ReportRequest } from '../../../common/reports/request'
import type { ReportResult } from '../../../common/reports/result'
import { ritaPin, type Shop } from '../../../tests/shop'
import { decorateProductRow } from '../../catalog/decorate'
import { productById } from '../../catalog/product-rows'
import { knownCustomer, pix, sell, takeBack } from '../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel, sellOnCredit, sellTwo } from '../../sales-history/cancel/cancel-fixtures'

/*
 * One day of a small shop: a box of juice (27), two cookers that came back, two of which one came back (50 left), two
 * that were cancelled, two on credit (100, of which 20 at once). Juliana takes 30 out and closes at half past ten at
 * night, when it is tomorrow already by the stored time. Then Rita sells juice: 6 before midnight, 3 after it.
 */
let shop: Shop
beforeAll(async () => {
  shop = await openTill({ at: '2026-07-31T14:00:00Z' })
  const sizes = { fraction_sale_enabled: 1, package_quantity: 12, sale_package_price: 27, sale_unit_price: 3 }
  const juice = stockProduct({ name: 'Suco', cost: 1, price: 3, ...sizes })
  // Puts the juice into package mode, so that one piece is the box for 27 and not a single juice
  // for 3.
  const box = applyPackageSaleMode(decorateProductRow(productById(juice)!), 'package')
  await sell(shop, { items: [{ ...box, quantity: 1 }] }, 27)
  const customerId = knownCustomer('Bia')
  // The first pair comes back whole, of the second only one piece, which leaves 50 of its 100.
  for (const quantity of [2, 1]) {
    const { id } = await sellTwo(shop, { customerId })
    // A return names the line of the sale and not the product, so the line's id has to be read
    // first.
    const [line] = (await shop.invoke('returns:sale-detail', { saleId: id, pin: ritaPin })).items
    await takeBack(shop, id, { items: [{ saleItemId: line!.id!, quantity }] })
  }
  await cancel(shop, (await sellTwo(shop)).id)
  await sellOnCredit(shop)

  // This is 22:30 on July 31 in the shop, though the stored date is August 1. The withdrawal must
  // therefore show up under July 31 and not under the next day.
  shop.clock.set('2026-08-01T01:30:00Z')
  await shop.invoke('cash:movement', {
    ...{ type: 'withdrawal', amount: 30, note: 'Pão', authorizationPin: ritaPin },
    ...{ purposeCode: 'supplier_payment', counterpartyName: 'Padaria Sol' },
  })
  await shop.invoke('cash:close', { closingAmount: 210, authorizationPin: ritaPin })
  shop.login(ritaPin)
  await shop.invoke('cash:open', { openingAmount: 50 })
  // Still before midnight, so these 6 belong to July 31 but to Rita's newly opened till.
  await sell(shop, { items: [{ id: juice, quantity: 2 }], payments: [pix(6)] }, 6)
  // The 10 are what separates the profit of 157 from the 147 after expenses.
  await shop.invoke('costs:save', { title: 'Luz', amount: 10, entryDate: '2026-07-31' })
  // Half past midnight in the shop: this sale of 3 is the only one on August 1.
  shop.clock.set('2026-08-01T03:30:00Z')
  await sell(shop, { items: [{ id: juice, quantity: 1 }] }, 3)
})
afterAll(() => shop.close())

const ask = (type: string, request: ReportRequest = {}) =>
  shop.invoke('reports:run', { type, dateFrom: '2026-07-31', dateTo: '2026-07-31', ...request })

/**
 * Turns the summary into an object by label, so the cases can name just the figures they care
 * about.
 */
const figuresOf = ({ summary }: ReportResult) => Object.fromEntries(summary.map(({ label, value }) => [label, value]))

// July 31 sums up to 27 + 50 + 100 + 6 = 183. Fourteen juices at 1 and three cookers at 4 cost 26,
// which leaves 157. The peak hour has all but Rita's 6, so 177. Orders leave out the 100 on
// credit, so 83. The drawers take 27 + 100 + 100 + 20 + 6 + 3 = 256: there, what came back is not
// taken off. August 1 compares 3 with 183, a fall of 98.36 %.
test.each<[string, ReportRequest, object]>([
  ['sales', {}, { Vendas: 4, 'Faturamento bruto': 183, 'Custo dos produtos': 26, 'Lucro líquido após custos': 147 }],
  ['sales', { includeExpenses: false }, { 'Lucro líquido após custos': 157 }],
  ['best_sellers', {}, { 'Produtos vendidos': 3, Unidades: 6, Faturamento: 183, 'Lucro bruto': 157 }],
  ['peak_hours', {}, { 'Horário de pico': '11:00', 'Vendas no pico': 3, 'Faturamento no pico': 177 }],
  ['peak_hours', { dateTo: '2026-07-30' }, { 'Horário de pico': '—', 'Vendas no pico': 0, 'Faturamento no pico': 0 }],
  ['products', {}, { 'Produtos físicos ativos': 5, 'Itens em estoque': 122, 'Custo do estoque físico': 233 }],
  // A receipt of a debt is no order, and what all came back is over.
  ['orders', {}, { 'Pedidos no período': 6, Concluídos: 3, 'Em andamento': 1, Cancelados: 2, 'Total concluído': 83 }],
  [
    'performance_compare',
    { dateFrom: '2026-08-01', dateTo: '2026-08-01' },
    {
      'Total vendido': 3,
      'Período anterior': 183,
      Variação: expect.closeTo(-98.36, 2),
      'Melhor operador': 'Dona Rita',
    },
  ],
  ['performance_compare', {}, { Variação: 100, Despesas: 10, 'Fiado em aberto': 80, 'Fiado vencido': 0 }],
  [
    'daily',
    { dateFrom: '2026-01-01', operatorNames: ['Juliana'] },
    { Vendas: 4, 'Venda normal / balcão': 183, 'Lucro líquido após custos': 147, 'Total no fiado': 80 },
  ],
  [
    'daily',
    { operatorId: 2 },
    { Vendas: 3, 'Total vendido': 177, 'Lucro líquido após custos': 143, 'Ticket médio': 59 },
  ],
  [
    'shifts',
    {},
    { 'Turnos analisados': 4, 'Caixas abertos': 1, Vendas: 4, 'Total vendido': 183, 'Lucro líquido': 157 },
  ],
  ['shifts', { workShift: 'night' }, { 'Turnos analisados': 1, 'Caixas abertos': 0, Vendas: 0 }],
  // What went through the drawers: with the receipt and the sale after midnight, without what was sold on credit.
  ['cash', {}, { Caixas: 2, 'Abertos agora': 1, Vendas: 6, 'Total vendido': 256, 'Diferenças da gaveta': -7 }],
  ['cash_movements', {}, { Movimentações: 1, 'Saídas em dinheiro': 30, 'Pagamentos a fornecedores': 30 }],
  ['cash_movements', { dateFrom: '2026-08-01', dateTo: '2026-08-01' }, { Movimentações: 0 }],
])('%s %j', async (type, request, figures) => {
  // Matches only the figures named in the case; a report may have more.
  expect(figuresOf(await ask(type, request))).toMatchObject(figures)
})

test('100 of a sale on credit are in one sum and not in the other, and both say so', async () => {
  const sum = async (type: string, label: string) => (await ask(type)).summary.find(figure => figure.label === label)
  // The hint has to differ along with the value, since it tells the reader which sales a sum
  // covers.
  expect(await sum('sales', 'Total vendido')).toMatchObject({ value: 183, hint: allSales })
  expect(await sum('orders', 'Total concluído')).toMatchObject({ value: 83, hint: paidAtOnce })
})

test('a row says how its sale was paid', async () => {
  // The newest sale comes first, so Rita's juice is skipped. The cancelled sale between the credit
  // and the cookers is not listed.
  const [, credit, cookers] = (await ask('sales')).rows
  // Of the 100 on credit only the 20 paid at once count as received, and the label names both ways
  // of paying.
  expect(credit).toMatchObject({ payment_label: 'Fiado / convênio + Dinheiro', received_total: 20, total_sold: 100 })
  // What was paid stays, whatever came back later.
  expect(cookers).toMatchObject({ payment_label: 'Dinheiro', received_total: 100, total_sold: 50, net_profit: 46 })
})
