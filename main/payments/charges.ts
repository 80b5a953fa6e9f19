/*
 * Creates Pix charges and card terminal orders and asks how they stand. createPixCharge settles
 * the amount in cents first and then either builds a code from the shop's own key on this computer
 * or has the server create a charge with a provider. Both ways return the same shape, with a text
 * to copy and a QR picture. pixChargeStatus serves provider charges only and shares questions that
 * are still running, while the terminal functions pass their orders to the server.
 */
import { toCents } from '../../common/money'
import { appendRuntimeLog } from '../frame/runtime-log'
import { tenantRequestContext } from '../frame/tenant-context'
import { confirmed, mayHaveArrived } from '../server/outcome'
import { type CloudRecord, serverRequest } from '../server/request'
import { cachedManualPixConfig, type ManualPixConfig } from './manual-pix'
import { validatePixPayload } from './pix/emv'
import { localQrCodeSvg, normalizeQrImageSource, svgDataUrl } from './pix/qr-code'
import { buildManualPixPayload, pixReference } from './pix/static-payload'
import { chargeFailure } from './provider-failure'
import { askPayments, keyRoute } from './providers/cloud'
import { takeOverKey } from './providers/receiving'

export type PixChargeRequest = {
  amountCents?: number
  amount?: number
  provider?: string
  /** The same for every try of one attempt: the provider then answers with the charge that it already has. */
  externalReference?: string
  description?: string
  payerName?: string
  payerDocument?: string
  payerEmail?: string
}

export type PixCharge = CloudRecord & {
  paymentId?: string
  status?: string
  manualConfirmation?: boolean
  amount: number
  amountCents: number
  copyPaste: string
  qrCodeSvg: string
  qrCodeDataUrl: string
}

export async function createPixCharge(request: PixChargeRequest = {}): Promise<PixCharge> {
  const { amount, provider } = request
  // Whole cents win over `amount`, and both fields are then rewritten from them: amountCents 1250
  // gives amount 12.5, whatever the caller sent there. A fractional amountCents is ignored in
  // favour of `amount`. Zero, negative and unsafe results are refused below.
  const amountCents = Number.isInteger(request.amountCents) ? request.amountCents! : toCents(amount)
  if (!Number.isSafeInteger(amountCents) || amountCents <= 0) throw new Error('Valor Pix inválido.')
  const asked = { ...request, amountCents, amount: amountCents / 100 }
  return String(provider ?? '').toLowerCase() === 'manual' ? chargeByKey(asked) : chargeByProvider(asked)
}

type Asked = PixChargeRequest & { amountCents: number; amount: number }

/** The shop's own key: a code for exactly this amount. Whether it was paid, only the bank's statement says. */
async function chargeByKey({ amountCents, amount, externalReference }: Asked): Promise<PixCharge> {
  const { configured, pixKey, keyType, merchantName, city } = await manualPixKey()
  if (!configured)
    throw new Error('Configure e valide o formato da chave Pix no portal ou nas configurações do administrador.')
  // The caller's reference is kept where it yields a usable id, so another try gets the same one;
  // otherwise the clock supplies it, and each try differs.
  const txid = pixReference(externalReference) || pixReference(`PDV${Date.now()}`)
  const { payload, ...key } = buildManualPixPayload({ key: pixKey, keyType, amountCents, merchantName, city, txid })
  const qrCodeSvg = localQrCodeSvg(payload)
  if (!qrCodeSvg) throw new Error('Não foi possível desenhar o QR Code Pix local.')
  return {
    paymentId: `MANUAL-${txid}`,
    provider: 'manual',
    manualConfirmation: true,
    status: 'pending',
    amount,
    amountCents,
    currency: 'BRL',
    copyPaste: payload,
    qrCodeSvg,
    qrCodeDataUrl: svgDataUrl(qrCodeSvg),
    expiresAt: null,
    staticQr: true,
    payloadValidated: true,
    keyType: key.keyType,
  }
}

async function manualPixKey(): Promise<ManualPixConfig> {
  const cached = cachedManualPixConfig()
  // A key known here costs no request. Otherwise the cloud has 2.5 seconds; if that fails, the
  // unconfigured state is returned and chargeByKey reports the missing key instead of a network
  // error.
  if (cached.configured) return cached
  try {
    takeOverKey(await askPayments(keyRoute, { timeout: 2500 }))
    return cachedManualPixConfig()
  } catch {
    return cached
  }
}

