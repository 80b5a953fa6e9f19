/*
 * Reads what was put into and taken out of the cash drawers, as a list with display words and as
 * sums. Both queries share the same time condition and purpose fallback, so they select and group
 * alike. `inWords` and `sumsOfDrawers` touch no database and also work on movements from
 * elsewhere. The list's default limit of -1 means no limit to SQLite.
 */
import { type DrawerMovement, type DrawerPurpose, drawerPaymentLabels } from '../../common/finance/drawer-movement'
import { statement } from '../database/statements'
import { state } from '../frame/state'

type Labels = Readonly<Record<string, string>>
/** Two instants; the second is the first one that no longer belongs to it. */
type Span = { from: string; until: string }

/**
 * The end is left out, so that adjoining spans never count a movement twice. Both queries must
 * call `cash_movements` by the alias `m`.
 */
const within = 'm.created_at >= @from AND m.created_at < @until'
const purposeCode = "COALESCE(NULLIF(m.purpose_code, ''), 'other')"

/** What was put into the drawers and taken out of them, the newest first; all of it unless `most` says how much. */
export const drawerMovements = ({ from, until }: Span, purposes: Labels, most = -1, skipped = 0): DrawerMovement[] =>
  statement<PlainMovement>(
    state.db,
    `SELECT m.id, m.cash_session_id, m.type, COALESCE(m.amount, 0) AS amount, m.created_at,
       COALESCE(NULLIF(m.payment_method, ''), 'cash') AS payment_method,
       ${purposeCode} AS purpose_code,
       COALESCE(m.note, '') AS note,
       COALESCE(NULLIF(m.employee_name, ''), NULLIF(m.supplier_name, ''), NULLIF(m.counterparty_name, ''),
         'Não informado') AS destination,
       COALESCE(NULLIF(m.created_by_name, ''), NULLIF(s.operator_name, ''), 'Operador') AS created_by,
       COALESCE(NULLIF(s.operator_name, ''), 'Operador') AS cash_operator,
       COALESCE(NULLIF(s.work_shift, ''), 'morning') AS work_shift,
       COALESCE(NULLIF(s.register_code, ''), CAST(s.id AS TEXT)) AS register_code,
       COALESCE(NULLIF(s.device_name, ''), 'Este computador') AS device_name
     FROM cash_movements m JOIN cash_sessions s ON s.id = m.cash_session_id
     WHERE ${within} ORDER BY m.created_at DESC, m.id DESC LIMIT @most OFFSET @skipped`,
  )
    .all({ from, until, most, skipped })
    .map(inWords(purposes))

/**
 * A movement before its display words are added. `other-drawers.ts` builds the same shape from the
 * Host's answer, so both kinds pass through `inWords`.
 */
export type PlainMovement = Omit<
  DrawerMovement,
  'movement_type' | 'purpose_label' | 'payment_method_label' | 'cash_label'
>

/** Of any register. */
export const inWords =
  (purposes: Labels) =>
  (movement: PlainMovement): DrawerMovement => ({
    ...movement,
    movement_type: movement.type === 'supply' ? 'Suprimento' : 'Sangria / saída',
    purpose_label: purposes[movement.purpose_code] ?? 'Outro',
    payment_method_label: drawerPaymentLabels[movement.payment_method] ?? movement.payment_method,
    cash_label: `Caixa ${movement.register_code} • ${movement.device_name}`,
  })

/**
 * Supplies are only totalled; withdrawals are also split by purpose, and those parts add up to
 * `withdrawals`.
 */
type DrawerSums = {
  supplies: number
  supply_count: number
  withdrawals: number
  withdrawal_count: number
  /** Of what was taken out, the largest first. */
  purposes: DrawerPurpose[]
}

/** One of them, or several that the database has added up. */
type Summed = Pick<DrawerMovement, 'type' | 'amount' | 'purpose_code' | 'purpose_label'> & { count?: number }

/** The same in sums. */
export function sumsOfDrawers(movements: readonly Summed[]): DrawerSums {
  const sums = { supplies: 0, supply_count: 0, withdrawals: 0, withdrawal_count: 0 }
  const purposes = new Map<string, DrawerPurpose>()
  // A single movement has no `count` and stands for one; a group from the database brings its own.
  for (const { type, amount, purpose_code, purpose_label, count = 1 } of movements) {
    // Whatever is not 'supply' counts as taken out, the same division that `inWords` makes for its
    // wording.
    if (type === 'supply') {
      sums.supplies += amount
      sums.supply_count += count
      continue
    }
    sums.withdrawals += amount
    sums.withdrawal_count += count
    // Groups are kept by code, and the label of the first one seen stays. Withdrawals of 30 and 20
    // under 'other' become one purpose with count 2 and amount 50. Merging is needed for database
    // groups too, since they are split by type as well as by purpose.
    const purpose = purposes.get(purpose_code) ?? { purpose_code, purpose_label, count: 0, amount: 0 }
    purpose.count += count
    purpose.amount += amount
    purposes.set(purpose_code, purpose)
  }
  // The spread makes a new array, and purposes of equal amount stay in the order they were first
  // met.
  return { ...sums, purposes: [...purposes.values()].sort((one, other) => other.amount - one.amount) }
}

/** Of all of them, however many are listed, without reading each. */
export const drawerSums = ({ from, until }: Span, purposes: Labels): DrawerSums =>
  sumsOfDrawers(
    statement<Omit<Required<Summed>, 'purpose_label'>>(
      state.db,
      `SELECT type, ${purposeCode} AS purpose_code, count(*) AS count, SUM(amount) AS amount
       FROM cash_movements AS m WHERE ${within} GROUP BY 1, 2`,
    )
      .all({ from, until })
      .map(group => ({ ...group, purpose_label: purposes[group.purpose_code] ?? 'Outro' })),
  )
