import { isValidCpfCnpj } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { normalizePixProvider, type PixMode, pixProviderName } from '../../../common/selling/pix-providers'
import { loadPaymentConfig } from '../../pos/payments/config'
import { awaitCharge } from '../../pos/payments/paying'
import { pos, setPos } from '../../pos/state'
import type { PendingCharge, PosPaymentConfig } from '../../pos/types'
import { setWindows } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { withClientTimeout } from '../../shell/with-timeout'
import { isOfflinePaymentError, isOnline } from './offline'
import type { ChargeStep } from './start'

/** The provider's name in a request. */
export const providerCode = (mode: unknown): string => {
  const known = normalizePixProvider(mode)
  return known === 'mercado_pago' ? 'mercadopago' : known === 'none' ? 'manual' : known
}

/** Whether a provider can be charged through, as far as a configuration knows. */
export const isConnected = (mode: PixMode, config: Partial<PosPaymentConfig>): boolean =>
  Boolean(
    { mercado_pago: config.mercadoPagoConnected, pagbank: config.pagBankConnected, stone: config.stoneConnected }[
      mode as string
    ],
  )

export function randomMark(): string {
  if (typeof globalThis.crypto?.randomUUID === 'function') return crypto.randomUUID().slice(0, 8)
  return Math.random().toString(36).slice(2, 10).padEnd(8, '0')
}

const noPicture = 'O servidor não retornou um QR Code Pix válido.'
const unavailable = 'Integração PIX indisponível no momento.'

type Pix = { mode: PixMode; config: PosPaymentConfig & { offline?: boolean }; cents: number; reference: string }

/** Charges one part of a payment by PIX. What the provider cannot do now, the operator can still receive by hand. */
export async function startPix(step: ChargeStep): Promise<void> {
  const held = pos().paymentConfig
  const read = await loadPaymentConfig().catch(() => null)
  const config = { ...held, ...read?.config }
  const mode = normalizePixProvider(config.pixMode || held.pixMode)
  const cents = Math.round(step.row.amount * 100)
  const pix: Pix = { mode, config, cents, reference: referenceOf(step) }

  if (mode === 'manual' && !config.manualPixConfigured) return withoutCode(step, pix)
  const missing = missingProvider(pix)
  if (missing) return fallBackToManualPix(step, pix, missing)
  const { customer } = step.options
  if (mode === 'pagbank' && !isValidCpfCnpj(customer.document)) {
    setWindows({ customerFields: true })
    setPos({ checkoutStep: 'details' })
    throw new Error(
      'O Pix PagBank exige CPF ou CNPJ válido do pagador. Informe o documento do comprador em “Cliente e atendimento”.',
    )
  }
  await create(step, pix)
}

/** The same for the same attempt, so that a charge which the provider made unseen comes back. */
function referenceOf({ index, options, charge }: ChargeStep): string {
  const prefix = charge.tablePartial ? 'PDV-PARCIAL' : 'PDV'
  return options.pixReference || `${prefix}-${Date.now()}-${index}-${randomMark()}`
}

function missingProvider({ mode, config }: Pix): string {
  if (mode !== 'manual' && (!isOnline() || config.offline || config.cloudPaymentOffline))
    return 'Sem conexão com o Cloud. Nenhum QR Code novo foi criado; confira o recebimento antes de concluir manualmente.'
  if (['manual', 'none'].includes(mode) || isConnected(mode, config)) return ''
  if (mode === 'mercado_pago') return 'Mercado Pago indisponível ou não validado neste momento.'
  if (mode === 'pagbank') return 'PagBank/PagSeguro indisponível ou token não validado neste momento.'
  return 'Stone indisponível ou credenciais ainda não validadas neste momento.'
}

const payerOf = ({ options, charge }: ChargeStep) => ({
  name: textOf(options.customer.name) || textOf(charge.tablePartial?.payerName),
  document: textOf(options.customer.document),
  email: textOf(options.customer.email),
})

const begun = () => ({ startedAt: Date.now(), approved: false })

/** No key is stored: the customer pays the way that the shop shows at the counter, and the operator looks it up. */
function withoutCode({ charge, work }: ChargeStep, { cents, reference }: Pix): void {
  awaitCharge(work, {
    ...charge,
    ...begun(),
    type: 'pix-manual',
    manualWithoutQr: true,
    provider: 'manual',
    paymentId: `pix-recebido-manual-${reference}`,
    pix: { amountCents: cents },
    canReceiveManual: true,
    retryOnReconnect: false,
    methodName: 'PIX sem QR Code',
    externalReference: reference,
  })
}

function fallBackToManualPix(step: ChargeStep, { mode, config, cents, reference }: Pix, reason: string): void {
  const name = pixProviderName(mode)
  const away = !isOnline() || config.offline || config.cloudPaymentOffline || isOfflinePaymentError({ message: reason })
  awaitCharge(step.work, {
    ...step.charge,
    ...begun(),
    type: 'pix-unavailable',
    provider: mode,
    paymentId: `pix-manual-offline-${providerCode(mode)}-${Date.now()}`,
    pix: { amountCents: cents, offlineReason: reason || unavailable },
    canReceiveManual: true,
    methodName: name,
    externalReference: reference,
    payerSnapshot: payerOf(step),
    retryOnReconnect: ['mercado_pago', 'pagbank', 'stone'].includes(mode) && Boolean(away),
  })
  notify(`${name}: confira o motivo na tela. A preferência de PIX automático foi mantida.`, 'warning')
}

async function create(step: ChargeStep, pix: Pix): Promise<void> {
  const { mode, cents, reference } = pix
  const { tablePartial } = step.charge
  const payer = payerOf(step)
  let answer: Record<string, unknown>
  try {
    answer = await withClientTimeout(
      rendererApi.invoke('pix:create', {
        amount: cents / 100,
        amountCents: cents,
        description: tablePartial ? `Pagamento parcial ${pos().draft.tableName || 'comanda'}` : 'Venda QuorvoOnline',
        externalReference: reference,
        provider: providerCode(mode),
        payerName: payer.name,
        payerDocument: payer.document,
        payerEmail: payer.email,
      }),
      40_000,
      `${pixProviderName(mode)} ainda não confirmou a geração. Confira o provedor antes de mudar o pagamento. Ao tentar novamente neste checkout, a mesma referência será utilizada.`,
    )
  } catch (failure) {
    return fallBackToManualPix(step, pix, errorMessage(failure, unavailable))
  }
  if (answer.amountCents != null && Number(answer.amountCents) !== cents)
    throw new Error(`O servidor retornou um valor Pix diferente. Esperado ${currency(cents / 100)}.`)
  const hasCode = answer.qrCodeDataUrl || answer.qrCodeBase64 || answer.copyPaste
  // Without its id nobody would ever learn that it was paid.
  if (!hasCode || !(answer.paymentId || answer.manualConfirmation)) throw new Error(noPicture)
  const made = {
    ...step.charge,
    ...begun(),
    provider: mode,
    paymentId: textOf(answer.paymentId),
    pix: { ...answer, amountCents: cents },
  }
  const charge: PendingCharge = answer.manualConfirmation
    ? { ...made, type: 'pix-manual' }
    : { ...made, type: 'pix', payerSnapshot: payer, offline: !isOnline() }
  awaitCharge(step.work, charge)
}
