import { getSetting } from '../../frame/settings'
import { cachedManualPixConfig, cacheManualPixConfig, type ManualPixConfig } from '../../payments/manual-pix'
import { localQrCodeDataUrl } from '../../payments/pix/qr-code'
import { buildManualPixPayload, pixReference } from '../../payments/pix/static-payload'
import { serverRequest } from '../../server/request'
import type { ChargeOrder, ProviderCharge } from './ask-provider'

/** The shop's own PIX key, as the cloud has it now where it can be asked. */
export async function creditBookletManualPixConfig(): Promise<ManualPixConfig> {
  if (!getSetting('auth_token')) return cachedManualPixConfig()
  try {
    const answer = await serverRequest('/api/integrations/pix-manual', {
      timeout: 12_000,
      retries: 0,
      priority: 'background',
    })
    if (answer.configured && answer.pixKey) return cacheManualPixConfig(answer)
  } catch {
    // What this computer knows is good enough to be paid with.
  }
  return cachedManualPixConfig()
}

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
