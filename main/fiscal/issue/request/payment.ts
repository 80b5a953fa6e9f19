import { documentOf } from '../../../../common/documents'
import { type Fields, textOf } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { toCents } from '../../../../common/money'
import { foldSearchText } from '../../../../common/text'

/* How a sale was paid, in the tax office's terms. */

const codes: [code: string, rule: RegExp][] = [
  ['01', /dinheiro|cash/],
  // What the customer has with the shop from goods that came back.
  ['21', /customer.?credit|credito de devolucao/],
  // Before credit cards: the shop's own credit names itself much like them.
  ['05', /fiado|convenio|crediario|credito loja|store.?credit/],
  ['03', /credito|credit/],
  ['04', /debito|debit/],
  ['15', /boleto|bank.?slip/],
]

/** A key or a printed code that the customer pays to by hand, against a charge that a provider made for this sale. */
const isStaticPix = (words: string) =>
  /pix_manual|por chave|static|estatic/.test(words) ||
  (/\bmanual\b/.test(words) && !/checkout|mercado.?pago|pagbank|tef/.test(words))

const wordsOf = (payment: Fields, ...names: string[]) =>
  foldSearchText(names.map(name => textOf(payment[name])).join(' '))

export function paymentCode(payment: Fields): string {
  const words = wordsOf(payment, 'method_code', 'method_name', 'kind', 'provider')
  if (words.includes('pix')) return isStaticPix(words) ? '20' : '17'
  return codes.find(([, rule]) => rule.test(words))?.[0] ?? '99'
}

export type PaymentSurroundings = { salePaymentMethod: string; issuerState: string; terminalConnected: boolean }
export type FiscalRequestPayment = ReturnType<typeof fiscalRequestPayment>

const fiscalCents = (amount: unknown) => Math.max(0, toCents(amount))

function fiscalRequestPayment(payment: Fields, around: PaymentSurroundings) {
  const code = paymentCode(payment)
  const card = code === '03' || code === '04'
  const paid = fiscalCents(payment.amount)
  const received = firstFilled(payment, 'received_amount', 'receivedAmount')
  const change = firstFilled(payment, 'change_amount', 'changeAmount')
  // Cash goes out as the money that was handed over; the change is told beside it.
  const amount = code === '01' ? Math.max(paid, fiscalCents(received), paid + fiscalCents(change)) : paid
  const name = textOf(payment.method_name) || around.salePaymentMethod || 'Outros'
  const externalPaymentId = firstFilled(payment, 'external_payment_id', 'externalPaymentId')
  const byTerminal = /(^|[\s_-])tef([\s_-]|$)/.test(wordsOf(payment, 'method_code', 'method_name', 'provider'))
  return {
    code,
    methodCode: code,
    sourceMethodCode: textOf(payment.method_code),
    name,
    methodName: name,
    saleAmount: paid / 100,
    amount: amount / 100,
    receivedAmount: amount / 100,
    changeAmount: 0,
    provider: textOf(payment.provider) || 'manual',
    externalPaymentId,
    status: textOf(payment.status) || 'approved',
    integrationType: card && around.terminalConnected && byTerminal ? '1' : '2',
    acquirerCnpj: documentOf(firstFilled(payment, 'acquirer_cnpj', 'acquirerCnpj')),
    cardBrand: firstFilled(payment, 'card_brand', 'cardBrand', 'tef_card_brand'),
    authorizationCode: (
      firstFilled(payment, 'authorization_code', 'authorizationCode', 'tef_authorization_code') ||
      (card ? externalPaymentId : '')
    ).slice(0, 128),
    pixEndToEndId: firstFilled(payment, ...['pix_end_to_end_id', 'pixEndToEndId', 'end_to_end_id', 'endToEndId']).slice(
      0,
      128,
    ),
    paymentCnpj: documentOf(firstFilled(payment, 'payment_cnpj', 'paymentCnpj')),
    paymentState: (firstFilled(payment, 'payment_state', 'paymentState') || around.issuerState)
      .toUpperCase()
      .slice(0, 2),
  }
}

/** The payments add up to the sale and its change: what a rounding left open goes to the last one. */
export function fiscalRequestPayments(
  payments: readonly Fields[],
  total: unknown,
  around: PaymentSurroundings,
): FiscalRequestPayment[] {
  const rows = payments.map(payment => fiscalRequestPayment(payment, around))
  const last = rows.at(-1)
  if (!last) throw new Error('Emissão fiscal não concluída: a venda não possui forma de pagamento registrada.')
  const due = fiscalCents(total)
  const sum = rows.reduce((all, { amount }) => all + fiscalCents(amount), 0)
  if (sum < due) {
    last.amount = (fiscalCents(last.amount) + due - sum) / 100
    last.receivedAmount = Math.max(last.receivedAmount, last.amount)
  }
  const changed = rows.find(({ code }) => code === '01') ?? rows[0]!
  changed.changeAmount = Math.max(0, sum - due) / 100
  return rows
}
