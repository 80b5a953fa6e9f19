/*
 * Checks what the reports centre derives from an overview: insights, months, the supplier named as
 * best, the notes on whose figures are shown, and the contents of the consolidated and the
 * executive report. The functions are called directly with small made-up overviews, and nothing is
 * rendered. Both builders cast incomplete objects to the full types, so a function that starts
 * reading another field gets undefined here until the builder supplies it.
 */
import { expect, test } from 'vitest'
import type { StudioLedgerEntry, StudioOverview } from '../../../common/reports/studio'
import { executiveReport } from './executive/payload'
import { buildGeneralReport } from './general/build'
import { businessInsights } from './insights'
import { monthlyLedger } from './months'
import { bestSupplier, movementsListed, ownFiguresOf } from './words'

/**
 * Only the three fields that the sums by month need; the cast hides that the others are absent.
 */
const entry = (occurred_at: string, direction: 'entry' | 'exit', amount: number) =>
  ({ occurred_at, direction, amount }) as StudioLedgerEntry

/** A period without anything, but for what is given. */
const overview = (of: { [part in keyof StudioOverview]?: object } = {}) =>
  ({
    period: { dateFrom: '2026-12-01', dateTo: '2026-12-31', previousFrom: '2026-10-31', previousTo: '2026-11-30' },
    trend: [],
    payments: [],
    topProducts: [],
    topSuppliers: [],
    skuComparison: [],
    peakHours: [],
    creditAlerts: [],
    ledger: [],
    sessionBalances: [],
    stockMovements: [],
    orderChannels: { available: false },
    accounts: { rows: [] },
    inventory: {},
    ...of,
    goals: { store: [], vendorsEnabled: false, vendors: [], ...of.goals },
    fiscal: { rejected: 0, pending: 0, rows: [], ...of.fiscal },
    summary: {
      revenue: 1000,
      revenueChangePercent: 0,
      averageTicketChangePercent: 0,
      marginPercent: 30,
      operatingExpenses: 0,
      waste: 0,
      creditOverdue: 0,
      ...of.summary,
    },
  }) as unknown as StudioOverview

// The cases sit on the edges. With a revenue of 1000, costs of 180 are exactly 18 % and pass,
// while 180 plus 1 of waste makes 18.1 % and is reported. A drawer counts as different from one
// cent on, whichever way it is off: 0.009 is ignored and -0.01 is not.
test.each<[string, Parameters<typeof overview>[0], string[]]>([
  ['nothing sold in either period', { summary: { revenue: 0, marginPercent: 0 } }, []],
  ['a thin margin', { summary: { marginPercent: 14.9 } }, ['Margem real exige atenção']],
  ['costs of exactly 18 %', { summary: { operatingExpenses: 180 } }, []],
  [
    'costs above',
    { summary: { operatingExpenses: 180, waste: 1 } },
    ['Despesas e perdas estão pressionando o resultado'],
  ],
  ['less than a cent', { sessionBalances: [{ difference: 0.009 }] }, []],
  ['a cent', { sessionBalances: [{ difference: -0.01 }] }, ['1 fechamento(s) com diferença']],
])('%s', (_case, of, titles) => {
  // The sales insight comes first in all cases, because the builder leaves the change at 0 and
  // that still counts as growth. Comparing the whole list also catches an insight too many or in
  // another place.
  expect(businessInsights(overview(of)).map(({ title }) => title)).toEqual([
    'Ritmo de vendas em crescimento',
    ...titles,
  ])
})

// The first entry is already January in UTC, but at three hours less it is 22:30 on 31 December in
// São Paulo, so it lowers the balance of December.
test('what was taken out at closing time belongs to the month that ends', () => {
  const ledger = [
    entry('2027-01-01T01:30:00.000Z', 'exit', 50.1),
    entry('2026-12-31 12:00:00', 'entry', 80.3),
    entry('', 'exit', 1),
    entry('2026-11-30T15:00:00.000Z', 'entry', 5),
  ]
  // The comparison is exact, so 80.3 less 50.1 must come out as 30.2 without a remainder from
  // binary fractions. The entry without a date keeps a group of its own ahead of the months, which
  // run from the latest back.
  expect(monthlyLedger(ledger, 'America/Sao_Paulo').map(({ month, balance }) => [month, balance])).toEqual([
    ['sem-data', -1],
    ['2026-12', 30.2],
    ['2026-11', 5],
  ])
})

