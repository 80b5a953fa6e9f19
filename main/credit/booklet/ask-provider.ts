/*
 * Asks the server for the charge of one installment and turns the reply into a form that can be
 * stored. askProvider sends the order and gives back either the raw answer or a failure with its
 * reason. readCharge then takes that answer together with the same order and throws where the two
 * disagree. The reference ties both steps together: it goes out as externalReference and has to
 * come back unchanged, except for a PIX on the shop's own key.
 */
import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { messageOf } from '../../frame/failure'
import { localQrCodeDataUrl, normalizeQrImageSource } from '../../payments/pix/qr-code'
import { chargeFailure } from '../../payments/provider-failure'
import { type CloudRecord, serverRequest } from '../../server/request'
import { chargeAddress, chargeId, statusOf } from '../tracking/charge-status'
import { bookletCode, type Collector } from './provider'
import type { BookletInstallment, BookletRow, ChargeType } from './types'

/** What is asked for one installment. */
export type ChargeOrder = {
  booklet: BookletRow
  installment: BookletInstallment
  chargeType: ChargeType
  cents: number
  reference: string
  collector: Collector
}

/** What the provider made, or why it is not known to have made anything. */
export type Asked = { answer: CloudRecord } | { failure: string; slipId: string }

/**
 * A failed request is a result here, not an exception, so the caller can write the reason on the
 * installment and try again later. What guard throws still gets out.
 */
export async function askProvider(order: ChargeOrder, guard: () => void): Promise<Asked> {
  try {
    // Sent once, without retries: a lost reply does not prove that nothing was made. A later try
    // under the same reference lets the provider find that charge.
    const answer = await serverRequest('/api/pix', {
      method: 'POST',
      body: requestOf(order),
      timeout: 32_000,
      retries: 0,
      priority: 'background',
    })
    const { amountCents } = answer
    // An answer that names no amount passes here and is left to readCharge. This throw lands in
    // the catch below, so a wrong amount reaches the caller as a failure.
    if (amountCents !== undefined && amountCents !== null && Number(amountCents) !== order.cents)
      throw new Error('O provedor devolveu valor diferente da parcela.')
    if (order.chargeType === 'boleto' && !chargeId(answer))
      throw new Error(
        'O provedor não devolveu o identificador do boleto. Consulte a mesma parcela antes de tentar novamente.',
      )
    return { answer }
  } catch (error) {
    // Comes before the error is read: if the company has changed, its exception replaces the
    // failure, and nothing gets written for the wrong company.
    guard()
    // An error can still name the slip that was made. Its id is passed on for a boleto and when it
    // is all digits; otherwise slipId is empty, and the caller records that there is nothing to
    // pay with.
    const named = textOf(recordOf((error as { body?: unknown }).body).paymentId)
    return {
      failure: messageOf(chargeFailure(error, order.collector)) || 'Pagamento automático indisponível',
      slipId: order.chargeType === 'boleto' && /^\d+$/.test(named) ? named : '',
    }
  }
}

function requestOf({ booklet, installment, chargeType, cents, reference, collector }: ChargeOrder): Fields {
  // The second page of a booklet of three reads "2/3".
  const part = `${installment.installment_number}/${booklet.installments}`
  return {
    provider: collector,
    purpose: 'credit_booklet',
    chargeType,
    amountCents: cents,
    amount: cents / 100,
    description: `${chargeType === 'boleto' ? 'Boleto' : 'Carnê'} ${bookletCode(booklet)} ${part}`,
    externalReference: reference,
    payerName: textOf(booklet.customer_name),
    payerDocument: textOf(booklet.customer_document),
    payerEmail: textOf(booklet.customer_email),
    payerAddress: {
      zipCode: textOf(booklet.customer_zip),
      streetName: textOf(booklet.customer_address),
      streetNumber: textOf(booklet.customer_number) || 'S/N',
      neighborhood: textOf(booklet.customer_neighborhood),
      city: textOf(booklet.customer_city),
      state: textOf(booklet.customer_state),
    },
    dueDate: installment.due_date,
    longLived: true,
  }
}

export type ProviderCharge = {
  provider: string
  paymentId: string
  status: string
  payload: string
  picture: string
  line: string
  barcode: string
  address: string
  expiresAt: string
}

/** Reads what the provider made. It must be what was asked for, to the cent, before anybody is shown how to pay it. */
export function readCharge(answer: Fields, { chargeType, cents, reference, collector }: ChargeOrder): ProviderCharge {
  // Answers spell the same field in several ways; the first spelling with text in it wins, and an
  // empty string means that none had any.
  const first = (...names: string[]) => names.map(name => textOf(answer[name])).find(Boolean) ?? ''
  const payload = first('copyPaste', 'qrCode', 'qr_code')
  const pictures = [answer.qrCodeDataUrl, answer.qrCodeBase64, answer.qr_code_base64]
  const provider = textOf(answer.provider).toLowerCase() || collector
  // The cloud may stand in with the shop's own key. No provider knows such a code, and its id has to say so.
  const manual = provider === 'manual'
  // With the shop's own key, an id "abc" becomes "MANUAL-abc", and a missing one becomes "MANUAL-"
  // plus the reference. An id that already has the prefix is kept.
  const id = chargeId(answer)
  const charge = {
    provider,
    paymentId: manual && !id.startsWith('MANUAL-') ? `MANUAL-${id || reference}` : id,
    status: manual ? 'manual' : statusOf(answer, 'pending'),
    payload,
    picture: localQrCodeDataUrl(payload) || pictures.map(normalizeQrImageSource).find(Boolean) || '',
    line: first('boletoLine', 'digitableLine', 'digitable_line'),
    barcode: first('boletoBarcode', 'barcode', 'barcodeContent'),
    address: chargeAddress(answer),
    expiresAt: manual ? '' : first('expiresAt', 'date_of_expiration'),
  }
  // A missing amount becomes NaN and never equals cents, so silence counts as disagreement. A
  // missing currency is accepted as BRL.
  const asAsked =
    id !== '' &&
    Number(answer.amountCents) === cents &&
    answer.externalReference === reference &&
    ['', 'BRL'].includes(textOf(answer.currency).toUpperCase())
  if (!asAsked && !(manual && chargeType === 'pix'))
    throw new Error('O banco retornou dados diferentes da parcela. Consulte a mesma cobrança antes de repetir.')
  // Either the text or the picture is enough for PIX. A slip without its line, barcode or address
  // gets through here; the caller then reports it as not ok.
  if (chargeType === 'pix' && !charge.payload && !charge.picture)
    throw new Error('O banco ainda não retornou o QR desta parcela. Consulte a mesma referência antes de repetir.')
  return charge
}
