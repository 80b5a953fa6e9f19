import { type DrawerMovement, type DrawerPurpose, drawerPaymentLabels } from '../../common/finance/drawer-movement'
import { statement } from '../database/statements'
import { state } from '../frame/state'

type Labels = Readonly<Record<string, string>>
/** Two instants; the second is the first one that no longer belongs to it. */
type Span = { from: string; until: string }

/** What was put into the drawers and taken out of them, the newest first; all of it unless `most` says how much. */
export const drawerMovements = ({ from, until }: Span, purposes: Labels, most = -1): DrawerMovement[] =>
  statement<DrawerMovement>(
    state.db,
    `SELECT m.id, m.cash_session_id, m.type, COALESCE(m.amount, 0) AS amount, m.created_at,
       COALESCE(NULLIF(m.payment_method, ''), 'cash') AS payment_method,
       COALESCE(NULLIF(m.purpose_code, ''), 'other') AS purpose_code,
       COALESCE(m.note, '') AS note,
       COALESCE(NULLIF(m.employee_name, ''), NULLIF(m.supplier_name, ''), NULLIF(m.counterparty_name, ''),
         'Não informado') AS destination,
       COALESCE(NULLIF(m.created_by_name, ''), NULLIF(s.operator_name, ''), 'Operador') AS created_by,
       COALESCE(NULLIF(s.operator_name, ''), 'Operador') AS cash_operator,
       COALESCE(NULLIF(s.work_shift, ''), 'morning') AS work_shift,
       COALESCE(NULLIF(s.register_code, ''), CAST(s.id AS TEXT)) AS register_code,
       COALESCE(NULLIF(s.device_name, ''), 'Este computador') AS device_name
     FROM cash_movements m JOIN cash_sessions s ON s.id = m.cash_session_id
     WHERE m.created_at >= @from AND m.created_at < @until ORDER BY m.created_at DESC, m.id DESC LIMIT @most`,
  )
    .all({ from, until, most })
    .map(movement => ({
      ...movement,
      movement_type: movement.type === 'supply' ? 'Suprimento' : 'Sangria / saída',
      purpose_label: purposes[movement.purpose_code] ?? 'Outro',
      payment_method_label: drawerPaymentLabels[movement.payment_method] ?? movement.payment_method,
      cash_label: `Caixa ${movement.register_code} • ${movement.device_name}`,
    }))

export type DrawerSums = {
  supplies: number
  supply_count: number
  withdrawals: number
  withdrawal_count: number
  /** Of what was taken out, the largest first. */
  purposes: DrawerPurpose[]
}

/** The same in sums. */
export function sumsOfDrawers(movements: readonly DrawerMovement[]): DrawerSums {
  const sums = { supplies: 0, supply_count: 0, withdrawals: 0, withdrawal_count: 0 }
  const purposes = new Map<string, DrawerPurpose>()
  for (const { type, amount, purpose_code, purpose_label } of movements) {
    if (type === 'supply') {
      sums.supplies += amount
      sums.supply_count++
      continue
    }
    sums.withdrawals += amount
    sums.withdrawal_count++
    const purpose = purposes.get(purpose_code) ?? { purpose_code, purpose_label, count: 0, amount: 0 }
    purpose.count++
    purpose.amount += amount
    purposes.set(purpose_code, purpose)
  }
  return { ...sums, purposes: [...purposes.values()].sort((one, other) => other.amount - one.amount) }
}

/** Of all of them, however many are listed. */
export const drawerSums = (span: Span, purposes: Labels): DrawerSums => sumsOfDrawers(drawerMovements(span, purposes))
