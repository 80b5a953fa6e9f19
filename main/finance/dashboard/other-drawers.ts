import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import type { FinancePeriod } from '../../../common/finance/dashboard'
import { type DrawerMovement, financePurposeLabels } from '../../../common/finance/drawer-movement'
import { recordOf } from '../../../common/json'
import { allRegisters } from '../../../common/reports/reach'
import { companyReach } from '../../computer/register'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { readFastRemoteCache, refreshFastRemote } from '../../frame/remote/fast-remote-cache'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { serverRequest } from '../../server/request'
import { inWords, type PlainMovement } from '../drawer-movements'

/*
 * What was taken out of the other registers' drawers, and put in. They tell it with their cash sessions. The Host's last
 * answer for a period lies here, so that the screen opens at once, and without a network.
 */

type Days = Pick<FinancePeriod, 'dateFrom' | 'dateTo' | 'days'>

const answers = 'dashboard_drawers_'
const keyOf = ({ dateFrom, dateTo }: Days): string => `${answers}${dateFrom}_${dateTo}`

/** In the background: the page hears when there is more. */
export function askOtherDrawers(days: Days): void {
  const { isHost, managed } = deviceRoleState()
  if (!isHost || !managed || companyReach() !== allRegisters) return
  const key = keyOf(days)
  // Nobody asks for each period again.
  if (readFastRemoteCache(key, null) === null)
    statement(state.db, `DELETE FROM settings WHERE key GLOB 'fast_remote_${answers}*'`).run()
  void refreshFastRemote(key, () => movementsElsewhere(days))
}

/** As far as they were heard of; the newest of each register first. */
export const otherDrawers = (days: Days): DrawerMovement[] =>
  deviceRoleState().isHost
    ? readFastRemoteCache<PlainMovement[]>(keyOf(days), []).map(inWords(financePurposeLabels))
    : []

const mostPages = 20

async function movementsElsewhere({ dateFrom, dateTo, days }: Days): Promise<PlainMovement[]> {
  const own = getSetting('cloud_device_id')
  const found: PlainMovement[] = []
  for (let page = 1; page <= mostPages; page++) {
    const query = new URLSearchParams({
      fingerprint: deviceFingerprint(),
      ...{ days: String(Math.min(days, 3650)), dateFrom, dateTo, review: 'all', page: String(page), pageSize: '100' },
    })
    const answer = await serverRequest(`/api/sync/host-operations?${query}`, {
      timeout: 20_000,
      retries: 0,
      cacheTtl: 0,
      priority: 'background',
    })
    const { cashSessions, cashPagination } = recordOf(answer.dashboard)
    for (const session of listOf(cashSessions))
      if (textOf(session.device_id) !== own)
        // Their numbers are those of another register.
        for (const movement of listOf(recordOf(session.details).movementDetails))
          found.push(movementOf(movement, session, -found.length - 1))
    if (page >= numberOf(recordOf(cashPagination).pages)) break
  }
  return found
}

const movementOf = (movement: Fields, session: Fields, id: number): PlainMovement => {
  const cashier = textOf(session.operator_name) || 'Operador'
  return {
    id,
    cash_session_id: numberOf(session.local_cash_session_id),
    type: textOf(movement.type),
    amount: numberOf(movement.amount),
    created_at: textOf(movement.created_at),
    payment_method: textOf(movement.payment_method) || 'cash',
    purpose_code: textOf(movement.purpose_code) || 'other',
    note: textOf(movement.note),
    destination:
      textOf(movement.employee_name) ||
      textOf(movement.supplier_name) ||
      textOf(movement.counterparty_name) ||
      'Não informado',
    created_by: textOf(movement.created_by_name) || cashier,
    cash_operator: cashier,
    work_shift: '',
    register_code: textOf(session.register_code) || textOf(session.local_cash_session_id),
    device_name: textOf(session.device_name) || textOf(session.computer_name),
  }
}
