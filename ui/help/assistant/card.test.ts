/*
 * Checks how an answer of the assistant is turned into what people see: the columns and sums
 * picked from loose data, the wording of a single value, and the route that a button may lead to.
 * The picking tests feed plain objects straight in, while the route test builds a place for a role
 * and runs it through the real menu and access rules.
 */
import { expect, test } from 'vitest'
import { visibleMenu } from '../../shell/layout/access'
import { mainMenu } from '../../shell/layout/menu/menu'
import { verticalOf } from '../../shell/layout/vertical'
import { columnsOf, figuresOf, valueText } from './card'
import { leadsTo } from './leads-to'

test('a report shows the columns and sums that it names, a record what people know of it', () => {
  const columns = [
    { key: 'actions' },
    { key: 'name', label: 'Produto' },
    { key: 'revenue', label: 'Faturado', type: 'money' },
  ]
  expect(columnsOf({ columns, rows: [] }).map(({ label }) => label)).toEqual(['Produto', 'Faturado'])
  // The labels follow the order of the table of names, not of the record: customer_name, amount,
  // due_date. The nested sale is no simple value, and installment_id has no name there, so both
  // drop out.
  const debt = { installment_id: 70, due_date: '2026-12-25', amount: 25.8, customer_name: 'Dona Iracema', sale: {} }
  expect(columnsOf({ rows: [debt] }).map(({ label }) => label)).toEqual(['Cliente', 'Valor', 'Vencimento'])
  // No key here has a name for people, so the key itself is shown with its underscore as a space;
  // score is dropped first.
  expect(columnsOf([{ score: 2, some_thing: 1 }])).toMatchObject([{ label: 'some thing' }])
  expect(figuresOf({ customerSummary: { id: 7, name: 'Iracema', open: 189.61 } })).toEqual([
    { label: 'Em aberto', type: 'money', value: 189.61 },
  ])
})

test.each([
  [null, undefined, '—'],
  [5.2, 'money', '5,20'],
  [1234.567, undefined, '1.234,57'],
  ['2026-12-25', undefined, '25/12/2026'],
  ['x'.repeat(300), undefined, 'x'.repeat(180)],
] as const)('%s is read as it is said here', (value, type, text) => {
  expect(valueText(value, type)).toBe(text)
})

const everywhere = new Set(mainMenu.map(({ route }) => route))

test.each([
  ['cashier', '/produtos?detail=5', undefined],
  ['cashier', '/relatorios', undefined],
  ['cashier', '/pdv', '/pdv'],
  ['owner', '/produtos?detail=5', '/produtos?detail=5'],
  ['owner', '//evil.test/produtos', undefined],
  ['owner', '/petshop', undefined],
])('to a %s, a button for %s leads to %s', (role, path, to) => {
  const operator = { role, permissions: role === 'owner' ? ['*'] : ['sell', 'cash'] }
  const place = { operator, deviceRole: { managed: false, isHost: true }, vertical: verticalOf({} as never, false) }
  expect(leadsTo(path, place, visibleMenu(place, everywhere))).toBe(to)
})
