import type { LedgerGroup, LedgerTotals } from '../../../common/finance/ledger'
import { roundCurrency } from '../../../common/money'
import { readCurrent } from '../../database/caches/read-current'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { isOpen, isUnlinked, type LedgerCondition } from './filter'

type Sums = {
  totals: LedgerTotals
  groups: LedgerGroup[]
  /** How many entries are still to be paid. */
  open: number
}
type Row = LedgerGroup & { [Figure in keyof LedgerTotals as `all_${Figure}`]: number } & { all_open: number }

const figures = ['count', 'total', 'paid', 'remaining', 'overdue', 'unlinked'] as const

const partyKey = `CASE WHEN linked_customer_id > 0 THEN 'c:' || linked_customer_id
  WHEN supplier_id > 0 THEN 's:' || supplier_id ELSE 'a:' || id END`

/**
 * Each entry is looked at once. The limit within, which limits nothing, keeps its figures from being worked out again for
 * every sum. They are summed up by party, and those sums for all; whose they are is read at the end, once for each party.
 */
const sumsWhere = (where: string) => `
  SELECT first.type, first.linked_customer_id AS customer_id, first.supplier_id, first.party_name, sums.*
  FROM (
    SELECT *, ${figures.map(figure => `TOTAL(${figure}) OVER () AS all_${figure}`).join(', ')},
      TOTAL(open_count) OVER () AS all_open
    FROM (
      SELECT party_key, count(*) AS count, TOTAL(amount) AS total, TOTAL(paid) AS paid, TOTAL(open) AS remaining,
        TOTAL(open) FILTER (WHERE due < @today) AS overdue, SUM(is_unlinked) AS unlinked, count(open) AS open_count,
        MIN(due) AS next_due, MIN(id) AS first_id
      FROM (
        SELECT id, type, ${partyKey} AS party_key,
          iif(ledger_status = 'cancelled', NULL, ledger_amount) AS amount,
          iif(ledger_status = 'cancelled', NULL, ledger_paid) AS paid,
          iif(${isOpen}, MAX(0, ledger_amount - ledger_paid), NULL) AS open,
          iif(${isOpen}, ledger_due, NULL) AS due,
          ${isUnlinked} AS is_unlinked
        FROM finance_debt_ledger WHERE ${where} LIMIT -1)
      GROUP BY party_key, type)) sums
    JOIN finance_debt_ledger first ON first.id = first_id
  ORDER BY remaining DESC, party_name LIMIT 500`

/** What the entries of a condition come to, in all and by party: those first with whom most is open. */
export const ledgerSums = ({ where, values }: LedgerCondition): Sums =>
  readCurrent(state.db, JSON.stringify(['finance-sums', where, values]), () => {
    const rows = statement<Row>(state.db, sumsWhere(where)).all(values)
    const [first] = rows
    return {
      totals: Object.fromEntries(
        figures.map(figure => [figure, roundCurrency(first?.[`all_${figure}`] ?? 0)]),
      ) as LedgerTotals,
      groups: rows.map(groupOf),
      open: first?.all_open ?? 0,
    }
  })

const groupOf = ({ type, customer_id, supplier_id, party_key, party_name, next_due, first_id, ...sums }: Row) => ({
  type,
  customer_id,
  supplier_id,
  party_key,
  party_name,
  count: sums.count,
  total: roundCurrency(sums.total),
  paid: roundCurrency(sums.paid),
  remaining: roundCurrency(sums.remaining),
  next_due,
  first_id,
})
