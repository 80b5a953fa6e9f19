import { now } from '../frame/clock'
import { getSetting } from '../frame/settings'
import { cachedManualPixConfig } from './manual-pix'
import { paymentMethodList } from './methods'
import { knownConnections, syncPixPaymentMethod } from './pix-mode'
import { renewReceiving } from './providers/receiving'

/** How the shop can be paid, from what this computer knows. It waits for nobody. */
export function localPaymentConfig() {
  const manual = cachedManualPixConfig()
  return {
    ...manual,
    pixMode: syncPixPaymentMethod(),
    manualPixConfigured: manual.configured,
    manualPixAllowed: true,
    ...knownConnections(),
    pointConfigured: getSetting('point_configured_cache') === '1',
    paymentMethods: paymentMethodList({ activeOnly: true }),
  }
}

/** The same from the cloud, which holds the providers' credentials. Without it the shop goes on with what it knows. */
export async function paymentConfigStatus() {
  try {
    const answer = await renewReceiving()
    return { ...answer, paymentMethods: paymentMethodList({ activeOnly: true }), refreshedAt: now() }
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
}
