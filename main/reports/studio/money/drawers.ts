/*
 * Reads cash sessions and cash movements for the studio report. Movements are summed by UTC hour
 * in SQL and given the shop's day afterwards, so one day can come back as several rows. The
 * movements and the session balances take their filter and bound values from sessionScope, while
 * the list of registers has no scope and covers the whole table.
 */
import type { StudioCashOption, StudioSession } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { sessionScope } from '../../reading/scope'
import type { StudioScope } from '../period'
import { hourOf, onDays } from './days'

/** What was put into the drawers and taken out of them. */
export function drawersByDay(scope: StudioScope) {
  const { where, values } = sessionScope(scope)
  const rows = statement<{ hour: string; movements: number; withdrawals: number; supplies: number }>(
    state.db,
    `SELECT ${hourOf('m.created_at')} AS hour, COUNT(*) AS movements,
       TOTAL(m.amount) FILTER (WHERE m.type = 'withdrawal') AS withdrawals,
       TOTAL(m.amount) FILTER (WHERE m.type = 'supply') AS supplies
     FROM cash_movements m JOIN cash_sessions cs ON cs.id = m.cash_session_id
     WHERE m.created_at >= @from AND m.created_at < @until AND ${where} GROUP BY 1`,
  ).all(values)
  // A row of 2026-03-16 at 02 UTC lies before six, so businessDate decides and it falls on the
  // fifteenth. At 06 the date stays as it is.
  return onDays(rows)
}

/** The registers' sessions that were opened or closed on these days. */
export function sessionBalances(scope: StudioScope): StudioSession[] {
  const { where, values } = sessionScope(scope)
  const within = (moment: string) => `(${moment} >= @from AND ${moment} < @until)`
  // A session that began before the period and ended after it matches neither half and is left
  // out. Amounts that are NULL are shown as 0, so a closing amount of 0 can also mean that none
  // was written down.
  return statement<StudioSession>(
    state.db,
    `SELECT cs.id, COALESCE(NULLIF(cs.register_code, ''), 'Principal') AS cash_label,
       COALESCE(NULLIF(cs.device_name, ''), 'Este computador') AS device_name,
       COALESCE(NULLIF(cs.operator_name, ''), 'Operador') AS operator, cs.opened_at, cs.closed_at,
       COALESCE(cs.opening_amount, 0) AS opening_amount, COALESCE(cs.expected_amount, 0) AS expected_amount,
       COALESCE(cs.closing_amount, 0) AS closing_amount, COALESCE(cs.difference, 0) AS difference, cs.status
     FROM cash_sessions cs WHERE (${within('cs.opened_at')} OR ${within('cs.closed_at')}) AND ${where}
     ORDER BY cs.opened_at DESC`,
  ).all(values)
}

/** Every register that ever had a session here. */
export const cashOptions = (): StudioCashOption[] =>
  statement<Required<Pick<StudioCashOption, 'value' | 'register_code' | 'device_name'>>>(
    state.db,
    `SELECT COALESCE(device_fingerprint, '') AS value, COALESCE(MAX(NULLIF(register_code, '')), 'Principal') AS register_code,
       COALESCE(MAX(device_name), '') AS device_name
     FROM cash_sessions GROUP BY 1 ORDER BY register_code, device_name`,
  )
    .all()
    .map(option => ({
      ...option,
      label: [`Caixa ${option.register_code}`, option.device_name].filter(Boolean).join(' • '),
    }))