async function chargeByProvider(asked: Asked): Promise<PixCharge> {
  const { amountCents, amount, provider } = asked
  // Nothing is repeated automatically here: a failure goes through chargeFailure, and it is up to
  // the caller to try again with the same externalReference.
  const answer = await serverRequest('/api/pix', {
    method: 'POST',
    body: asked,
    timeout: 32_000,
    retries: 0,
    priority: 'interactive',
  }).catch(error => {
    throw chargeFailure(error, provider)
  })
  // An answer without an amount passes. One that states an amount must match in cents: "1250" fits
  // a charge of 1250, but "12.50" is rejected.
  if (answer.amountCents !== undefined && answer.amountCents !== null && Number(answer.amountCents) !== amountCents)
    throw new Error('O valor retornado pelo servidor é diferente do valor da venda. Cancele e tente novamente.')

  const copyPaste = String(answer.copyPaste || answer.qrCode || answer.qr_code || '').trim()
  const qrCodeSvg = localQrCodeSvg(copyPaste)
  const pictures = [answer.qrCodeDataUrl, answer.qrCodeBase64, answer.qr_code_base64]
  // The picture drawn here from the copied text comes first; the provider's pictures serve only
  // when there is none. With neither text nor picture the customer could not pay, so that is an
  // error although the charge may exist.
  const qrCodeDataUrl = svgDataUrl(qrCodeSvg) || pictures.map(normalizeQrImageSource).find(Boolean) || ''
  if (!copyPaste && !qrCodeDataUrl)
    throw new Error(
      'O provedor criou a cobrança, mas não devolveu o QR Code. Consulte o pagamento no painel antes de tentar novamente.',
    )
  const warning = payloadWarning(copyPaste)
  return {
    ...answer,
    copyPaste,
    qrCodeSvg,
    qrCodeDataUrl,
    payloadValidated: !warning,
    payloadValidationWarning: warning,
    amountCents,
    amount,
  }
}

/** Banks read more than the rules allow: a code that is only odd is still shown. */
function payloadWarning(copyPaste: string): string {
  if (!copyPaste) return 'Copia e Cola não informado pelo provedor.'
  // A failed check is logged and returned as a warning text, which sets payloadValidated to false
  // but does not stop the charge.
  const check = validatePixPayload(copyPaste, { requireBcbPix: false })
  if (check.valid) return ''
  appendRuntimeLog(`Pix dinâmico do provedor aceito com validação compatível: ${check.error}`)
  return check.error
}

/** Questions on their way. Screen and background ask about the same charge; the provider hears it once. */
const asking = new Map<string, Promise<CloudRecord>>()

type PixStatusRequest = { paymentId?: unknown; provider?: string }

export async function pixChargeStatus(request: PixStatusRequest = {}): Promise<CloudRecord> {
  const paymentId = String(request.paymentId ?? '').trim()
  // Codes made from the shop's key carry ids beginning with MANUAL- and have no provider to ask,
  // so they are turned away here.
  if (!paymentId || paymentId.length > 200 || /^MANUAL-/i.test(paymentId))
    throw new Error(
      'A consulta automática exige uma cobrança Pix do provedor. Pix por chave deve ser conferido no banco.',
    )
  // The tenant context and provider are part of the key, so equal payment ids of different tenants
  // or providers never share an answer.
  const key = JSON.stringify([tenantRequestContext(), request.provider ?? '', paymentId])
  const known = asking.get(key)
  if (known) return known
  const asked = serverRequest('/api/pix/status', {
    method: 'POST',
    body: { ...request, paymentId },
    timeout: 14_000,
    retries: 0,
    priority: 'realtime',
  })
    .then(answer => {
      // An answer that names another payment fails for every caller waiting on this question; one
      // that names none is accepted.
      if (answer.paymentId && String(answer.paymentId) !== paymentId)
        throw new Error('O provedor devolveu outra cobrança. Confira o Pix antes de concluir.')
      return answer
    })
    .finally(() => asking.delete(key))
  // No await lies between the lookup and this line, so two callers cannot both miss the map and
  // ask twice. The entry goes once the question ends, well or badly, so the next call asks afresh.
  asking.set(key, asked)
  return asked
}

type PointOrder = { amount: number; paymentType: string; description?: string; externalReference?: string }

/**
 * The amount on the display of the card terminal that the provider knows. Where only the answer was lost, it may stand there:
 * the till then asks again under the same reference.
 */
export async function createPointOrder(order: PointOrder): Promise<CloudRecord> {
  const answer = await serverRequest('/api/point/order', { method: 'POST', body: order }).catch(error => {
    // An error that leaves open whether the order arrived becomes an answer marked `unheard` and
    // goes through confirmed like any other; the remaining errors are thrown on unchanged.
    if (mayHaveArrived(error)) return { unheard: true }
    throw error
  })
  return confirmed(answer)
}

export const pointOrderStatus = (order: { orderId?: string }): Promise<CloudRecord> =>
  serverRequest('/api/point/status', { method: 'POST', body: order })
