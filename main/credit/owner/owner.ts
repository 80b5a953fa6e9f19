import { statement } from '../../database/statements'
import { assertNotHostManaged, atHostOnly, entriesFromHost } from '../../finance/ledger/from-host'
import { state } from '../../frame/state'

/*
 * A debt has one owner. What a terminal gave on credit is paid there; what the Host has in its books, there. A computer that
 * was the Host has the installments of its debts still, but they are the new Host's: paid at both, they would be paid twice.
 */

/** The debts here that are the Host's. With one installment a debt is, also those that were added to it later. */
export function debtsOfHost(): ReadonlySet<number> {
  const entries = entriesFromHost()
  if (!entries.size) return new Set()
  return new Set(
    statement<number>(
      state.db,
      `SELECT DISTINCT credit_sale_id FROM credit_installments WHERE account_id IN (SELECT value FROM json_each(?))`,
    )
      .pluck()
      .all(JSON.stringify([...entries])) as number[],
  )
}

export const entriesOf = (creditSaleIds: readonly number[]): number[] =>
  statement<number>(
    state.db,
    `SELECT account_id FROM credit_installments
     WHERE credit_sale_id IN (SELECT value FROM json_each(?)) AND account_id IS NOT NULL`,
  )
    .pluck()
    .all(JSON.stringify(creditSaleIds)) as number[]

/** Empty where money for this debt may be taken here. */
export function receivedElsewhere(creditSaleId: number): string {
  const received = entriesFromHost()
  return received.size && entriesOf([creditSaleId]).some(id => received.has(id)) ? atHostOnly() : ''
}

/** Whoever receives money for a debt, or changes it, asks first. */
export const assertOwnDebts = (...creditSaleIds: readonly number[]): void =>
  assertNotHostManaged(entriesOf(creditSaleIds))
