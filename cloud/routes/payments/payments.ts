/*
 * Creates charges for PIX, boleto and card, and answers for their state. A charge lives in the
 * company's list as one object: newCharge puts it there, chargeOf finds it, and changes of status
 * are made on it in place. The provider and receiving routes are joined in, so this is the one
 * table for all payments. A reference given by the caller keeps a repeated request from charging
 * twice.
 */
import { randomUUID } from 'node:crypto'
import { type CompanyAsk, type CompanyRoutes, now, number, Refusal, text } from '../../ask'
import type { Charge, Company, Json } from '../../state'
import { providerRoutes } from './providers'
import { receivingRoutes } from './receiving'
import { newSlip } from './slips'

export const paymentRoutes: CompanyRoutes = {
  ...providerRoutes,
  ...receivingRoutes,
  'POST /api/pix': createPix,
  'POST /api/pix/status': ({ company, body }) => chargeAnswer(chargeOf(company, body.paymentId)),
  'POST /api/pix/cancel': ({ company, body }) => {
    const charge = chargeOf(company, body.paymentId)
    // Only a pending charge changes. Cancelling again succeeds once more, while a paid charge
    // keeps its status and answers with ok false.
    if (charge.status === 'pending') charge.status = 'cancelled'
    const cancelled = !isPaid(charge)
    return {
      ...chargeAnswer(charge),
      ok: cancelled,
      remoteCancelled: cancelled,
      message: cancelled ? 'Cobrança cancelada.' : 'Esta cobrança já foi paga.',
    }
  },
  'POST /api/point/order': ({ company, body }) => {
    // The amount comes in reais here, but in cents for PIX. Rounding is needed because 19.99 * 100
    // gives 1998.9999999999998.
    const amountCents = Math.round(number(body.amount) * 100)
    if (amountCents <= 0) throw new Refusal(422, 'Valor inválido para a maquininha.')
    const externalReference = text(body.externalReference)
    // Whatever became of it meanwhile: a card may be through before the lost answer is asked for again.
    const known = company.charges.find(
      one => externalReference !== '' && one.kind === 'card' && one.externalReference === externalReference,
    )
    // An empty reference never matches, so each order without one makes a new charge.
    const charge = known ?? newCharge(company, { kind: 'card', amountCents, externalReference })
    return { ok: true, orderId: charge.paymentId, status: charge.status }
  },
  'POST /api/point/status': ({ company, body }) => {
    const charge = chargeOf(company, body.orderId)
    return { ok: true, orderId: charge.paymentId, status: charge.status, approved: isPaid(charge) }
  },
}

export const isPaid = (charge: Charge): boolean => ['approved', 'paid', 'accredited'].includes(charge.status)

/** The same reference means the same attempt: the answer to the first one was lost on its way. */
function createPix(ask: CompanyAsk) {
  const { company, body } = ask
  const amountCents = number(body.amountCents)
  // Cents are not rounded: 1050.5 is refused.
  if (!Number.isInteger(amountCents) || amountCents <= 0) throw new Refusal(422, 'Valor Pix inválido.')
  const kind = body.chargeType === 'boleto' ? 'boleto' : 'pix'
  const externalReference = text(body.externalReference)
  // Narrower than for a card: kind and amount must match too and the charge must still be pending.
  // After a cancelled or paid charge, or with another amount, the same reference gets a new one.
  const known = company.charges.find(
    charge =>
      externalReference !== '' &&
      charge.externalReference === externalReference &&
      charge.kind === kind &&
      charge.amountCents === amountCents &&
      charge.status === 'pending',
  )
  if (known) return chargeAnswer(known)
  const asked = { kind, amountCents, externalReference, provider: text(body.provider) } as const
  // A boleto takes its remaining fields from newSlip; a PIX charge gets its end from endOf and its
  // code from newCharge.
  return chargeAnswer(
    newCharge(company, kind === 'boleto' ? { ...asked, ...newSlip(ask) } : { ...asked, expiresAt: endOf(body) }),
  )
}

