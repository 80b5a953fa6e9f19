/*
 * Writes the WhatsApp text for one installment of a booklet and gathers what goes with it: the
 * phone number, the payment address and the Pix code. It picks the page, lets chargeOf decide
 * whether its code may still be paid, and has waysToPay turn that into lines. Nothing is sent or
 * stored here; the caller opens the chat with the result.
 */
import { dayText } from '../../../../common/dates'
import { textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { companyWhatsappStoreName } from '../../../whatsapp/store-name'
import { creditBookletInstallments, creditBookletRow } from '../../booklet/booklet'
import { bookletCode } from '../../booklet/provider'
import type { BookletInstallment } from '../../booklet/types'
import { isOwed, openBalance } from '../../open-balance'
import { chargeOf, type PageCharge } from './charge'
import { bookletBalance, paymentInstructions } from './paper'

/**
 * A provider that isn't listed, such as 'manual', gives an empty name, and the message then asks
 * for proof of payment instead of promising that it is booked by itself.
 */
const providers: Record<string, string> = { stone: 'Stone', pagbank: 'PagBank', mercadopago: 'Mercado Pago' }

/** What a customer reads about one page of a booklet, with what it takes to pay it; without a page, the next one due. */
export function creditBookletWhatsappReceipt(creditSaleId: unknown, installmentId?: number | null) {
  const credit = creditBookletRow(creditSaleId)
  const pages = creditBookletInstallments(credit.id)
  // An id has to belong to this booklet, or the error below follows. Without one, or with 0, the
  // first page still owed is taken, and if all are paid, the first page.
  const page = installmentId ? pages.find(({ id }) => id === installmentId) : (pages.find(isOwed) ?? pages[0])
  if (!page) throw new Error('Parcela do carnê não encontrada.')
  const isOverdue = page.status === 'overdue'
  const charge = chargeOf(page, credit)
  const provider = providers[textOf(page.booklet_payment_provider)] ?? ''
  const [sign, title] = isOverdue ? ['⚠️', 'PARCELA DE CARNÊ VENCIDA'] : ['📒', 'CARNÊ DE PAGAMENTO']
  const message = [
    `${sign} *${title} — ${companyWhatsappStoreName()}*`,
    '',
    `Olá, ${credit.customer_name}!`,
    '',
    `📌 *Carnê:* ${bookletCode(credit)}`,
    `🧾 *Venda:* #${textOf(credit.sale_number)}`,
    `📆 *Parcela:* ${page.installment_number}/${pages.length}`,
    `${isOverdue ? '⛔ *Venceu em:*' : '📅 *Vencimento:*'} ${dayText(page.due_date) || 'Não informado'}`,
    `💰 *Valor:* *${currency(openBalance(page))}*`,
    `📊 *Saldo do carnê:* ${currency(bookletBalance(pages))}`,
    '',
    ...waysToPay(page, charge, provider),
    provider
      ? `✅ O pagamento pela ${provider} recebe baixa automática.`
      : 'Após pagar, envie o comprovante para a loja confirmar a baixa.',
    '',
    paymentInstructions(credit, 'Obrigado pela preferência! 🙏'),
  ].join('\n')
  // The first number that isn't empty wins, the customer's WhatsApp before the phone. The address
  // and the Pix code are empty where chargeOf withheld them, so the caller can't offer a code that
  // the text leaves out.
  return {
    phone: textOf(credit.customer_whatsapp) || textOf(credit.customer_phone) || textOf(credit.whatsapp),
    message,
    creditSaleId: credit.id,
    installmentId: page.id,
    paymentUrl: charge.address,
    pixPayload: charge.pixPayload,
  }
}

function waysToPay(page: BookletInstallment, charge: PageCharge, provider: string): string[] {
  const { isSlip, address, slipLine, pixPayload, isOutdated } = charge
  // A Pix code left by chargeOf is one to be paid: it is already empty for slips, paid pages and
  // outdated charges. The empty string closing each block becomes the blank line after it.
  if (pixPayload) return ['*PIX Copia e Cola:*', pixPayload, '']
  // This has to come before the test of the address. chargeOf empties the address of paid and
  // outdated pages too, and those would otherwise be announced as slips still to be issued.
  if (!isSlip || isOutdated || !isOwed(page)) return []
  if (!address) return ['🕒 O boleto desta parcela está programado e será emitido mais perto do vencimento.', '']
  return [
    `🧾 *Abrir boleto ${provider || 'bancário'}:*`,
    address,
    '',
    ...(slipLine ? ['*Linha digitável:*', slipLine, ''] : []),
  ]
}
