/*
 * Builds the compact print of one payment that was spread over several installments. The payment
 * supplies customer, method and the head and end of the paper, while the group supplies the sums
 * and the allocations. The rows are joined in reading order: debt before, money handed over, what
 * it paid off, and what was left.
 */
import { dayText } from '../../../common/dates'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { compactPrintHtml } from '../../reports/compact-print'
import { section } from '../../reports/report-rows'
import type { CreditPaymentGroupState, GroupAllocation } from '../customer-debt/group'
import type { CreditPaymentDetails } from '../receive/details'
import { row, rowIfAny, total } from './elements'
import { leftOr, receiptEnd, receiptHead } from './paid'
import { debtKind } from './words'

/** One amount that was received for several installments at once. */
export function groupReceiptHtml(payment: CreditPaymentDetails, group: CreditPaymentGroupState): string {
  // balanceAfter is the debt right after this payment and currentBalance the debt now; the row for
  // the current one appears when the two differ. A before of null means unknown and is printed as
  // Não informado, not as zero.
  const { allocations, before, balanceAfter, currentBalance, changeAmount } = group
  return compactPrintHtml(
    group.settled ? 'COMPROVANTE DE QUITAÇÃO' : 'RECIBO DA DÍVIDA',
    [
      receiptHead(payment),
      section('CLIENTE'),
      row('Cliente', payment.customer_name),
      row('Documento', documentText(payment.customer_document) || 'Não informado'),
      section('RECEBIMENTO CONSOLIDADO'),
      row('Dívida total antes', before === null ? 'Não informado' : currency(before)),
      total('VALOR ENTREGUE', currency(group.tenderedAmount)),
      row('Aplicado nas parcelas', currency(group.amount)),
      ...rowIfAny('Crédito gerado', group.storeCreditGenerated),
      ...(changeAmount > 0 ? [total('TROCO DEVOLVIDO', currency(changeAmount))] : []),
      row('Forma de pagamento', textOf(payment.payment_method) || 'Não informado'),
      section('PARCELAS ABATIDAS'),
      ...allocations.map(allocationRow),
      total('SALDO TOTAL APÓS O PAGAMENTO', leftOr(balanceAfter)),
      ...(currentBalance === balanceAfter
        ? []
        : [row('Saldo atual após movimentações posteriores', leftOr(currentBalance))]),
      ...receiptEnd(payment, `${allocations.length} parcela(s) abatida(s) com segurança no QuorvoOnline.`),
    ].join('\n'),
  )
}

function allocationRow(allocation: GroupAllocation): string {
  // takenBack is asked first, so a reversed allocation reads ESTORNADA whatever its balance.
  // Otherwise an empty text from leftOr means QUITADA.
  const { saleNumber, installmentNumber, installments, dueDate, amountApplied, balanceAfter, takenBack } = allocation
  // The empty second argument replaces the usual wording for nothing left, so the text can serve
  // as a yes or no below.
  const left = leftOr(balanceAfter, '')
  return row(
    `${debtKind(allocation.bookletEnabled)} ${saleNumber}`,
    [currency(amountApplied), takenBack ? 'ESTORNADA' : left ? `Falta ${left}` : 'QUITADA'],
    `Parcela ${installmentNumber || 1}/${installments || 1} • ${dayText(dueDate)}`,
  )
}
