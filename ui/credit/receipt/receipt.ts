import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import type { ReceiptRef } from '../../../main/finance/receipts/types'
import { isOpen } from '../../customers/list/lines'
import { customerOf } from '../list/installment'

/** A payment as its receipt shows it. */
export type Receipt = {
  /** Shown again, not booked just now. */
  historical?: boolean
  paymentId: number | ''
  receiptNumber: string
  customerName: string
  /** Of the debt. */
  amount: number
  tenderedAmount?: number
  changeAmount?: number
  paymentDate: string
  paymentMethod: string
  /** Payments of long ago never knew. */
  balanceAfter: number | null
  partial: boolean
  /** The customer holds so many codes that ask for another amount than is owed now. */
  outdatedCodes?: number
  postedSaleId: number | ''
  /** Of one amount over all that a customer owed. */
  receiptRef?: ReceiptRef
}

/** The customer may hold them on paper. */
export const outdatedCodesText = (count: number): string =>
  `${count} código(s) PIX ou boleto(s) já entregues ao cliente não valem mais e estão sendo encerrados. Se há um carnê, entregue o novo.`

/** The latest payment of an installment. */
export function receiptOfRow(row: CreditSummaryRow): Receipt {
  const after = row.last_balance_total_after
  return {
    historical: true,
    paymentId: row.last_payment_id ?? '',
    receiptNumber: row.last_receipt_number || `#${row.last_payment_id}`,
    customerName: customerOf(row),
    amount: row.last_payment_amount ?? 0,
    paymentDate: row.last_payment_date ?? '',
    paymentMethod: row.last_payment_method ?? '',
    balanceAfter: after,
    partial: after === null || isOpen(after),
    postedSaleId: row.last_posted_sale_id ?? '',
  }
}

/** What the payment has settled. */
export function settledText({ historical, balanceAfter, partial }: Receipt): string {
  if (historical)
    return 'Abra novamente este comprovante. Em pagamentos antigos sem saldo gravado, o documento mostra o saldo atual separadamente.'
  if (!isOpen(balanceAfter)) return 'Dívida quitada; o comprovante identifica esta quitação.'
  return partial
    ? 'Pagamento parcial; o saldo restante e os juros ficaram detalhados no recibo.'
    : 'Parcela paga; ainda existe saldo da compra para receber.'
}
