/*
 * Checks the history filters against one closed, pending session that runs past midnight, then the
 * dates of a period and the list of register names. Each case lays a few fields over filters that
 * let everything through.
 */
import { expect, test } from 'vitest'
import { type CashHistoryFilters, datesOfPeriod, matchesHistoryFilters, registerChoices } from './filters'

const everything: CashHistoryFilters = { from: '', to: '', register: 'all', review: 'all' }
const overnight = {
  opened_at: '2026-03-13T22:00:00',
  closed_at: '2026-03-14T02:00:00',
  register_code: '02',
  device_name: 'BALCAO',
  cash_status: 'closed',
  review_status: 'pending_review',
}

test.each<[Partial<CashHistoryFilters>, boolean]>([
  [{ from: '2026-03-14', to: '2026-03-14' }, true],
  [{ from: '2026-03-13', to: '2026-03-13' }, true],
  [{ from: '2026-03-15' }, false],
  [{ to: '2026-03-12' }, false],
  [{ register: 'BALCAO' }, true],
  [{ register: '01' }, false],
  [{ review: 'pending' }, true],
  [{ review: 'reviewed' }, false],
  [{ review: 'open' }, false],
])('%o finds a night shift: %s', (filters, found) => {
  expect(matchesHistoryFilters(overnight, { ...everything, ...filters })).toBe(found)
})

test('a period ends today', () => {
  // Months count from 0, so this is 3 March. Seven days include today: 3 - 7 + 1 gives day -3,
  // which Date rolls back to 25 February.
  const today = new Date(2026, 2, 3, 23, 30)
  expect(datesOfPeriod(7, today)).toEqual({ from: '2026-02-25', to: '2026-03-03' })
  expect(datesOfPeriod(0, today)).toEqual({ from: '', to: '' })
})

test('registers are offered once each, as people count', () => {
  // ' 02 ' is trimmed and then falls together with the session's own '02'.
  expect(registerChoices([overnight, { register_alias: 'Caixa 10' }], ['Caixa 2', ' 02 '])).toEqual([
    '02',
    'BALCAO',
    'Caixa 2',
    'Caixa 10',
  ])
})