// The nameless group stands first in the list, so simply taking the first supplier would fail
// here.
test('goods without a supplier are nobody to praise', () => {
  const topSuppliers = [{ name: 'Sem fornecedor' }, { name: 'Atacado Boa Mesa' }]
  expect(bestSupplier(overview({ topSuppliers }))?.name).toBe('Atacado Boa Mesa')
})

test('the consolidated report has what was ticked, in its own order', () => {
  const build = (generalMode: 'combined' | 'cash', ...generalGroups: string[]) => {
    const { columns, summary } = buildGeneralReport(overview(), { generalMode, generalGroups })
    return [columns.map(({ label }) => label).join(' '), summary.length]
  }
  // Products add neither a column nor a summary figure to the combined table; only the date is
  // left.
  expect(build('combined', 'products')).toEqual(['Data', 0])
  // Credit is ticked before sales, yet the sales columns come first: the report sets the order,
  // not the ticking.
  expect(build('combined', 'credit', 'sales')).toEqual(['Data Vendas Faturamento Fiado gerado Fiado recebido', 8])
  // By register the table has its sales columns although sales were not ticked.
  expect(build('cash', 'products')).toEqual(['Caixa Sessões Vendas Faturamento Custo Lucro', 0])
})

test('beside the company’s sales, the consolidated report says what is only this register’s', () => {
  const noted = (own: string, ...generalGroups: string[]) => {
    // The own label says how far this register's own figures reach. It matters only together with
    // cloudManaged, which is set here for all three cases.
    const of = { ...overview({ reportReach: { own } }), cloudManaged: true }
    return buildGeneralReport(of, { generalMode: 'combined', generalGroups }).selectedFilters?.map(({ label }) => label)
  }
  // Sales need no note, as they are the company's. The other two are named in the report's order,
  // not in the order ticked.
  expect(noted('Este caixa', 'sales', 'credit', 'cash')).toEqual(['Sangrias e suprimentos', 'Fiados'])
  expect(noted('Este caixa', 'sales')).toEqual([])
  expect(noted('Todos os caixas', 'cash')).toEqual([])
})

test('where the shop’s sales stand beside figures of this register alone, these are named', () => {
  const of = { cloudManaged: true, reportReach: { own: 'Este caixa', company: 'Todos os caixas' } }
  expect(ownFiguresOf('cash', of)).toBe('Somente deste caixa: sangrias, suprimentos e conferências.')
  expect(executiveReport({ ...overview(), ...of }, undefined, '').selectedFilters).toMatchObject([
    { label: 'Somente deste caixa' },
  ])
  // Three ways to need no note: a part without figures of its own, a shop that is not managed in
  // the cloud, and own figures that already cover all registers.
  expect(ownFiguresOf('goals', of)).toBe('')
  expect(ownFiguresOf('cash', { ...of, cloudManaged: false })).toBe('')
  expect(ownFiguresOf('cash', { ...of, reportReach: { ...of.reportReach, own: 'Todos os caixas' } })).toBe('')
})

// 700 entries of 1 go in. The list of them ends at 200 rows, while the month still counts 700, so
// the sum must be made before the cut.
test('the executive report is cut where nobody reads on, and adds up all of it', () => {
  const ledger = Array.from({ length: 700 }, () => entry('2026-12-05 12:00:00', 'entry', 1))
  const topProducts = [{ name: 'Café', sku: '', barcode: '789' }]
  // The empty choice asks for no section, and yet the sections are looked up below: the payload
  // carries the choice beside them and does not apply it.
  const { sections = [], rows: products } = executiveReport(overview({ ledger, topProducts }), [], 'America/Sao_Paulo')
  expect(products).toMatchObject([{ sku: '789' }])
  const rows = (title: string) => sections.find(section => section.title === title)?.rows
  expect(rows('Entradas e saídas')).toHaveLength(200)
  expect(rows('Resumo mensal de entradas e saídas')).toMatchObject([{ month: 'dezembro de 2026', entries: 700 }])
  expect(rows('Metas e bônus de vendedores')).toBeUndefined()
})

// Equal numbers mean that nothing was cut and give the short wording; 2000 out of 12345 names
// both, with the Portuguese dot for thousands.
test('a list of movements that was cut says how many there are', () => {
  const listed = (movements: number, found: number) =>
    movementsListed({ movements, found } as StudioOverview['stockMovementSummary'])
  expect([listed(3, 3), listed(2000, 12345)]).toEqual(['3 movimento(s)', '2.000 mais recentes de 12.345 movimento(s)'])
})
