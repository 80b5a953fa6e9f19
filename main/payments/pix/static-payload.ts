/*
 * Builds the Pix code for a fixed amount to the shop's own key. The key is normalized, names and
 * reference are cut to what their fields may hold, and the fields are joined and closed with the
 * checksum. The result is then read back with validatePixPayload, so a code that the reader
 * refuses is not handed out.
 */
import { pixCrc16, pixEmvField, validatePixPayload } from './emv'
import { normalizePixKey } from './key'

/** Names as banks print them: capitals without accents. */
export function cleanPixText(text: unknown, longest: number, otherwise = ''): string {
  // NFD splits "Ã" into an A and a loose accent; removing the accent keeps the letter, which the
  // filter for A to Z would otherwise drop.
  const cleaned = String(text ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toUpperCase()
    .replace(/[^A-Z0-9 .-]/g, '')
    .replace(/ +/g, ' ')
    .trim()
  return (cleaned || otherwise).slice(0, longest)
}

export const merchantName = (name: unknown): string => cleanPixText(name, 25, 'QUORVO')
export const merchantCity = (city: unknown): string => cleanPixText(city, 15, 'SAO PAULO')
export const pixReference = (txid: unknown): string =>
  String(txid ?? '')
    .replace(/[^A-Za-z0-9]/g, '')
    .slice(0, 25)

type ManualPix = {
  key: unknown
  keyType?: unknown
  amountCents: number
  merchantName?: unknown
  city?: unknown
  txid?: unknown
}

/** A payment of exactly this amount to the shop's own key. The bank tells nobody here when it is paid. */
export function buildManualPixPayload(asked: ManualPix) {
  const { amountCents } = asked
  // Zero, fractions and NaN are all refused here, before the cents are divided: 1999 is written as
  // 19.99.
  if (!Number.isSafeInteger(amountCents) || amountCents <= 0) throw new Error('Valor Pix inválido.')
  const { key, keyType } = normalizePixKey(asked.key, asked.keyType)
  const name = merchantName(asked.merchantName)
  const city = merchantCity(asked.city)
  const txid = pixReference(asked.txid) || '***'
  const text = [
    pixEmvField('00', '01'),
    pixEmvField('26', pixEmvField('00', 'BR.GOV.BCB.PIX') + pixEmvField('01', key)),
    pixEmvField('52', '0000'),
    pixEmvField('53', '986'),
    pixEmvField('54', (amountCents / 100).toFixed(2)),
    pixEmvField('58', 'BR'),
    pixEmvField('59', name),
    pixEmvField('60', city),
    pixEmvField('62', pixEmvField('05', txid)),
    '6304',
  ].join('')
  const payload = text + pixCrc16(text)
  const check = validatePixPayload(payload)
  if (!check.valid) throw new Error(`Falha ao validar Pix: ${check.error}`)
  return { payload, key, keyType, merchantName: name, city, txid }
}
