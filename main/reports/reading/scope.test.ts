/*
 * Checks how a request becomes a scope, and how a scope becomes SQL conditions that pick sales or
 * cash sessions. The first test compares parsed requests. The second runs the conditions against
 * three sales and two sessions, built so that the fallbacks for an empty operator, shift or
 * register decide the outcome.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ReportRequest } from '../../../common/reports/request'
import { openShop, type Shop } from '../../../tests/shop'
import { state } from '../../frame/state'
import { reportScope, saleCompanions, saleScope, saleScopeBySession, sessionScope } from './scope'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ at: '2026-03-10T15:00:00Z' })
})
afterEach(() => shop.close())

const names = Array.from({ length: 100 }, (_, at) => `Ana ${at}`)

// The 30 days include their end, so 2026-03-10 shifted by 1 − 30 gives 2026-02-09. A date that
// doesn't exist falls back to that, a reversed period stays reversed, and names are trimmed and
// merged before the first 80 are kept.
test.each<[ReportRequest, object]>([
  [{}, { start: '2026-02-09', end: '2026-03-10' }],
  [{ dateTo: '2025-03-10' }, { start: '2025-02-09', end: '2025-03-10' }],
  [
    { dateFrom: '2026-02-30', dateTo: 'ontem' },
    { start: '2026-02-09', end: '2026-03-10' },
  ],
  [
    { dateFrom: '2026-03-05', dateTo: '2026-03-01' },
    { start: '2026-03-05', end: '2026-03-01' },
  ],
  [
    { dateFrom: '0202-01-01', dateTo: '9999-12-31' },
    { start: '1900-01-01', end: '2999-12-31' },
  ],
  [
    { workShift: 'evening', workShifts: ['night', 'evening', 'night'], operatorId: -3 },
    { workShift: '', workShifts: ['night'], operatorId: 0 },
  ],
  [
    { operatorNames: [' Ana 0 ', '', ...names], cashDevices: 'caixa' as never },
    { operatorNames: names.slice(0, 80), cashDevices: [] },
  ],
])('request %#', (request, scope) => {
  expect(reportScope(request)).toMatchObject(scope)
})

test('sales and drawers are narrowed to people, shifts and registers', () => {
  // Sale 2 was made by pc-1 in a session of pc-2; sale 3 has neither session nor operator.
  shop.db.exec(`
    INSERT INTO users (id, name, username, pin_hash, role, work_shift, created_at, updated_at)
      VALUES (11, 'Bia', 'bia', '', 'cashier', 'afternoon', '', '');
    INSERT INTO cash_sessions (id, operator_id, operator_name, work_shift, device_fingerprint, opened_at)
      VALUES (1, 11, 'Bia', 'night', 'pc-1', ''), (2, 11, '', '', 'pc-2', '');
    INSERT INTO sales (id, number, cash_session_id, operator_id, operator_name, origin_device_id, subtotal, total,
        payment_method, created_at)
      VALUES (1, '1', 1, 11, 'Bia O''Hara', '', 1, 1, '', ''), (2, '2', 2, 11, '', 'pc-1', 1, 1, '', ''),
             (3, '3', NULL, NULL, '', '', 1, 1, '', '')`)
  const ids = (from: string, narrowed: typeof saleScope, request: ReportRequest) => {
    const { where, values } = narrowed(reportScope(request))
    return state.db.prepare(`SELECT ${from} WHERE ${where} ORDER BY 1`).pluck().all(values)
  }
  const sales = (request: ReportRequest, narrowed = saleScope) =>
    ids(`s.id FROM sales s ${saleCompanions}`, narrowed, request)
  const sessions = (request: ReportRequest) => ids('cs.id FROM cash_sessions cs', sessionScope, request)

  expect(sales({})).toEqual([1, 2, 3])
  expect(sales({ operatorNames: ["Bia O'Hara", 'Operador'] })).toEqual([1, 3])
  // The session of sale 2 has no shift, so Bia's own, the afternoon, counts and leaves it out.
  expect(sales({ operatorId: 11, workShifts: ['night', 'morning'] })).toEqual([1])
  expect(sales({ workShift: 'afternoon' })).toEqual([2])
  expect(sales({ cashDevices: ['pc-1'] })).toEqual([1, 2])
  expect(sales({ cashDevices: ['pc-1'] }, saleScopeBySession)).toEqual([1])
  // A single register goes by the session, unlike a list of them under `saleScope`.
  expect(sales({ cashDevice: 'pc-2' })).toEqual([2])
  // For sessions the user's shift isn't asked: the empty one counts as morning, though its sale is
  // of the afternoon.
  expect(sessions({ workShifts: ['morning'] })).toEqual([2])
  expect(sessions({ operatorNames: ['Bia'], cashDevices: ['pc-1', 'pc-2'] })).toEqual([1])
})
