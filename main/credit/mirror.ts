/*
 * Brings the ledger's receivables into line with the installments of one debt. The mirrors of the
 * debt are read in one query, each installment is turned into the columns its receivable should
 * hold, and a row is written when one of these differs. The wording comes from `accountTexts`,
 * which can also be used by itself for a label. Entries that came from the Host are left as they
 * are.
 */
import { textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { accounts } from '../database/schema/finance'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { entriesFromHost } from '../finance/ledger/from-host'
import { state } from '../frame/state'
import type { CreditInstallmentRow, CreditSaleRow } from './rows'

type AccountRow = RowOf<typeof accounts>

export type MirroredDebt = Pick<CreditSaleRow, 'id' | 'sale_id' | 'source' | 'booklet_enabled' | 'booklet_code'>
export type MirroredInstallment = Pick<
  CreditInstallmentRow,
  'account_id' | 'installment_number' | 'due_date' | 'amount' | 'paid_amount' | 'status' | 'paid_at'
>

/** Each installment has a receivable that says the same. Those that do already are not written. */
export function mirrorInstallments(
  credit: MirroredDebt,
  installments: readonly MirroredInstallment[],
  count: number,
  stamp: string,
): void {
  const { db } = state
  // The sale's number is read once here; the function that comes back is then called for each
  // label without another query.
  const texts = accountTexts(credit)
  const mirrors = new Map(
    statement<AccountRow>(
      db,
      `SELECT a.id, a.amount, a.paid_amount, a.due_date, a.status, a.paid_at, a.description, a.category, a.installment,
         a.finance_customized
       FROM credit_installments i JOIN accounts a ON a.id = i.account_id WHERE i.credit_sale_id = ?`,
    )
      .all(credit.id)
      .map(account => [account.id, account]),
  )
  // What the Host says of its entries stands, also where this computer gave the debt when it was the Host itself.
  const received = entriesFromHost()
  for (const installment of installments) {
    const account = mirrors.get(installment.account_id ?? 0)
    // An installment with no receivable looks up 0, finds nothing and is passed over: missing
    // mirrors are not created here.
    if (!account || received.has(account.id!)) continue
    // A cancelled installment changes the status alone, so its receivable keeps the amounts and
    // texts it had. Texts that somebody customized are kept, while the figures are still brought
    // up to date.
    const wanted: Partial<AccountRow> =
      installment.status === 'cancelled'
        ? { status: 'cancelled' }
        : {
            ...figuresOf(installment),
            ...(account.finance_customized !== 1 && texts(`${installment.installment_number}/${count}`)),
          }
    // `updated_at` is added after the comparison. Inside `wanted`, a new stamp would make each row
    // differ and be written.
    const differs = Object.entries(wanted).some(([column, value]) => account[column as keyof AccountRow] !== value)
    if (differs) updateRow(db, accounts, account.id!, { ...wanted, updated_at: stamp })
  }
}

/**
 * An overdue installment is written as 'open' too, and the moment of payment is cleared unless it
 * is paid.
 */
function figuresOf({ amount, paid_amount, due_date, status, paid_at }: MirroredInstallment): Partial<AccountRow> {
  const paid = status === 'paid'
  return {
    amount: roundCurrency(amount),
    paid_amount: roundCurrency(paid_amount),
    due_date,
    status: paid ? 'paid' : 'open',
    paid_at: paid ? paid_at : null,
  }
}

/** How the receivables of a debt are called in the ledger, by the label "3/5". */
export function accountTexts(credit: MirroredDebt): (label: string) => Partial<AccountRow> {
  const sale = statement<{ number: string }>(state.db, 'SELECT number FROM sales WHERE id = ?').get(credit.sale_id)
  const number = textOf(sale?.number) || String(credit.sale_id)
  const [title, category] =
    credit.source === 'imported'
      ? ['Dívida importada •', 'Fiado importado']
      : credit.booklet_enabled
        ? [`Carnê ${textOf(credit.booklet_code) || number} -`, 'Carnê']
        : [`Fiado venda ${number} -`, 'Fiado / convênio']
  // For sale 120 and the label "3/5" this gives "Fiado venda 120 - parcela 3/5".
  return label => ({ description: `${title} parcela ${label}`, category, installment: label })
}
