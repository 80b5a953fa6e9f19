import type { ManualPixConfig } from '../../payments/manual-pix'
import { localQrCodeDataUrl } from '../../payments/pix/qr-code'
import { buildManualPixPayload, pixReference } from '../../payments/pix/static-payload'
import type { ChargeOrder, ProviderCharge } from './ask-provider'

/** A code for exactly this installment on the shop's own key. Only the bank's statement says when it was paid. */
export function chargeByOwnKey(
  { reference, cents, installment }: ChargeOrder,
  config: ManualPixConfig,
): ProviderCharge {
  const txid = pixReference(reference) || `CAR${installment.id}`
  const { payload } = buildManualPixPayload({
    key: config.pixKey,
    keyType: config.keyType,
    amountCents: cents,
    merchantName: config.merchantName,
    city: config.city,
    txid,
  })
  return {
    provider: 'manual',
    paymentId: `MANUAL-${txid}`,
    status: 'manual',
    payload,
    picture: localQrCodeDataUrl(payload),
    line: '',
    barcode: '',
    address: '',
    expiresAt: '',
  }
}
