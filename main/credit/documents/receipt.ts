/*
 * Turns a payment into the HTML of its receipt. The payment is first checked to be still standing;
 * then the way it was received decides the paper: one for a whole debt, one for a group of
 * payments, or one for a single installment. The single receipt is put together here from the
 * payment's stored figures and the state worked out for it, and rows that would say nothing are
 * left out.
 */
import { dayText } from '../../../common/dates'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { storedList } from '../../../common/json'
import { currency } from '../../../common/money'
import { financeReceipt458 } from '../../finance/receipts/receipt'
import { creditRef } from '../../finance/receipts/stored'
import { compactPrintHtml } from '../../reports/compact-print'
import { section } from '../../reports/report-rows'
import { creditPaymentGroupState } from '../customer-debt/group'
import type { CarryShare } from '../receive/carry'
import { type CreditPaymentDetails, creditPaymentReceiptState } from '../receive/details'
import { row, rowIfAny, total, words } from './elements'
import { groupReceiptHtml } from './group-receipt'
import { leftOr, receiptEnd, receiptHead, receivedPayment } from './paid'
import { goodsOf, soldText } from './words'

/** What a customer holds for one payment, as a page of the receipt printer. */
export function creditReceiptHtml(paymentId: number): string {
  // Throws for an unknown or reversed payment, so none of the three papers can be made for one.
  const payment = receivedPayment(paymentId)
  // Asked before the group, because a payment that belongs to a whole-debt receipt must show that
  // one, whichever payment of it was given.
  const wholeDebt = creditRef(payment.id)
  if (wholeDebt) return financeReceipt458(wholeDebt).html
  const group = creditPaymentGroupState(payment)
  return group ? groupReceiptHtml(payment, group) : singleReceiptHtml(payment)
}

function singleReceiptHtml(payment: CreditPaymentDetails): string {
  const state = creditPaymentReceiptState(payment)
  const { amount, store_credit_generated: credit, change_amount: change } = payment
  // Empty for a debt without sale items here; the heading for goods is then dropped along with the
  // rows.
  const goods = goodsOf(payment.sale_id)
  // The installments that the rest was spread over. With none, both their section and the warning
  // about old codes are missing.
  const shares = storedList<CarryShare>(payment.distribution_json)
  // If 50 is handed over, 40 goes to the debt and 10 comes back, the paper shows all three
  // figures; without change or credit the applied amount gets no row. A missing tendered amount
  // falls back to the applied one. The balance is named as the one after this payment only where
  // that is known, otherwise as the current one. At zero it reads QUITADO only if this payment
  // settled the debt, else R$ 0,00.
  return compactPrintHtml(
    state.settledByThisPayment ? 'COMPROVANTE DE QUITAÇÃO' : 'RECIBO DE PAGAMENTO DO FIADO',
    [
      receiptHead(payment),
      section('CLIENTE E COMPRA'),
      row('Cliente', payment.customer_name),
      row('Documento', documentText(payment.customer_document) || 'Não informado'),
      row('Venda', payment.sale_number),
      row('Parcela recebida', `${payment.installment_number}/${payment.installments}`),
      ...(goods.length ? [section('PRODUTOS DA COMPRA')] : []),
      ...goods.map(item => row(soldText(item), currency(item.total))),
      section('RECEBIMENTO'),
      total('VALOR ENTREGUE', currency(payment.tendered_amount ?? amount)),
      ...(credit > 0 || change > 0 ? [row('Aplicado na dívida', currency(amount))] : []),
      ...rowIfAny('Crédito do cliente gerado', credit),
      ...(change > 0 ? [total('TROCO DEVOLVIDO', currency(change))] : []),
      row('Forma de pagamento', textOf(payment.payment_method) || 'Não informado'),
      row('Saldo desta parcela antes', currency(payment.balance_before)),
      row('Saldo transferido', currency(payment.carried_principal)),
      row('Novos juros', currency(payment.carry_interest_amount)),
      row('Novo saldo parcelado', currency(payment.carry_total)),
      total(
        state.historicalBalanceAvailable ? 'SALDO APÓS ESTE PAGAMENTO' : 'SALDO ATUAL DA COMPRA',
        leftOr(state.balanceAfter, state.settledByThisPayment ? 'QUITADO' : currency(0)),
      ),
      ...(state.hasLaterPayment ? [row('Saldo atual após pagamentos posteriores', leftOr(state.currentBalance))] : []),
      ...(shares.length ? [section('NOVAS PARCELAS DO SALDO')] : []),
      ...shares.map(newInstallment),
      ...(shares.length && payment.booklet_enabled ? [words(oldCodes)] : []),
      ...receiptEnd(payment, 'Pagamento registrado com segurança no QuorvoOnline.'),
    ].join('\n'),
  )
}

/**
 * Printed only for debts with a booklet whose rest was spread anew.
 */
const oldCodes =
  'Os códigos PIX já impressos para estas parcelas não valem mais. Peça o carnê atualizado antes de pagar.'

/** What is to be paid on that day, and what it is made of. */
function newInstallment({ installmentNumber, dueDate, principal, interest, amount, due = amount }: CarryShare): string {
  // With 25 carried over and 65 due that day, the other 40 is the installment that was there
  // already, shown as "+ parcela R$ 40,00". A share stored without due takes its own amount, and
  // the addition is left out.
  const before = due > amount ? ` + parcela ${currency(due - amount)}` : ''
  return row(
    `${installmentNumber}ª • ${dayText(dueDate)}`,
    currency(due),
    `Saldo ${currency(principal)} + juros ${currency(interest)}${before}`,
  )
}
