/*
 * Writes the receipt for a payment on credit and puts it in the outbox. The payment is read first,
 * then its group: a group gives one message over all its allocations, a payment without one gives
 * a message about its own sale. Both kinds share the recipient and the basic context, and carry
 * amounts in cents.
 */
import { toCents } from '../../common/money'
import { type CreditPaymentGroupState, creditPaymentGroupState } from '../credit/customer-debt/group'
import { type CreditPaymentDetails, creditPaymentDetails } from '../credit/receive/details'
import { companyWhatsappInstallments } from './installments'
import type { CompanyMessage } from './notify-company'
import { scheduleCompanyWhatsapp } from './outbox/schedule'
import { companyWhatsappStoreName } from './store-name'

/** Thanks a customer by WhatsApp for a payment and says what is left. True when the message is on its way. */
export function scheduleCreditPaymentMessage(paymentId: number): boolean {
  const message = companyWhatsappPaymentContext(paymentId)
  // An unknown payment gives false, and the outbox is not touched.
  return message !== null && scheduleCompanyWhatsapp(message)
}

/** What is told of a payment: of this one, or of all that one receipt paid. */
export function companyWhatsappPaymentContext(paymentId: number): CompanyMessage | null {
  const payment = creditPaymentDetails(paymentId)
  if (!payment) return null
  const group = creditPaymentGroupState(payment)
  return group ? ofGroup(payment, group) : ofOne(payment)
}

/**
 * A booklet with something left gives "booklet_partial", a plain debt paid in full "payment_paid".
 */
const eventOf = (booklet: boolean, settled: boolean) =>
  `${booklet ? 'booklet' : 'payment'}_${settled ? 'paid' : 'partial'}`

/**
 * With localPaymentId set, the outbox sends the stored context as it is, so a late receipt still
 * shows the balance after this payment.
 */
const common = (payment: CreditPaymentDetails) => ({
  phone: payment.customer_phone,
  customerKey: String(payment.customer_id),
  consentGranted: true as const,
  localPaymentId: payment.id,
})

const paid = (payment: CreditPaymentDetails) => ({
  store_name: companyWhatsappStoreName(),
  customer_name: payment.customer_name,
  payment_date: payment.payment_date,
  payment_method: payment.payment_method ?? '',
  statement_url: '',
})

function ofGroup(payment: CreditPaymentDetails, group: CreditPaymentGroupState): CompanyMessage {
  const { allocations, settled, amount, balanceAfter } = group
  // The length is checked because every() is true for an empty list. One allocation outside a
  // booklet makes the whole group a plain payment.
  const isBooklet = allocations.length > 0 && allocations.every(({ bookletEnabled }) => bookletEnabled)
  // A group can span several sales, so the customer is the entity and the group the qualifier. No
  // single booklet or instalment fits, hence the empty code and the number 0.
  return {
    ...common(payment),
    event: eventOf(isBooklet, settled),
    entityId: String(payment.customer_id),
    qualifier: `payment-${payment.payment_group}`,
    context: {
      ...paid(payment),
      reference: `Dívida consolidada • ${payment.payment_group}`,
      paid_amount: toCents(amount),
      balance_amount: toCents(balanceAfter),
      installments_summary: allocations.map(one => ({
        number: one.installmentNumber,
        count: one.installments,
        due_date: one.dueDate,
        amount_cents: toCents(one.balanceAfter),
        applied_cents: toCents(one.amountApplied),
        reference: String(one.saleNumber),
        status: one.settled ? 'paid' : 'open',
        status_label: one.settled ? 'Paga' : 'Em aberto',
      })),
      booklet_code: '',
      installment_number: 0,
      installment_count: allocations.length,
    },
  }
}

function ofOne(payment: CreditPaymentDetails): CompanyMessage {
  const summary = companyWhatsappInstallments(payment.credit_sale_id)
  // The summary is in cents already. With one part paid, 2000 open on the second and 5000 on the
  // third, 7000 is left and the event ends in "partial".
  const left = summary.reduce((sum, { status, amount_cents }) => sum + (status === 'paid' ? 0 : amount_cents), 0)
  // The payment's id as qualifier keeps two payments on the same sale apart.
  return {
    ...common(payment),
    localCreditSaleId: payment.credit_sale_id,
    event: eventOf(payment.booklet_enabled === 1, left === 0),
    entityId: String(payment.credit_sale_id),
    qualifier: `payment-${payment.id}`,
    context: {
      ...paid(payment),
      reference: `Venda #${payment.sale_number}`,
      paid_amount: toCents(payment.amount),
      balance_amount: left,
      installments_summary: summary,
      booklet_code: payment.booklet_code ?? '',
      installment_number: payment.installment_number || 1,
      installment_count: payment.installments || summary.length || 1,
    },
  }
}
