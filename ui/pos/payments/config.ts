import { isWithin } from '../../../common/dates'
import { type Fields, textOf } from '../../../common/fields'
import { normalizePixProvider } from '../../../common/selling/pix-providers'
import { rendererApi } from '../../shell/client'
import { withClientTimeout } from '../../shell/with-timeout'
import { pos, setPosIfChanged } from '../state'
import type { PosPaymentConfig, PosPaymentMethod } from '../types'

let newestConfig = 0
let lastGood: { config: PosPaymentConfig; methods: PosPaymentMethod[] } = { config: { pixMode: 'none' }, methods: [] }
let configReadAt = 0
let refreshing = false

const anyOf = (answer: Fields, ...names: string[]) => names.some(name => Boolean(answer[name]))

/** The configuration of the payments with the names that the till uses. */
function paymentConfigOf(answer: Fields): PosPaymentConfig {
  return {
    pixMode: normalizePixProvider(answer.pixMode),
    mercadoPagoConnected: anyOf(answer, 'mercadoPagoConnected', 'mpConnected'),
    pagBankConnected: anyOf(answer, 'pagBankConnected', 'pagbankConnected', 'pagSeguroConnected'),
    stoneConnected: anyOf(answer, 'stoneConnected', 'stoneReady'),
    manualPixConfigured: anyOf(answer, 'manualPixConfigured', 'configured'),
    pointConfigured: Boolean(answer.pointConfigured),
    cloudPaymentOffline: Boolean(answer.offline),
    // A key that is gone or was changed must not stay on the screen.
    pixKey: textOf(answer.pixKey),
    pixKeyType: textOf(answer.keyType) || textOf(answer.pixKeyType),
  }
}

/** `offline`: not even this computer has answered. */
type Known = { config: PosPaymentConfig & { offline?: boolean }; methods: PosPaymentMethod[] }

let newestAnswer: Promise<Known>

/** How the shop can be paid, as this computer knows it. Never waits for the cloud, and never forgets what it knew. */
export function loadPaymentConfig(): Promise<Known> {
  newestAnswer = readPaymentConfig(++newestConfig)
  return newestAnswer
}

async function readPaymentConfig(mine: number): Promise<Known> {
  const known = lastGood
  const answer = await withClientTimeout(
    rendererApi.invoke('payment-config:local'),
    2500,
    'Cloud de pagamentos indisponível no momento.',
  ).catch(() => ({ ...known.config, paymentMethods: known.methods, offline: true }))
  const config = paymentConfigOf(answer)
  let methods: PosPaymentMethod[] = answer.paymentMethods
  if (!Array.isArray(methods) || !methods.length)
    methods = await withClientTimeout(
      rendererApi.invoke('payment-methods:list', { activeOnly: true }),
      1500,
      'Formas de pagamento locais indisponíveis.',
    ).catch(() => known.methods)
  // It was asked for once more meanwhile: that answer is everybody's.
  if (mine !== newestConfig) return newestAnswer

  if (!methods.length) methods = lastGood.methods.length ? lastGood.methods : pos().paymentMethods
  lastGood = { config: { ...lastGood.config, ...config }, methods }
  configReadAt = Date.now()
  setPosIfChanged({ paymentConfig: lastGood.config, paymentMethods: methods })
  return { config: { ...lastGood.config, offline: 'offline' in answer }, methods }
}

const configFreshMs = 120_000

/** Once in two minutes while somebody looks. */
export async function refreshPaymentConfig(): Promise<void> {
  if (refreshing || document.visibilityState === 'hidden' || isWithin(configReadAt, configFreshMs)) return
  refreshing = true
  await loadPaymentConfig().catch(() => {})
  refreshing = false
}
