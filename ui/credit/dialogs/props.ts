import type { CustomerDebtReceiveAnswer } from '../../../main/credit/customer-debt/types'
import type { ReceiptRef } from '../../../main/finance/receipts/types'
import type { ResultOf } from '../../../main/program/channels'
import type { Receipt } from '../receipt/receipt'

/**
 * Who mounts a dialog takes it away again, on both calls. What was done is told by the dialog itself, with what failed
 * beside it, and the conversation with the customer opens from there; its opener reads its list again and may show the answer.
 */
type Dialog<Answer> = { onClose(): void; onDone(answer: Answer): void }

/** Receives money for one installment: all of it, a part, or more than is owed. */
export type CreditReceiveDialogProps = { creditSaleId: number; installmentId: number } & Dialog<
  Omit<Receipt, 'customerName'>
>

/** One amount over all that a customer owes, oldest first. */
export type CustomerDebtDialogProps = { customerId: number } & Dialog<CustomerDebtReceiveAnswer>

/** How the rest of an imported debt, or of one that was typed in by hand, is paid from now on. */
export type AgreementDialogProps = { creditSaleId: number } & Dialog<ResultOf<'credit:agreement:update'>>

/** A debt without a sale. The customer may be known already. */
export type ManualDebtDialogProps = { customerId?: number } & Dialog<ResultOf<'credit:manual-create'>>

type OfDebt = { creditSaleId: number /** Left out: the whole debt. */; installmentId?: number; quoteId?: undefined }
/** A quote that became a sale on credit: its debt and its sale follow. */
type OfQuote = { quoteId: number }

/** Says by hand that a debt is paid, open, cancelled or gone. What was done is told by the opener, who knows its name. */
export type CreditStatusDialogProps = (OfDebt | OfQuote) & {
  /** What is chosen at first; left out: open. */
  status?: 'open' | 'paid' | 'cancelled'
  onClose(): void
  /** With the quote as it stands then, where it was one. */
  onDone(quote?: ResultOf<'quotes:status'>): void
}

/** Prints, saves or sends a receipt. Stands inside a dialog or a page; it brings no frame of its own. */
export type FinancialReceiptActionsProps = { receiptRef: ReceiptRef }
