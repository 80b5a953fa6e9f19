/*
 * Writes the WhatsApp message for a received payment, along one of three paths. A payment with a
 * finance reference takes its text from the finance receipt, one that belongs to a group lists the
 * installments it reduced, and the rest get the message for a single installment. That last one
 * may come from the shop's template. The texts share their greeting, method and closing lines, and
 * the caller gets the phone and message back with ids that depend on the path.
 */
import { dayText } from '../../../../common/dates'
import { textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { currency } from '../../../../common/money'
import { financeReceipt458 } from '../../../finance/receipts/receipt'
import { creditRef } from '../../../finance/receipts/stored'
import { creditBookletInstallments } from '../../booklet/booklet'
import { type CreditPaymentGroupState, creditPaymentGroupState, type GroupAllocation } from '../../customer-debt/group'
import { isOwed, openBalance, settledBelow } from '../../open-balance'
import { type CreditPaymentDetails, creditPaymentReceiptState } from '../../receive/details'
import { leftOr, receiptNumberOf, receivedPayment } from '../paid'
import { debtKind, goodsOf, soldText } from '../words'
import { inOwnWords, storeName } from './own-words'

/** What a customer keeps in the chat for a payment. */
export function creditPaymentWhatsAppReceipt(paymentId: unknown) {
  const payment = receivedPayment(paymentId)
  const wholeDebt = creditRef(payment.id)
  // Asked before the group, so a payment with such a reference returns here and the texts below
  // are not built.
  if (wholeDebt) {
    const { recipients, message } = financeReceipt458(wholeDebt)
    // The first recipient gets the message; when there is none, the phone is empty and the
    // customer id undefined.
    return { phone: recipients[0]?.phone ?? '', message, customerId: recipients[0]?.id }
  }
  const phone = payment.customer_phone
  const group = creditPaymentGroupState(payment)
  // No group means that the payment concerns one installment.
  if (!group)
    return {
      phone,
      message: singleMessage(payment),
      paymentId: payment.id,
      creditSaleId: payment.credit_sale_id,
      installmentId: payment.installment_id,
    }
  return {
    phone,
    message: groupMessage(payment, group),
    paymentId: payment.id,
    paymentGroup: payment.payment_group,
    customerId: payment.customer_id,
    amount: group.amount,
    balanceAfter: group.balanceAfter,
    allocations: group.allocations,
  }
}

/**
 * Serves as the heading of a settled group and as the replacement title in singleMessage, so both
 * read alike.
 */
const settledTitle = 'COMPROVANTE DE QUITAÇÃO'
const settledMark = '*QUITADO* ✅'

const head = (title: string, { customer_name }: CreditPaymentDetails) => [
  `✅ *${title} — ${storeName()}*`,
  '',
  `Olá, ${customer_name}! Seu pagamento foi registrado com sucesso.`,
  '',
]
const methodOf = ({ payment_method }: CreditPaymentDetails) => textOf(payment_method) || 'Não informada'
const how = (payment: CreditPaymentDetails) => [
  `📅 *Data do pagamento:* ${dayText(payment.payment_date) || 'não informada'}`,
  `💳 *Forma de pagamento:* ${methodOf(payment)}`,
]
/**
 * The note brings its own blank line, so leaving it out does not leave a gap.
 */
const end = ({ note }: CreditPaymentDetails) => [
  ...(textOf(note) ? ['', `*Observação:* ${textOf(note)}`] : []),
  '',
  'Obrigado! Guarde esta mensagem como comprovante. 🙏',
]

function groupMessage(payment: CreditPaymentDetails, group: CreditPaymentGroupState): string {
  // tenderedAmount is what was handed over and amount what reduced the debt; change and store
  // credit are told when above zero. The current balance gets a line of its own once it differs
  // from the one right after this payment.
  const { before, changeAmount, storeCreditGenerated, balanceAfter, currentBalance } = group
  return [
    ...head(group.settled ? settledTitle : 'PAGAMENTO DA DÍVIDA', payment),
    `🧾 *Recibo:* ${receiptNumberOf(payment)}`,
    ...how(payment),
    `📚 *Dívida total antes:* ${before === null ? 'não informada' : currency(before)}`,
    `💰 *Valor recebido:* *${currency(group.tenderedAmount)}*`,
    `✅ *Aplicado nas parcelas:* *${currency(group.amount)}*`,
    ...(changeAmount > 0 ? [`💵 *Troco devolvido:* ${currency(changeAmount)}`] : []),
    ...(storeCreditGenerated > 0 ? [`🎁 *Crédito gerado para o cliente:* ${currency(storeCreditGenerated)}`] : []),
    '',
    '*Parcelas abatidas:*',
    ...group.allocations.map(allocationLine),
    '',
    `*Saldo total após o pagamento:* ${leftOr(balanceAfter, settledMark)}`,
    ...(currentBalance === balanceAfter
      ? []
      : [`*Saldo atual após movimentações posteriores:* ${leftOr(currentBalance)}`]),
    ...end(payment),
  ].join('\n')
}

function allocationLine(allocation: GroupAllocation): string {
  const { bookletEnabled, saleNumber, installmentNumber, installments, amountApplied, balanceAfter } = allocation
  // A missing or zero number is shown as 1, which gives parcela 1/1 for a debt without
  // installments.
  const installment = `parcela ${installmentNumber || 1}/${installments || 1}`
  // The reversal is asked first, because the balance says nothing about it. A remainder up to
  // settledBelow counts as paid, so a trace left by rounding does not read as PARCIAL.
  const left = allocation.takenBack
    ? 'ESTORNADA'
    : balanceAfter > settledBelow
      ? `PARCIAL • falta ${currency(balanceAfter)}`
      : 'QUITADA ✅'
  return `• ${debtKind(bookletEnabled)} ${saleNumber} • ${installment}: *${currency(amountApplied)}* — ${left}`
}

function singleMessage(payment: CreditPaymentDetails): string {
  const state = creditPaymentReceiptState(payment)
  // Falls back to the applied amount just when no tendered amount is stored; a stored zero stays
  // zero.
  const tendered = currency(payment.tendered_amount ?? payment.amount)
  // With nothing left, the mark for settled appears if this payment settled the debt, otherwise a
  // plain zero amount.
  const left = leftOr(state.balanceAfter, state.settledByThisPayment ? settledMark : currency(0))
  // These are the installments open at the time of sending, so a message sent again later can list
  // fewer than the first one.
  const next = creditBookletInstallments(payment.credit_sale_id)
    .filter(isOwed)
    .map(one => {
      const number = `${one.installment_number}/${payment.installments}`
      return `• ${number} — ${currency(openBalance(one))} — vence ${dayText(one.due_date)}`
    })
  // The heading comes with the lines or not at all, so it does not stand over an empty list.
  const nextLines = next.length ? ['*Próximas parcelas:*', ...next] : []
  const note = textOf(payment.note)
  // Both valor_pago and total carry the money handed over, not the part applied to the debt. With
  // no open installments, parcelas gets a sentence in place of the list.
  const own = inOwnWords('credit_paid', {
    empresa: storeName(),
    cliente: payment.customer_name,
    venda: payment.sale_number,
    recibo: payment.receipt_number,
    parcela_atual: `${payment.installment_number}/${payment.installments}`,
    data: dayText(payment.payment_date) || 'não informada',
    pagamento: methodOf(payment),
    valor_pago: tendered,
    total: tendered,
    saldo: left,
    parcelas:
      nextLines.join('\n') ||
      (state.settledByThisPayment ? '✅ Crediário quitado neste pagamento.' : 'Sem parcelas em aberto atualmente.'),
    observacao: note && `📝 *Observação:* ${note}`,
  })
  // The shop's text wins when it is not empty. The title is exchanged afterwards and without
  // regard to case, so a template that starts with Pagamento recebido also turns into the proof of
  // settlement when this payment cleared the debt.
  const message =
    own ||
    [
      ...usual(payment, tendered),
      ...balance(state, left),
      ...(next.length ? ['', ...nextLines] : []),
      ...end(payment),
    ].join('\n')
  // A title that the shop wrote itself follows, too.
  return state.settledByThisPayment ? message.replace(/PAGAMENTO RECEBIDO/gi, settledTitle) : message
}

function balance(state: ReturnType<typeof creditPaymentReceiptState>, left: string): string[] {
  // When the balance of that time is not available, the label says that the figure is the current
  // one.
  const label = state.historicalBalanceAvailable ? 'Saldo após este pagamento' : 'Saldo atual da compra'
  return [
    '',
    `*${label}:* ${left}`,
    ...(state.hasLaterPayment ? [`*Saldo atual após pagamentos posteriores:* ${leftOr(state.currentBalance)}`] : []),
  ]
}

function usual(payment: CreditPaymentDetails, tendered: string): string[] {
  // balance_before belongs to the installment, not to the whole debt. With 40 before and 15
  // applied, 25 remains, which is above settledBelow, so the line for a partial payment appears.
  const { amount, store_credit_generated: credit, change_amount: change, balance_before: before } = payment
  // Shown with store credit or change, where the money received and the part applied to the debt
  // differ.
  const applied = `✅ *Aplicado na dívida:* ${currency(amount)}`
  const goods = goodsOf(payment.sale_id).map(item => `• ${soldText(item)} — ${currency(item.total)}`)
  // The stored list has one entry for each installment that the rest was spread over; an empty
  // list counts as one.
  const carried = storedList(payment.distribution_json).length || 1
  return [
    ...head('PAGAMENTO RECEBIDO', payment),
    `🧾 *Recibo:* ${payment.receipt_number}`,
    `🛍️ *Venda:* #${payment.sale_number}`,
    `📌 *Parcela paga:* ${payment.installment_number}/${payment.installments}`,
    ...how(payment),
    `💰 *Valor recebido:* *${tendered}*`,
    ...(credit > 0 ? [applied, `🎁 *Crédito para próximas compras:* *${currency(credit)}*`] : []),
    ...(change > 0 ? [applied, `💵 *Troco devolvido:* *${currency(change)}*`] : []),
    ...(goods.length ? ['', '*Produtos da compra:*', ...goods] : []),
    ...(before - amount > settledBelow
      ? [`↪️ *Pagamento parcial:* faltavam ${currency(before)} nesta parcela antes do recebimento.`]
      : []),
    ...(payment.carry_total > 0
      ? [`🔁 *Saldo reparcelado:* ${currency(payment.carry_total)} em ${carried} parcela(s).`]
      : []),
  ]
}
