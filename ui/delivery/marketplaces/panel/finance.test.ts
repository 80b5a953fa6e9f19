import { expect, test } from 'vitest'
import { financeColumns, financeHasNextPage, marketplaceFinanceCell, marketplaceFinanceRows } from './finance'

test('each payment is a row that knows its settlement, each sale one with its parts', () => {
  const settlement = {
    startDateCalculation: '2026-03-01',
    closingItems: [{ amount: 1 }, { amount: 2, bank: { id: 1 } }],
  }
  const rows = marketplaceFinanceRows({ settlements: [settlement, settlement] })
  expect(rows).toHaveLength(4)
  expect(rows[1]).toEqual({ startDateCalculation: '2026-03-01', amount: 2 })

  const sale = { orderId: 'A', saleGrossValue: { bag: 20 }, benefits: { totalValue: 3 } }
  expect(marketplaceFinanceRows({ sales: [sale] })).toEqual([{ orderId: 'A', gross_bag: 20, benefitsTotal: 3 }])
  for (const result of [[{ a: 1 }], { data: [{ a: 1 }] }, { elements: [{ a: 1 }] }])
    expect(marketplaceFinanceRows(result)).toEqual([{ a: 1 }])
  expect(marketplaceFinanceRows(null)).toEqual([])
  expect(
    financeColumns([
      { a: null, b: {} },
      { c: 1, a: 2 },
    ]),
  ).toEqual(['a', 'c'])
})

test.each([
  ['99food', 'orderAmount', 2590, '25,90'],
  ['ifood', 'amount', 25.9, '25,90'],
  ['ifood', 'amount', 'a combinar', 'a combinar'],
  ['ifood', 'orderAmount', 2590, '2590'],
  ['ifood', 'paymentDate', '2026-03-14', '14/03/2026'],
  ['ifood', 'status', 'PAID', 'Pago'],
  ['99food', 'orderId', 'PAID', 'PAID'],
  ['ifood', 'feeAmount', null, '—'],
] as const)('%s %s %j reads %s', (provider, name, value, text) =>
  expect(marketplaceFinanceCell(provider, name, value)).toBe(text),
)

test('another page follows when they say so, or when this one is full', () => {
  const sales = (count: number) => ({ sales: Array(count).fill({}) })
  const pages = [
    { total_page: 2 },
    { totalPages: 1, ...sales(100) },
    sales(100),
    sales(99),
    { ...sales(5), size: 5 },
    {},
  ]
  expect(pages.map(result => financeHasNextPage(result, 1))).toEqual([true, false, true, false, true, false])
  expect(financeHasNextPage({ total_page: 2 }, 2)).toBe(false)
})
