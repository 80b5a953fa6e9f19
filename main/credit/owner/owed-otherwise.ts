import { type Fields, textOf } from '../../../common/fields'
import { storedList } from '../../../common/json'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ReturnFinancialPlan } from '../../returns/money/types'
import type { CreditInstallmentRow } from '../rows'
import { entriesOf, receivedElsewhere } from './owner'
import { entry, signsOf } from './signs'

/*
 * Goods come back to the counter where they were sold, and a sale is cancelled or corrected there. If that computer was the
 * Host when it gave them on credit, the debt is the new Host's by now: it hears what is no longer owed, and what is again.
 */

/** By how much each return, and each exchange for something cheaper, has lessened which installments of its sale. */
const lessened = `(SELECT return_id, sale_id, debt_json, created_at FROM sale_return_financials447 WHERE debt_cents > 0
  UNION ALL SELECT return_id, sale_id, COALESCE(receipt_json -> '$.debt', '[]'), created_at FROM fashion_exchanges)`

const isLater = (moment: string, since: string) => `julianday(${moment}) > julianday(${since})`

/** Of which something changed since a moment. */
export const salesOwedOtherwise = `id IN (
    SELECT f.sale_id FROM ${lessened} f JOIN product_returns r ON r.id = f.return_id
    WHERE ${isLater('MAX(f.created_at, COALESCE(r.cancelled_at, f.created_at))', '@since')}
    UNION SELECT sale_id FROM credit_sales WHERE status = 'cancelled' AND ${isLater('updated_at', '@since')})`

/** Cancelled with its sale, or dropped when that turned out to be paid at once. */
export const cancelledDebts = ({ id, sync_uuid, status }: Fields): object[] =>
  status !== 'cancelled' && status !== 'completed'
    ? []
    : statement<{ id: number }>(state.db, "SELECT id FROM credit_sales WHERE sale_id = ? AND status = 'cancelled'")
        .all(id)
        .filter(debt => receivedElsewhere(debt.id))
        .map(debt => ({
          id: `${textOf(sync_uuid)}:${debt.id}`,
          cancelled: entriesOf([debt.id])
            .flatMap(account => entry(account) ?? [])
            .map(signsOf),
        }))

type Lessened = Pick<ReturnFinancialPlan['debt'][number], 'id' | 'creditSaleId' | 'amountCents'>
type Returned = { number: string; debt_json: string; isNew: 0 | 1 | null; isUndone: 0 | 1 | null }

/** What returns took off its installments since then, and gave back where they were a mistake. */
export const returnedDebts = ({ id }: Fields, since: string): object[] =>
  statement<Returned>(
    state.db,
    `SELECT r.return_number AS number, f.debt_json, ${isLater('f.created_at', '@since')} AS isNew,
       r.status = 'cancelled' AND ${isLater('r.cancelled_at', '@since')} AS isUndone
     FROM ${lessened} f JOIN product_returns r ON r.id = f.return_id WHERE f.sale_id = @id ORDER BY r.id`,
  )
    .all({ id, since })
    .flatMap(({ number, debt_json, isNew, isUndone }) =>
      storedList<Lessened>(debt_json).flatMap(({ id: installment, creditSaleId, ...part }) => {
        const of = receivedElsewhere(creditSaleId) ? entryOfInstallment(installment) : undefined
        if (!of) return []
        const [piece, less] = [`${number}/${installment}`, part.amountCents / 100]
        return [
          ...(isNew ? [{ id: piece, ...signsOf(of), less, isUndone }] : []),
          ...(isUndone ? [{ id: `${piece}/-`, ...signsOf(of), less: -less, undoes: isNew ? piece : '' }] : []),
        ]
      }),
    )

const entryOfInstallment = (id: number) =>
  entry(statement<CreditInstallmentRow>(state.db, 'SELECT * FROM credit_installments WHERE id = ?').get(id)?.account_id)
