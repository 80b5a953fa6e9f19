import type { LedgerGroup, LedgerTotals } from '../../../common/finance/ledger'
import { roundCurrency } from '../../../common/money'
import { readCurrent } from '../../database/caches/read-current'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { isOpen, isOverdue, isUnlinked, type LedgerCondition } from './filter'

type Sums = { totals: LedgerTotals; groups: LedgerGroup[] }
type GroupRow = LedgerGroup & Pick<LedgerTotals, 'overdue' | 'unlinked'>
type Row = GroupRow & { [Figure in keyof LedgerTotals as `all_${Figure}`]: number }

const figures = ['count', 'total', 'paid', 'remaining', 'overdue', 'unlinked'] as const

const partyKey = `CASE WHEN linked_customer_id > 0 THEN 'c:' || linked_customer_id
  WHEN supplier_id > 0 THEN 's:' || supplier_id ELSE 'a:' || id END`

/**
 * Each entry is looked at once: its figures first, which the inner limit keeps from being worked out again for every sum,
 * then the sums of each party, and of these those of all. Names are looked up at the end, once for each party.
 */
const sumsWhere = (where: string) => `
  SELECT *, ${figures.map(figure => `TOTAL(${figure}) OVER () AS all_${figure}`).join(', ')},
    (SELECT party_name FROM finance_debt_ledger WHERE id = first_id) AS party_name
  FROM (
    SELECT type, customer_id, supplier_id, party_key, count(*) AS count, TOTAL(amount) AS total, TOTAL(paid) AS paid,
      TOTAL(open) AS remaining, TOTAL(open * is_overdue) AS overdue, SUM(is_unlinked) AS unlinked,
      MIN(iif(open IS NULL, NULL, ledger_due)) AS next_due, MIN(id) AS first_id
    FROM (
      SELECT id, type, linked_customer_id AS customer_id, supplier_id, ${partyKey} AS party_key, ledger_due,
        iif(ledger_status = 'cancelled', NULL, ledger_amount) AS amount,
        iif(ledger_status = 'cancelled', NULL, ledger_paid) AS paid,
        iif(${isOpen}, MAX(0, ledger_amount - ledger_paid), NULL) AS open,
        ${isOverdue} AS is_overdue, ${isUnlinked} AS is_unlinked
      FROM finance_debt_ledger WHERE ${where} LIMIT -1)
    GROUP BY type, party_key)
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
