import { roundCurrency } from '../../../common/money'
import { normalizedImportHeader } from '../../../common/text'
import { creditSaleOpenBalance } from '../../credit/open-balance'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { owed } from '../list/debts'
import type { SheetValues } from './columns'
import type { PlannedRow } from './plan'

/** Names a customer's imported debt from one import to the next. */
export function customerImportKey({ external_code, document, whatsapp, email, name }: SheetValues): string {
  const identity =
    (external_code && `code:${normalizedImportHeader(external_code)}`) ||
    (document && `doc:${document}`) ||
    (whatsapp && `phone:${whatsapp}`) ||
    (email && `email:${email}`) ||
    `name:${normalizedImportHeader(name)}`
  return sha256(identity)
}

/**
 * The debt that a row brings from elsewhere; undefined when it says nothing of that. The shop's own export tells what is
 * owed here already, whatever for: only what goes beyond it comes from elsewhere.
 */
export function debtFromElsewhere({ row, customer }: PlannedRow): number | undefined {
  const { debt, noted, ownId } = row
  if (!debt?.isOwn || !customer.id) return debt?.amount
  if (customer.id === ownId && noted?.debt === debt.amount) return undefined
  const more = roundCurrency(debt.amount - owedHere(customer.id))
  return more > 0 ? roundCurrency(more + importedBefore(customerImportKey(row.values))) : undefined
}

const owedHere = (customerId: number): number =>
  roundCurrency(
    statement<{ open: number | null }>(state.db, `SELECT SUM(remaining) AS open FROM (${owed('ids')})`).get({
      ids: JSON.stringify([customerId]),
      today: businessDate(),
    })?.open,
  )

/** What is still open of the debt that an earlier import brought under the same key. */
function importedBefore(importKey: string): number {
  const debt = statement<{ id: number }>(
    state.db,
    "SELECT id FROM credit_sales WHERE import_key = ? AND source = 'imported' ORDER BY id DESC LIMIT 1",
  ).get(importKey)
  return debt ? creditSaleOpenBalance(debt.id) : 0
}
