import { toCents } from '../../../../common/money'
import { normalizedImportHeader } from '../../../../common/text'

type Account = {
  type: string
  due_date: string
  document_number: string | null
  installment: string | null
  person: string | null
  amount: number
}

/** The same text for an account of a sheet and for the entry that was made of it. */
export const financeAccountSignature = (account: Account): string =>
  [
    account.type.trim().toLowerCase(),
    account.due_date.slice(0, 10),
    normalizedImportHeader(account.document_number),
    normalizedImportHeader(account.installment),
    normalizedImportHeader(account.person),
    toCents(account.amount),
  ].join('|')
