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

/** The same as a number, each type of a party by itself: thousands of entries are sorted by it in less time. */
const party = `CASE WHEN linked_customer_id > 0 THEN linked_customer_id * 6
  WHEN supplier_id > 0 THEN supplier_id * 6 + 1 ELSE id * 6 + 2 END + iif(type = 'payable', 3, 0)`

const inAll = (column: string) => `TOTAL(${column}) OVER () AS all_${column}`

/**
 * Each entry is looked at once, and as little as possible of it is sorted by party. The limit within, which limits nothing,
 * keeps its columns from being worked out again for every sum. Whose the entries are is read at the end, once for each
 * party, and the sums of all are those of the parties.
 */
const sumsWhere = (where: string) => `
  SELECT type, linked_customer_id AS customer_id, supplier_id, party_name, ${partyKey} AS party_key, sums.*,
    ${['count', 'total', 'paid', 'remaining', 'overdue', 'open'].map(inAll)},
    TOTAL(count) FILTER (WHERE ${isUnlinked}) OVER () AS all_unlinked
  FROM (
    SELECT count(*) AS count, TOTAL(amount) AS total, TOTAL(paid) AS paid,
      TOTAL(MAX(0, amount - paid)) FILTER (WHERE due IS NOT NULL) AS remaining,
      TOTAL(MAX(0, amount - paid)) FILTER (WHERE due < @today) AS overdue,
      count(due) AS open, MIN(due) AS next_due, MIN(id) AS first_id
    FROM (
      SELECT id, ${party} AS party,
        iif(ledger_status = 'cancelled', NULL, ledger_amount) AS amount,
        iif(ledger_status = 'cancelled', NULL, ledger_paid) AS paid,
        iif(${isOpen}, ledger_due, NULL) AS due
      FROM finance_debt_ledger WHERE ${where} LIMIT -1)
    GROUP BY party) sums
    JOIN finance_debt_ledger ON id = first_id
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