/** The page of a booklet can be paid for a month after its day, a code at the till for half an hour. */
const endOf = ({ longLived, dueDate }: Json): string =>
  new Date(
    longLived ? (Date.parse(text(dueDate)) || Date.now()) + 30 * 86_400_000 : Date.now() + 30 * 60_000,
  ).toISOString()

/**
 * The caller's fields are spread last and so override the defaults. The id is made first because
 * the PIX code contains it.
 */
function newCharge(company: Company, charge: Partial<Charge> & Pick<Charge, 'kind' | 'amountCents'>): Charge {
  const paymentId = randomUUID()
  const created: Charge = {
    paymentId,
    status: 'pending',
    provider: '',
    externalReference: '',
    copyPaste: charge.kind === 'pix' ? copyAndPaste(paymentId, charge.amountCents) : '',
    createdAt: now(),
    paidAt: '',
    ...charge,
  }
  company.charges.push(created)
  // The stored object itself, not a copy, so a status changed through it shows in the company's
  // list.
  return created
}

function chargeOf(company: Company, paymentId: unknown): Charge {
  const charge = company.charges.find(one => one.paymentId === text(paymentId))
  if (!charge) throw new Refusal(422, 'Cobrança não encontrada no provedor.')
  return charge
}

/**
 * The date of payment goes out under two names, and both are empty until there is one. Fields left
 * undefined, such as the boleto ones of a PIX charge, vanish from the JSON.
 */
const chargeAnswer = (charge: Charge) => ({
  ok: true,
  paymentId: charge.paymentId,
  paymentKind: charge.kind,
  status: charge.status,
  provider: charge.provider,
  amountCents: charge.amountCents,
  currency: 'BRL',
  externalReference: charge.externalReference,
  copyPaste: charge.copyPaste,
  expiresAt: charge.expiresAt,
  boletoLine: charge.boletoLine,
  boletoBarcode: charge.boletoBarcode,
  paymentUrl: charge.paymentUrl,
  paidAt: charge.paidAt,
  dateApproved: charge.paidAt,
})

/** A payload that a bank's app would read, for a shop that exists nowhere. */
function copyAndPaste(paymentId: string, amountCents: number): string {
  // Writes an id, a length of two digits and the value: field('53', '986') gives "5303986". A
  // value may therefore have at most 99 characters. The longest here, number 26, has 75 with its
  // UUID. The length counts characters, which equals bytes only while the values are plain ASCII.
  const field = (id: string, value: string) => id + String(value.length).padStart(2, '0') + value
  // The last item is the checksum's own id and length. It must be in place before crc16 runs,
  // since the checksum covers it.
  const payload = [
    field('00', '01'),
    field('26', field('00', 'BR.GOV.BCB.PIX') + field('25', `pix.exemplo.test/${paymentId}`)),
    field('52', '0000'),
    field('53', '986'),
    field('54', (amountCents / 100).toFixed(2)),
    field('58', 'BR'),
    field('59', 'LOJA DE EXEMPLO'),
    field('60', 'SANTA RITA'),
    field('62', field('05', '***')),
    '6304',
  ].join('')
  return payload + crc16(payload)
}

/**
 * CRC-16 with polynomial 0x1021 and start value 0xffff, highest bit first. Another start or bit
 * order gives a checksum that readers of the code reject.
 */
function crc16(payload: string): string {
  let crc = 0xffff
  for (const byte of Buffer.from(payload)) {
    crc ^= byte << 8
    // A set top bit is shifted out and the polynomial mixed in; the mask keeps 16 bits. From
    // 0x8001 the shift gives 0x10002, and the result is 0x1023.
    for (let bit = 0; bit < 8; bit++) crc = crc & 0x8000 ? ((crc << 1) ^ 0x1021) & 0xffff : (crc << 1) & 0xffff
  }
  // Padded because the payload announces four characters: 0x3f becomes "003F".
  return crc.toString(16).toUpperCase().padStart(4, '0')
}
