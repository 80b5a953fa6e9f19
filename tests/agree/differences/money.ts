/*
 * Holds the money in each till's database against the books: drawers, closed registers, what
 * customers owe, paid baths and bills. What a till should know depends on where it was written
 * down, so debts and bills are filtered by `knownAt` before they are added up. Each generator
 * yields a sentence for a difference and changes nothing.
 */
import { roundCurrency } from '../../../common/money'
import { sumOf } from '../books'
import type { Day } from '../day'
import { rowsOf, said } from './read'

export function* drawers({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    // All sessions count, closed ones too, because the books keep one running sum for each
    // computer: a register opened twice with 1000 has 2000 there before any sale.
    const sessions = till.db.prepare<[], number>('SELECT id FROM cash_sessions').pluck().all()
    const drawer = sumOf(sessions.map(id => till.modules.cashSessionSummary(id)!.drawerExpected))
    if (drawer !== books.drawers[at]) yield `Drawer ${at + 1}: ${drawer} in place of ${books.drawers[at]}`
  }
}

/** The register has closed where the office asked for it, and knows who looked at it. */
export function* closings({ books, tills }: Day): Generator<string> {
  for (const { at, session } of books.closings) {
    // A session that the till doesn't have leaves `found` undefined and is told as well.
    const [found] = rowsOf(tills[at]!, `SELECT status, reviewed_by FROM cash_sessions WHERE id = ${session}`)
    if (found?.status !== 'closed' || found.reviewed_by !== 'Dona Rita')
      yield `Register ${at + 1}: session ${session} is ${said(found)}`
  }
}

/** What the ledger says that a customer owes, and what counts against the limit. */
export function* debts({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    const customers = rowsOf(
      till,
      `SELECT c.phone, c.credit_balance AS balance,
         (SELECT COALESCE(sum(a.amount - a.paid_amount), 0) FROM accounts a WHERE a.customer_id = c.id
            AND a.type = 'receivable' AND a.deleted_at = '' AND a.status IN ('open', 'overdue')) AS ledger
       FROM customers c`,
    )
    // Two figures for each phone, the ledger's and the balance on the customer, which have to
    // agree with each other and with the books.
    const owed = new Map(customers.map(row => [row.phone, [row.ledger, row.balance].map(roundCurrency)]))
    for (const { mark } of books.customers.filter(one => books.knownAt(at, one))) {
      // A debt written down at a till that is not the Host is expected at that till alone.
      const open = books.debts.filter(debt => debt.mark === mark && books.knownAt(at, debt)).map(debt => debt.open)
      const wanted = sumOf(open)
      // Compared as text, since two arrays are never equal by themselves. A customer whom the till
      // lacks differs even when nothing is owed.
      if (said(owed.get(mark)) !== said([wanted, wanted]))
        yield `Computer ${at + 1}: ${mark} owes ${said(owed.get(mark))} in place of ${wanted}`
    }
  }
}

/** How many baths the plan has paid, whoever gave them. */
export function* baths({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    const [found] = rowsOf(till, 'SELECT credits_used AS used FROM petshop_plan_contracts')
    // A till without a contract is passed over: on a day that shares no sales, no plan is sold.
    if (found && found.used !== books.baths) yield `Computer ${at + 1}: ${found.used} baths in place of ${books.baths}`
  }
}

/** What the shop has to pay; a till knows it from the Host. */
export function* bills({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    const open = "SELECT sum(amount - paid_amount) AS open FROM accounts WHERE type = 'payable' AND deleted_at = ''"
    const found = roundCurrency(rowsOf(till, open)[0]!.open)
    // After the Host has moved, its bills carry the new place, so they are expected on every till.
    const wanted = sumOf(books.bills.filter(bill => books.knownAt(at, bill)).map(({ amount }) => amount))
    if (found !== wanted) yield `Computer ${at + 1}: the bills are ${found} in place of ${wanted}`
  }
}
