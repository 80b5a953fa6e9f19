import { now } from '../frame/clock'
import { getSetting, setSetting } from '../frame/settings'
import { saysSomething } from '../server/answer'
import type { CloudRecord } from '../server/request'
import { cachedManualPixConfig } from './manual-pix'
import { paymentMethodList } from './methods'
import { knownConnections, syncPixPaymentMethod } from './pix-mode'
import { askPayments, isUnsent, sendMissedDecisions } from './providers/cloud'

/** The till reads the local configuration alone, so the card terminal must be known there as well. */
const terminalKnown = 'point_configured_cache'
const pointConfigured = () => getSetting(terminalKnown) === '1'

/** How the shop can be paid, from what this computer knows. It waits for nobody. */
export function localPaymentConfig() {
  const manual = cachedManualPixConfig()
  return {
    ...manual,
    pixMode: syncPixPaymentMethod(),
    manualPixConfigured: manual.configured,
    manualPixAllowed: true,
    ...knownConnections(),
    pointConfigured: pointConfigured(),
    paymentMethods: paymentMethodList({ activeOnly: true }),
  }
}

/** The same from the cloud, which holds the providers' credentials. Without it the shop goes on with what it knows. */
export async function paymentConfigStatus() {
  let answer: CloudRecord
  try {
    answer = await askPayments('/api/integrations/status')
    if (!saysSomething(answer)) throw new Error('O Cloud não informou as formas de pagamento.')
  } catch {
    return {
      ...localPaymentConfig(),
      mercadoPagoAllowed: true,
      pagBankAllowed: true,
      stoneAllowed: true,
      offline: true,
      refreshedAt: now(),
      warning: 'Servidor indisponível; configurações locais continuam funcionando.',
    }
  }
  setSetting(terminalKnown, answer.pointConfigured ? 1 : 0)
  // A key that is kept here can be sold with, whether or not the cloud knows it.
  const manualPixConfigured = Boolean(answer.manualPixConfigured) || cachedManualPixConfig().configured
  const pixMode = syncPixPaymentMethod(isUnsent('mode') ? '' : answer.pixMode, { ...answer, manualPixConfigured })
  sendMissedDecisions()
  return {
    ...answer,
    pixMode,
    paymentMethods: paymentMethodList({ activeOnly: true }),
    manualPixConfigured,
    refreshedAt: now(),
  }
}
